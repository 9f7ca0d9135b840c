/** The LUT browser, with the mouse. */

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';

const SHOT = makeMedia('shot.png', ...lavfiInput('color=0x808080:s=320x180'), '-frames:v', '1');

/** A table that turns everything into one grey. */
function flat(level: number): string {
  return `LUT_3D_SIZE 2\n${`${level} ${level} ${level}\n`.repeat(8)}`;
}

it('shows more LUTs at once than stay in memory, and reads each of them once', async () => {
  const { page } = await startProgram();
  const luts = Array.from({ length: 100 }, (_, i) => {
    const path = join(mediaFolder, `${i}.cube`);
    writeFileSync(path, flat((i + 1) / 255));
    return { path, name: `Grey ${i}` };
  });
  await page.setViewportSize({ width: 1480, height: 920 });
  await page.evaluate((luts) => {
    const group = { id: 'folder:/x', source: 'folder', title: 'Greys', folder: '/x', luts, removable: true } as const;
    __zaverel.set({ lutLibrary: [group], binTab: 'color', maxPane: 'bin' });
  }, luts);
  await page.locator('input[aria-label*="LUT"]').fill('grey');
  await page.getByRole('button', { name: 'Greys' }).evaluate((heading) => heading.scrollIntoView());

  const levels = () =>
    page.evaluate(() =>
      [...document.querySelectorAll<HTMLCanvasElement>('[draggable] canvas')].map(
        (canvas) => canvas.getContext('2d')!.getImageData(40, 20, 1, 1).data[0],
      ),
    );
  await expect.poll(levels).toEqual(luts.map((_, i) => i + 1));
  const reads = () =>
    page.evaluate(() => performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.cube')).length);
  expect(await reads()).toBe(luts.length);
});

it('tries a LUT under the pointer, puts it on with a press, and leaves it to the project when it is deleted', async () => {
  const { page } = await startProgram();
  await page.evaluate(
    async ([path, text]) => {
      const [shot] = await __zaverel.importPaths([path]);
      __zaverel.select([__zaverel.addAssetClip(shot!)!]);
      await __zaverel.api.saveLut('Dark', text);
      await __zaverel.refreshLuts();
      __zaverel.set({ binTab: 'color' });
    },
    [SHOT, flat(0.2)] as const,
  );
  const shown = () => page.evaluate(() => __zaverel.preview.grab(1, 1)?.[0]);
  await page.locator('input[aria-label*="LUT"]').fill('dark');
  const card = page.locator('[draggable]', { has: page.getByText('Dark', { exact: true }) });

  await card.hover();
  await expect.poll(shown).toBe(51);
  await page.mouse.move(0, 0);
  await expect.poll(shown).toBe(128);
  await card.click();
  await page.mouse.move(0, 0);
  await expect.poll(shown).toBe(51);

  await card.getByRole('button').last().click();
  await expect.poll(() => card.count()).toBe(0);
  await expect.poll(shown).toBe(51);
  expect(await page.evaluate(() => __zaverel.get().userLuts)).toEqual([]);
});
