/** The key rows, used with a real mouse in the real program. */

import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { startProgram } from '../program/program.ts';

let page: Page;
beforeAll(async () => {
  ({ page } = await startProgram());
});

/** A title from 0 to 4 s, with keyframes at 1, 2 and 3 s. */
beforeEach(async () => {
  await page.evaluate(() => {
    __zaverel.newSequence();
    __zaverel.addTextClip('Title');
    const [id] = __zaverel.get().selection;
    const list = [1, 2, 3].map((t) => ({ t, v: t, ease: 'smooth' as const }));
    __zaverel.updateClip(id!, { duration: 4, keys: { x: list, y: list, scale: list } });
    __zaverel.toggleKeyRows(true);
    __zaverel.seek(0);
    __zaverel.set({ past: [], pps: 100, snapping: true });
  });
});

/** The pixel of a time in a row, `dy` from the row's middle. */
async function at(prop: string, t: number, dy = 0): Promise<[x: number, y: number]> {
  const { x, y, height } = (await page.locator(`[data-prop="${prop}"]`).boundingBox())!;
  return [x + t * 100, y + height / 2 + dy];
}

const stateNow = () =>
  page.evaluate(() => {
    const { past, project, keySel, gesture, playhead } = __zaverel.get();
    const times = Object.values(project.clips).flatMap(({ keys }) => keys?.x?.map(({ t }) => t) ?? []);
    const picked = keySel?.keys.map(({ prop, t }) => `${prop} ${t}`) ?? [];
    return { steps: past.length, running: gesture !== null, times, picked, playhead };
  });

it('a dragged keyframe snaps to the playhead, spares what it passes, and is one step', async () => {
  await page.evaluate(() => __zaverel.seek(3.5));
  await page.mouse.move(...(await at('x', 2)));
  await page.mouse.down();
  // Up and down is no drag.
  await page.mouse.move(...(await at('x', 2, 9)));
  expect((await stateNow()).times).toEqual([1, 2, 3]);
  await page.mouse.move(...(await at('x', 3)), { steps: 4 });
  expect((await stateNow()).times).toEqual([1, 3]);
  await page.mouse.move(...(await at('x', 3.45)), { steps: 4 });
  await page.mouse.up();
  expect(await stateNow()).toMatchObject({ steps: 1, running: false, times: [1, 3, 3.5], picked: ['x 3.5'] });

  await page.keyboard.press('Control+Z');
  expect(await stateNow()).toMatchObject({ steps: 0, times: [1, 2, 3], picked: ['x 2'] });
});

it('a box picks what is inside it, a click one of them, and beside them it moves the playhead', async () => {
  await page.mouse.move(...(await at('x', 1.5, 6)));
  await page.mouse.down();
  await page.mouse.move(...(await at('scale', 3.2, -6)), { steps: 4 });
  await page.mouse.up();
  // Only the middle of one row is inside.
  expect(await stateNow()).toMatchObject({ picked: ['y 2', 'y 3'], playhead: 0 });

  await page.keyboard.down('Shift');
  await page.mouse.click(...(await at('x', 1)));
  await page.mouse.click(...(await at('y', 2)));
  await page.keyboard.up('Shift');
  expect((await stateNow()).picked).toEqual(['y 3', 'x 1']);
  await page.mouse.click(...(await at('y', 3)));
  expect((await stateNow()).picked).toEqual(['y 3']);
  await page.mouse.click(...(await at('y', 2.5)));
  expect(await stateNow()).toMatchObject({ steps: 0, picked: [], playhead: 2.5 });
});

it('the rows stay in place while a clip below them is dragged, and go to it then', async () => {
  const [below] = await page.evaluate(() => __zaverel.get().selection);
  await page.evaluate(() => __zaverel.addTextClip('Above'));
  const clip = page.locator(`[data-clip-id="${below}"]`);
  const marks = page.locator('[data-key-rows] canvas');
  await marks.first().waitFor({ state: 'detached' });
  const rows = page.locator('[data-key-rows]');
  await rows.evaluate((element) => element.nextElementSibling?.scrollIntoView({ block: 'end' }));
  const { x, y } = (await clip.boundingBox())!;
  await page.mouse.move(x + 100, y + 45);
  await page.mouse.down();
  await page.mouse.move(x + 150, y + 45, { steps: 3 });
  expect(await clip.boundingBox()).toMatchObject({ x: expect.closeTo(x + 50, 0), y });
  await page.mouse.up();
  await marks.first().waitFor();
  expect((await stateNow()).steps).toBe(2);
});
