/** Working on a clip's picture itself: masks with their handles, and the colour that is keyed out. */

import { expect, it } from 'vitest';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

const SCREEN = makeMedia('screen.mp4', ...lavfiInput('color=0x30a050:s=320x180:r=30:d=2'), '-pix_fmt', 'yuv420p');

it('moves a mask by its handles in steps of their own, and takes the colour that is pressed as the screen', async () => {
  const { page } = await startProgram();
  await page.evaluate((path) => __zaverel.importPaths([path]), SCREEN);
  await page.evaluate(() =>
    __zaverel.select([__zaverel.addAssetClip(Object.keys(__zaverel.get().project.assets)[0]!)!]),
  );

  const press = (key: keyof typeof dict) => page.getByRole('button', { name: dict[key].ar }).first().click();
  const now = () =>
    page.evaluate(() => {
      const { project, past, selection, maskEdit, pickingChroma } = __zaverel.get();
      const { masks: [mask] = [], chroma } = Object.values(project.clips)[0]!;
      return { mask, chroma, steps: past.length, picked: selection.length, tool: !!maskEdit || pickingChroma };
    });
  const frame = (await page.locator('[data-pane="preview"] canvas').boundingBox())!;
  const [x, y] = [frame.x + frame.width / 2, frame.y + frame.height / 2];
  const drag = async (by: number) => {
    await page.mouse.down();
    await page.mouse.move(x + by, y, { steps: 4 });
    await page.mouse.up();
  };

  await press('tabMask');
  await press('maskKind_rect');
  const { steps } = await now();
  await page.mouse.move(x, y);
  await drag(frame.width / 8);
  await page.locator('[data-grip="w"]').hover();
  await drag(frame.width / 4);
  const shaped = await now();
  expect(shaped.mask?.x).toBeCloseTo(0.125, 2);
  expect(shaped.mask?.w).toBeCloseTo(0.25, 2);
  expect(shaped.steps).toBe(steps + 2);

  // Beside the mask nothing is pressed, and Escape leaves the clip picked.
  await page.mouse.click(frame.x + 4, frame.y + 4);
  expect(await now()).toEqual(shaped);
  await page.keyboard.press('Escape');
  expect(await now()).toEqual({ ...shaped, tool: false });

  await press('tabCutout');
  await press('chromaPick');
  await page.mouse.click(x + frame.width / 8, y);
  const { chroma, tool } = await now();
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(chroma!.color.slice(at, at + 2), 16));
  expect([r! / 0x30, g! / 0xa0, b! / 0x50, tool]).toEqual([...Array(3).fill(expect.closeTo(1, 0)), false]);
});
