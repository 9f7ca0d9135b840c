import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { defaultGrade } from '#shared/color/grade.ts';
import { newMask } from '#shared/layers/mask.ts';
import { DEFAULT_RING } from '#shared/layers/person.ts';
import {
  type Asset,
  type Clip,
  createProject,
  DEFAULT_TRANSFORM,
  newClip,
  newTrack,
  type Project,
  type Sequence,
  type SequenceFields,
  type Transform,
} from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type { FrameOptions } from '#window/engine/frame/frame.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
  // The shaders take seconds to build here.
  await page.run(({ beginFrame, frameColors }) => frameColors(beginFrame()));
});
afterAll(() => page.close());

type Row = Partial<Clip> & { place?: Partial<Transform> };

/** A clip for each row, on a track of its own unless it names another's; the front one first. */
function lanes(rows: Row[]): SequenceFields {
  const clips = rows.map(({ place, ...row }, i) => {
    const transform = { ...DEFAULT_TRANSFORM, ...place };
    const given = { id: `clip${i}`, kind: 'image', name: '', trackId: `track${i}`, start: 0, duration: 10 } as const;
    return newClip({ ...given, ...row, transform });
  });
  return {
    width: 320,
    height: 180,
    fps: 30,
    tracks: rows.map((_, i) => ({ ...newTrack('visual'), id: `track${i}` })),
    clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])),
  };
}

/** Pictures are filled with the colour that they are named after. */
const ASSETS: Record<string, Asset> = {};
for (const id of ['red', 'blue', 'white']) {
  const size = { width: 320, height: 180, size: 0 };
  const rest = { path: '', name: id, duration: 0, fps: 0, hasAudio: false, hasVideo: true, codec: '' };
  ASSETS[id] = { id, kind: 'image', ...size, ...rest };
}

function film(rows: Row[], more: Partial<Project> = {}): Project {
  return { ...createProject(), ...lanes(rows), assets: ASSETS, ...more };
}

function sequence(rows: Row[], more: Partial<Sequence> = {}): Partial<Project> {
  return { sequences: { inner: { id: 'inner', name: '', ...lanes(rows), ...more } } };
}

const RED = { assetId: 'red' };
const BLUE = { assetId: 'blue' };
const WHITE = { assetId: 'white' };
const NEST: Row = { kind: 'video', nest: { seqId: 'inner' } };
const SMALL = { place: { scale: 0.5 } };
const GREY = { ...defaultGrade(), saturation: -1 };

/** What is seen in the middle of the frame and near its left edge, in hexadecimal digits. */
function look(project: Project, t = 0, options?: FrameOptions): Promise<string[]> {
  return page.run(
    ({ beginFrame, showProject, frameColors }, input) => {
      const comp = beginFrame();
      showProject(comp, input.project, input.t, input.options);
      const colors = frameColors(comp, [160, 90], [20, 90]);
      return colors.map((rgb) => rgb.map((channel) => channel.toString(16).padStart(2, '0')).join(''));
    },
    { project, t, options },
  );
}

test('the front track is drawn last, and only what can be seen now is drawn', async () => {
  const project = film([{ ...RED, ...SMALL, kind: 'video' }, { ...WHITE, start: 5 }, BLUE]);
  expect(await look(project)).toEqual(['ff0000', '0000ff']);
  expect(await look(project, 5)).toEqual(['ff0000', 'ffffff']);
});

test('clips without a picture leave the others as they are', async () => {
  const gone = film([{ assetId: 'gone' }, NEST, { kind: 'text' }, { kind: 'adjust' }, BLUE]);
  expect(await look(gone)).toEqual(['0000ff', '0000ff']);
});

test('a see-through frame keeps its colours apart from its transparency', async () => {
  const half = film([{ ...RED, place: { opacity: 0.5 } }]);
  const pixel = await page.run(async ({ beginFrame, showProject, transparentFrame }, project) => {
    const comp = beginFrame();
    comp.seeThrough = true;
    showProject(comp, project);
    const pixels = await transparentFrame(comp);
    return [...pixels.slice(0, 4)];
  }, half);
  expect(pixel).toEqual([255, 0, 0, 128]);
});

test('clips fade in, move by their keyframes, and transitions move all that is below them', async () => {
  const fading = film([{ ...RED, anim: { in: { id: 'fade', duration: 2 } } }, BLUE]);
  expect(await look(fading, 1.2)).toEqual(['990066', '990066']);

  const x = [
    { t: 0, v: 0, ease: 'linear' as const },
    { t: 4, v: -280, ease: 'linear' as const },
  ];
  const moving = film([{ ...RED, ...SMALL, keys: { x } }, BLUE]);
  expect(await look(moving, 0)).toEqual(['ff0000', '0000ff']);
  expect(await look(moving, 2)).toEqual(['0000ff', 'ff0000']);

  const second: Row = {
    ...WHITE,
    ...SMALL,
    trackId: 'track0',
    start: 5,
    transitionIn: { id: 'dipBlack', duration: 1 },
  };
  const cut = film([{ ...RED, ...SMALL, duration: 5 }, second, BLUE]);
  expect(await look(cut, 4)).toEqual(['ff0000', '0000ff']);
  expect(await look(cut, 5)).toEqual(['000000', '000000']);
  expect(await look(cut, 6)).toEqual(['ffffff', '0000ff']);
});

test('an adjustment layer grades what is below it, the grade of the video everything', async () => {
  const adjusted = film([{ ...RED, ...SMALL }, { kind: 'adjust', color: GREY }, BLUE]);
  expect(await look(adjusted)).toEqual(['ff0000', '121212']);
  expect(await look({ ...adjusted, grade: GREY })).toEqual(['363636', '121212']);
  expect(await look({ ...adjusted, grade: GREY }, 0, { bypassColor: true })).toEqual(['ff0000', '0000ff']);
});

test('a nested sequence looks as its clips would in place', async () => {
  const clips: Row[] = [
    { ...RED, place: { scale: 0.4, x: 50, rotation: 30, opacity: 0.6 } },
    { ...WHITE, start: -1, place: { scale: 0.6, x: -40 }, anim: { in: { id: 'slideUp', duration: 2 } } },
  ];
  const apart = await page.run(
    ({ beginFrame, showProject, readSmall, WIDTH, HEIGHT }, projects) => {
      const comp = beginFrame();
      showProject(comp, projects.nested);
      const nested = readSmall(comp, WIDTH, HEIGHT);
      showProject(comp, projects.inPlace);
      const inPlace = readSmall(comp, WIDTH, HEIGHT);
      return nested.reduce((most, value, i) => Math.max(most, Math.abs(value - inPlace[i]!)), 0);
    },
    { nested: film([NEST, BLUE], sequence(clips)), inPlace: film([...clips, BLUE]) },
  );
  expect(apart).toBeLessThanOrEqual(1);
});

test('what a nested sequence does to its picture stays inside it', async () => {
  const outside = [{ ...NEST, ...SMALL }, BLUE];
  expect(await look(film(outside, sequence([RED], { grade: GREY })))).toEqual(['363636', '0000ff']);
  const dark: Row = { ...RED, transitionIn: { id: 'dipBlack', duration: 1 } };
  expect(await look(film(outside, sequence([dark])))).toEqual(['000000', '0000ff']);
});

test('masks leave a part of a picture, of a nested sequence, and of what an adjustment does', async () => {
  const masks = [{ ...newMask('', 'rect', 1), x: -0.4, w: 0.2, h: 1 }];
  expect(await look(film([{ ...RED, masks }, BLUE]))).toEqual(['0000ff', 'ff0000']);
  expect(await look(film([{ ...NEST, masks }, BLUE], sequence([RED])))).toEqual(['0000ff', 'ff0000']);
  const [middle, left] = await look(film([{ kind: 'adjust', color: GREY, masks }, RED]));
  expect([middle, left?.slice(0, 2)]).toEqual(['ff0000', left?.slice(2, 4)]);
});

test('a layer goes behind the person of a picture, who also flashes', async () => {
  const person: Row = { ...WHITE, id: 'person', chroma: DEFAULT_CHROMA };
  const behind = film([
    { ...RED, behind: { target: 'person' } },
    { ...person, ...SMALL },
  ]);
  expect(await look(behind)).toEqual(['ffffff', 'ff0000']);
  const piece = { ...person, ...SMALL, trackId: 'track1' };
  const cut = film([
    { ...RED, behind: { target: 'person' } },
    { ...piece, duration: 1 },
    { ...piece, id: 'rest', start: 1 },
  ]);
  expect(await look(cut, 2)).toEqual(['ffffff', 'ff0000']);

  const flash = { color: '#0000ff', times: [1], frames: 3, style: 'fill' as const, glow: 0 };
  const flashing = film([{ ...person, flash }]);
  expect(await look(flashing, 1)).toEqual(['0000ff', '0000ff']);
  expect(await look(flashing, 1.2)).toEqual(['ffffff', 'ffffff']);
});

test('words run round a person: half of the ring behind them, half in front', async () => {
  const text = { ...DEFAULT_TEXT, content: '█'.repeat(8), color: '#ff0000', shadow: false, fontSize: 20 };
  const person: Row = { ...WHITE, ...SMALL, id: 'person', chroma: DEFAULT_CHROMA };
  // The words are on the near side now, and on the far side half a turn later.
  const colors = (back: 'top' | 'bottom', t: number) => {
    const ring = { ...DEFAULT_RING, size: 0.3, repeat: false, speed: 0.5, back };
    const project = film([{ kind: 'text', text, ring, behind: { target: 'person' } }, person]);
    return page.run(
      ({ beginFrame, showProject, frameColors }, input) => {
        const comp = beginFrame();
        showProject(comp, input.project, input.t);
        return frameColors(comp, [160, 57], [160, 123]).map(([red, green]) =>
          red! > 200 && green! < 60 ? 'words' : 'person',
        );
      },
      { project, t },
    );
  };
  expect(await colors('top', 0)).toEqual(['person', 'words']);
  expect(await colors('bottom', 0)).toEqual(['words', 'person']);
  expect(await colors('top', 1)).toEqual(['person', 'person']);

  const [short, long] = await page.run(
    ({ ringShape }, { style, ring }) =>
      [1, 60].map((times) => ringShape({ ...style, content: style.content.repeat(times) }, ring, 320)),
    { style: text, ring: { ...DEFAULT_RING, size: 0.3 } },
  );
  // A long text is drawn smaller, and never over itself.
  expect([short!.fit, long!.pitch]).toEqual([1, 2 * Math.PI * long!.rx]);
  expect(long!.fit).toBeLessThan(0.1);
});

test('a text is drawn and uploaded once for each way that it looks', async () => {
  const text = { ...DEFAULT_TEXT, color: '#ff0000', bgColor: '#ff0000', shadow: false, fontSize: 40 };
  const title = (content: string, place = {}) => film([{ kind: 'text', text: { ...text, content }, place }, BLUE]);
  const uploads = await page.run(
    ({ beginFrame, showProject }, projects) => {
      const comp = beginFrame();
      const counts: number[] = [];
      const { upload } = comp;
      comp.upload = (key, ...rest) => {
        if (key === 'clip0') counts[counts.length - 1]!++;
        upload.call(comp, key, ...rest);
      };
      for (const project of projects) {
        counts.push(0);
        showProject(comp, project, counts.length);
      }
      comp.upload = upload;
      return counts;
    },
    [title('سلام'), title('سلام'), title('سلام', { x: 20 }), title('سلام عليكم')],
  );
  expect(uploads).toEqual([1, 0, 0, 1]);
  expect(await look(title('سلام'))).toEqual(['ff0000', '0000ff']);
});

test('a text that is shown larger is drawn with more pixels', async () => {
  const text = { ...DEFAULT_TEXT, content: '▮', shadow: false, fontSize: 20 };
  const title = (scale: number) => film([{ kind: 'text', text, place: { scale } }]);
  const widths = await page.run(
    ({ beginFrame, showProject }, projects) =>
      projects.map((project) => {
        const comp = beginFrame();
        showProject(comp, project, 0);
        return comp.picture('clip0')!.w;
      }),
    [title(1), title(1.1), title(1.5), title(4)],
  );
  expect(widths.map((width) => Math.round(width / widths[0]!))).toEqual([1, 1, 2, 4]);
});
