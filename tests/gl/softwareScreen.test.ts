/*
 * Compares the viewer's canvas without a GPU with WebGL, and counts how often WebGL has to draw or
 * the window has to wait. The page keeps one screen for all of this, so what it holds from one
 * frame is there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { LayerDraw } from '#window/engine/gl/passes/layer.ts';
import { openPage, type TestPage } from './page.ts';
import type * as Kit from './screenKit.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/screenKit.ts');
});
afterAll(() => page.close());

test('without a GPU the viewer shows what WebGL would draw', async () => {
  const title = { key: 'title' };
  const frames: Partial<LayerDraw>[][] = [
    [{}],
    [{}, title],
    // Nothing but the title has changed, and then nothing but the footage.
    [{}, { ...title, x: 30, opacity: 0.5 }],
    [
      { scale: 0.5, x: -40, y: 20 },
      { ...title, x: 30, opacity: 0.5 },
    ],
    [{ scale: 1.4, rotation: 20, opacity: 0.6 }],
    [{ flipX: true }, { scale: 0.3, x: 60, y: -30, rotation: 90 }],
    [{}, title, { scale: 0.4, y: 40 }],
    [title],
    [],
    [{}, ...Array(5).fill({ ...title, opacity: 0.3 })],
  ];
  // The order matters: each frame goes to the screen that showed the one before, which is how
  // partial changes are tested.
  for (const [i, frame] of frames.entries()) {
    const found = await page.run(({ differences }, frame) => differences(frame ?? []), frame);
    // One number for the whole size and one for half of it, each a mean over channels of 0 to 255.
    expect(Math.max(...found), `frame ${i}: ${found}`).toBeLessThan(1);
  }
});

test('a title that stands still over footage is drawn once', async () => {
  expect(await page.run(({ passesOfPlaying }) => passesOfPlaying(5))).toBe(0);
});

test('the window goes on while WebGL draws a frame', async () => {
  expect(await page.run(({ askForGraded }) => askForGraded())).toEqual({ isBusy: true, waits: 0 });
});
