import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Clip } from '#shared/project.ts';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './viewerKit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/viewer/viewerKit.tsx');
  await page.run(({ mount }) => mount());
});
afterAll(() => page.close());

test('a drag draws one stroke where the drawing lies, as one step, and Escape takes it back', async () => {
  const seen = await page.run(({ open, point, get, set, flushSync }) => {
    const drawing = { strokes: [], speed: 1, start: 'draw', end: 'stay' };
    open({ drawing } as unknown as Partial<Clip>);
    const { project } = get();
    const text = project.clips.text!;
    // Half as large, on its side and mirrored.
    const transform = { ...text.transform, scale: 0.5, rotation: 90, flipH: true };
    const clips = { text: { ...text, transform } };
    flushSync(() => set({ project: { ...project, clips }, selection: ['text'], drawMode: 'text' }));
    const now = () => {
      const { project, past, drawMode } = get();
      const strokes = project.clips.text!.drawing!.strokes;
      const points = strokes.map((stroke) =>
        stroke.points.map(([x, y, , force]) => [x, y, force].map((n) => +n.toFixed(2))),
      );
      return { points, steps: past.length, drawMode };
    };
    const press = (key: string) =>
      flushSync(() => document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));

    point('pointerdown', 0, 0);
    point('pointermove', 50, 0);
    point('pointermove', 50, 20);
    point('pointerup', 50, 20);
    const drawn = now();
    point('pointerdown', 10, 10);
    point('pointermove', 60, 10);
    press('Escape');
    point('pointerup', 60, 10);
    const takenBack = now();
    press('Enter');
    return [drawn, takenBack, now()];
  });
  // To the right on the screen is up in the drawing, and down is to its left.
  const points = [
    [
      [0.5, 0.5, 0.5],
      [0.5, 0.25, 0.5],
      [0.4, 0.25, 0.5],
    ],
  ];
  expect(seen).toEqual([
    { points, steps: 1, drawMode: 'text' },
    { points, steps: 1, drawMode: 'text' },
    { points, steps: 1, drawMode: null },
  ]);
});
