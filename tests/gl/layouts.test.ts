/** Split screens and carousels in the frame. */

import { afterAll, beforeAll, test } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { type Carousel, DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import { EMPTY_CELL, newSplit } from '#shared/layers/split.ts';
import { type Asset, type Clip, createProject, newClip, newTrack, type Project } from '#shared/project.ts';
import { expectColors } from './colors.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

/** Pictures are filled with the colour that they are named after. The first clip is in front. */
function film(...rows: Partial<Clip>[]): Project {
  const tracks = rows.map((_, i) => ({ ...newTrack('visual'), id: `track${i}` }));
  const clips = rows.map((row, i) =>
    newClip({ id: `clip${i}`, kind: 'text', name: '', trackId: `track${i}`, start: 0, duration: 10, ...row }),
  );
  const size = { width: 320, height: 180 };
  const file = { ...size, path: '', duration: 0, fps: 0, size: 0, hasAudio: false, hasVideo: true, codec: '' };
  const assets = ['red', 'blue', 'lime'].map((id): Asset => ({ ...file, id, name: id, kind: 'image' }));
  return {
    ...createProject(),
    ...size,
    tracks,
    clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])),
    assets: Object.fromEntries(assets.map((asset) => [asset.id, asset])),
  };
}

function look(project: Project, ...points: [x: number, y: number][]) {
  return page.run(
    ({ beginFrame, showProject, frameColors }, input) => {
      const comp = beginFrame();
      showProject(comp, input.project);
      return frameColors(comp, ...input.points);
    },
    { project, points },
  );
}

test('a split screen has its media side by side, empty cells dark, and moves as one', async () => {
  const split = { ...newSplit('h3'), gap: 0, corner: 0, border: 0 };
  split.cells = ['red', 'missing', 'blue'].map((asset) => ({ ...EMPTY_CELL, asset }));
  const transform = { x: 80, y: 0, scale: 0.5, rotation: 180, opacity: 1 };
  const whole = await look(film({ split }), [50, 90], [160, 90], [270, 90]);
  const turned = await look(film({ split, transform }), [50, 90], [190, 90], [240, 90], [300, 90]);
  const [red, blue, empty, black] = [
    [255, 0, 0],
    [0, 0, 255],
    [28, 31, 36],
    [0, 0, 0],
  ];
  expectColors(whole, [red, empty, blue]);
  expectColors(turned, [black, blue, empty, red]);
});

test('a carousel goes round the person: its near card before them, its far one behind', async () => {
  const person: Partial<Clip> = {
    id: 'person',
    kind: 'image',
    assetId: 'lime',
    chroma: { ...DEFAULT_CHROMA, color: '#ff00ff' },
  };
  const cards = {
    ...DEFAULT_CAROUSEL,
    items: ['red', 'blue'],
    aspect: 'square',
    size: 0.5,
    gap: 1.5,
    tiltX: 30,
  } as const;
  const seen = (more: Partial<Carousel>, behind?: Clip['behind']) => {
    const carousel: Carousel = { ...cards, items: [...cards.items], dim: 0, ...more };
    return look(film({ carousel, behind }, person), [160, 130], [160, 50]);
  };
  const behind = { target: 'person' };
  const [red, blue, lime] = [
    [255, 0, 0],
    [0, 0, 191],
    [0, 255, 0],
  ];
  expectColors(await seen({}), [red, blue]);
  expectColors(await seen({ around: true }, behind), [red, lime], 4);
  // The key leaves a little of what is below.
  expectColors(await seen({}, behind), [lime, lime], 4);
});
