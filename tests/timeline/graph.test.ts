/** The value graph, used with a real mouse in the real program. */

import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from '../program/program.ts';

let page: Page;
/** The corner of the plot at second 0. */
let corner: { x: number; y: number };

beforeAll(async () => {
  ({ page } = await startProgram());
});

/** A title whose place goes from 0 to 100 and back, between 1 s, 2 s and 3 s. */
beforeEach(async () => {
  await page.evaluate(() => {
    __zaverel.newSequence();
    __zaverel.addTextClip('Title');
    const [id] = __zaverel.get().selection;
    const x = [0, 100, 0].map((v, i) => ({ t: i + 1, v, ease: 'smooth' as const }));
    __zaverel.updateClip(id!, { duration: 4, keys: { x } });
    __zaverel.toggleKeyGraph(true);
    __zaverel.set({ graphProp: 'x', past: [], pps: 100 });
  });
  const button = page.getByRole('button', { name: dict.cvLibrary.ar, exact: true });
  await button.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  corner = (await page.locator('canvas[data-over]').boundingBox())!;
});

/** The pixel of a time and a value; the graph shows −12 to 112. */
const at = (t: number, v: number) => [corner.x + t * 100, corner.y + 16 + (1 - (v + 12) / 124) * 178] as const;

const stateNow = () =>
  page.evaluate(() => {
    const { past, project, keySel, gesture } = __zaverel.get();
    const keys = Object.values(project.clips)[0]!.keys!.x!;
    return { steps: past.length, running: gesture !== null, keys, picked: keySel?.keys.map(({ t }) => t) };
  });

it('the graph stands still while a keyframe is dragged beyond it, and Escape puts it back with its pick', async () => {
  await page.mouse.move(...at(2, 100));
  await page.mouse.down();
  await page.mouse.move(...at(2.5, 50), { steps: 3 });
  await page.mouse.move(...at(2.5, 150), { steps: 3 });
  const moved = expect.objectContaining({ t: 2.5, v: expect.closeTo(150, 0) });
  expect(await stateNow()).toMatchObject({ keys: [{}, moved, {}], picked: [2.5] });
  expect(await page.getByText('112.0', { exact: true }).isVisible()).toBe(true);
  await page.keyboard.press('Escape');
  await page.mouse.up();
  expect(await stateNow()).toMatchObject({ steps: 0, running: false, keys: [{}, { t: 2, v: 100 }, {}], picked: [2] });
});

it('a dragged handle shapes its stretch alone, as one step', async () => {
  // The named curve's handle lies at 0.65 of the stretch.
  await page.mouse.move(...at(1.65, 0));
  await page.mouse.down();
  await page.mouse.move(...at(1.3, 40), { steps: 5 });
  await page.mouse.up();
  const { steps, keys } = await stateNow();
  expect(steps).toBe(1);
  expect(keys).toMatchObject([
    { ease: 'bezier', out: [expect.closeTo(0.3), expect.closeTo(0.4, 1)] },
    { ease: 'smooth' },
    {},
  ]);
});
