/** Time that is taken out of the film, as by a clean cut: what moves by itself goes on over it, on every kind of layer. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import { DEFAULT_BRUSH, DEFAULT_DRAWING, type StrokePoint } from '#shared/layers/drawing.ts';
import { DEFAULT_GLASS } from '#shared/layers/glass.ts';
import { DEFAULT_ICON } from '#shared/layers/icon.ts';
import type { LayerKind } from '#shared/layers/kind.ts';
import { DEFAULT_RING } from '#shared/layers/person.ts';
import { defaultFrame } from '#shared/layers/photoFrame.ts';
import { DEFAULT_TEXT3D } from '#shared/layers/text3d.ts';
import { DEFAULT_TEXT_PATH } from '#shared/layers/textPath.ts';
import { defaultUiPiece } from '#shared/pieces/words.ts';
import { type Asset, type Clip, createProject, newClip, type Project } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { rippleDeleteRanges } from '#shared/timeline/cutting.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

const line = Array.from({ length: 61 }, (_, i): StrokePoint => [0.1 + 0.0131 * i, 0.5, 0.0507 * i, 0.5]);
const text = { ...DEFAULT_TEXT, content: 'Now 50% off', fontSize: 40 };
const slides = { in: { id: 'slideLeft', duration: 1.2 }, out: { id: 'fade', duration: 0.6 } };

/** Footage, and what is said in it, is cut. */
type Cut = 'audio' | 'unknown' | 'nest' | 'adjust' | 'video' | 'caption' | 'split';
const LAYERS: Record<Exclude<LayerKind, Cut> | 'framed' | 'path' | 'ring' | 'background', Partial<Clip>> = {
  image: { kind: 'image', assetId: 'red', anim: slides },
  framed: { kind: 'image', assetId: 'red', frame: defaultFrame('film') },
  text: { text: { ...text, wave: { height: 0.3, speed: 0.7 }, karaoke: '#ff0000' }, anim: slides },
  path: { text, textPath: { ...DEFAULT_TEXT_PATH, motion: 'inOut' } },
  ring: { text, ring: DEFAULT_RING },
  drawing: { drawing: { ...DEFAULT_DRAWING, strokes: [{ ...DEFAULT_BRUSH, points: line }], end: 'undraw' } },
  ui: { ui: { ...defaultUiPiece('counter', 'en'), style: 'ring' } },
  background: { ui: defaultUiPiece('bg', 'en') },
  icon: { icon: { ...DEFAULT_ICON, name: 'bell' } },
  text3d: { text, text3d: DEFAULT_TEXT3D },
  carousel: { carousel: { ...DEFAULT_CAROUSEL, items: ['red', 'blue', 'white'] } },
  glass: { text, glass: DEFAULT_GLASS, anim: slides },
};

const ASSETS = Object.fromEntries(
  ['red', 'blue', 'white'].map((id): [string, Asset] => {
    const size = { width: 320, height: 180, size: 0 };
    const rest = { path: '', name: id, duration: 0, fps: 0, hasAudio: false, hasVideo: true, codec: '' };
    return [id, { id, kind: 'image', ...size, ...rest }];
  }),
);

function showing(clip: Partial<Clip>): Project {
  const project = { ...createProject(), width: 320, height: 180, fixedSize: true, assets: ASSETS };
  const trackId = project.tracks[0]!.id;
  return {
    ...project,
    clips: { a: newClip({ id: 'a', kind: 'text', name: '', trackId, start: 0, duration: 5, ...clip }) },
  };
}

test.each(Object.entries(LAYERS))('%s', async (_, clip) => {
  const cut = showing(clip);
  rippleDeleteRanges(
    cut,
    [
      { start: 0.3, end: 0.8 },
      { start: 1.5, end: 2.2 },
      { start: 4, end: 4.7 },
    ],
    0,
  );
  rippleDeleteRanges(cut, [{ start: 0.5, end: 0.6 }], 0);
  expect(Object.keys(cut.clips)).toHaveLength(5);
  const shorter = showing({ ...clip, duration: 3 });
  const { apart, moved } = await page.run(
    ({ beginFrame, showProject, frameColors }, { cut, shorter }) => {
      const grid = Array.from(
        { length: 64 * 36 },
        (_, i) => [5 * (i % 64), 5 * Math.floor(i / 64)] as [number, number],
      );
      const look = (project: typeof cut, t: number) => {
        const comp = beginFrame();
        showProject(comp, project, t);
        return frameColors(comp, ...grid).flat();
      };
      const difference = (a: number[], b: number[]) =>
        a.reduce((sum, value, i) => sum + Math.abs(value - b[i]!), 0) / a.length;
      const times = [0.21, 0.41, 0.87, 1.43, 2.33, 2.91];
      return {
        apart: times.map((t) => difference(look(cut, t), look(shorter, t))),
        moved: times.map((t) => difference(look(shorter, t), look(shorter, t - 0.2))),
      };
    },
    { cut, shorter },
  );
  expect(Math.max(...apart)).toBeLessThan(0.05);
  expect(Math.max(...moved)).toBeGreaterThan(0.5);
});
