/** The node board, with the mouse and by keys. */

import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { dict, type TextKey } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

const SHOT = makeMedia('shot.mp4', ...lavfiInput('color=0xc06030:s=320x180:r=30:d=2'), '-pix_fmt', 'yuv420p');

it('moves and joins nodes, hands on selections and takes looks, each in one step', async () => {
  const { page } = await startProgram();
  const target = await page.evaluate(async (path) => {
    const [shot] = await __zaverel.importPaths([path]);
    const id = __zaverel.addAssetClip(shot!)!;
    __zaverel.select([id]);
    for (const name of ['C', 'B', 'A']) __zaverel.addColorNode(id, 'base', { name });
    __zaverel.updateColorLayer(id, __zaverel.colorOf(id)!.layers![0]!.id, ({ mask }) => {
      mask.shape.type = 'ellipse';
    });
    __zaverel.set({ binTab: 'color', maxPane: 'bin' });
    return id;
  }, SHOT);

  /** Names in their order, those of a group in brackets; "<" takes the selection of another. */
  const chain = () =>
    page.evaluate((id) => {
      const { layers = [] } = __zaverel.colorOf(id)!;
      const names = layers.map(({ name, mask, group }) => `${name}${mask.from ? '<' : ''}${group ? '()' : ''}`);
      return `${names.join(' ')} ${__zaverel.get().past.length}`;
    }, target);
  const steps = Number((await chain()).split(' ').at(-1));
  const box = (name: string) => page.getByRole('button', { name: new RegExp(`^\\d · ${name}( · |$)`) });
  const hinted = (key: TextKey) => page.locator(`[data-tip="${dict[key].ar}"]`);
  const drag = async (from: Locator, to: Locator) => {
    const [a, b] = [(await from.boundingBox())!, (await to.boundingBox())!];
    await page.mouse.move(a.x + a.width / 2, a.y + a.height / 2);
    await page.mouse.down();
    await page.mouse.move(b.x + b.width / 2, b.y + b.height / 2 + 4, { steps: 5 });
    await page.mouse.up();
    return chain();
  };

  expect(await drag(box('C'), hinted('nodeInsertHint').first())).toBe(`C A B ${steps + 1}`);
  expect(await drag(box('C'), hinted('nodeInsertHint').nth(1))).toBe(`C A B ${steps + 1}`);
  expect(await drag(hinted('nodeKeyHint'), box('B'))).toBe(`C A B< ${steps + 2}`);
  expect(await drag(hinted('nodeKeyHint').first(), box('C'))).toBe(`C A B< ${steps + 2}`);
  expect(await drag(box('C'), box('A'))).toBe(`A() C() B< ${steps + 3}`);

  const dropLook = async (to: Locator, look: unknown) => {
    const dataTransfer = await page.evaluateHandle((json) => {
      const data = new DataTransfer();
      data.setData('application/x-qirvane-look', json);
      return data;
    }, JSON.stringify(look));
    await to.dispatchEvent('drop', { dataTransfer });
    return chain();
  };
  const pastel = { id: 'builtin:pastel', name: 'Pastel', intensity: 0.3, first: true };
  for (const look of [{ ...pastel, id: 'http://elsewhere' }, { ...pastel, name: 1 }, 'pastel', null])
    expect(await dropLook(hinted('nodeInsertHint').last(), look)).toBe(`A() C() B< ${steps + 3}`);
  expect(await dropLook(hinted('nodeInsertHint').last(), pastel)).toBe(`A() C() B< Pastel ${steps + 4}`);
  expect(await page.evaluate((id) => __zaverel.colorOf(id)!.layers![3]!.grade.lut, target)).toMatchObject({
    id: 'builtin:pastel',
    intensity: 1,
    first: false,
  });

  await box('Pastel').focus();
  await page.keyboard.press('Alt+ArrowLeft');
  expect(await chain()).toBe(`A() C() Pastel B< ${steps + 5}`);
  await page.keyboard.press('Delete');
  expect(await chain()).toBe(`A() C() B< ${steps + 6}`);
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('F2');
  await page.keyboard.type('Sky');
  await page.keyboard.press('Enter');
  expect(await chain()).toBe(`A() C() Sky< ${steps + 7}`);

  // Every box shows its picture.
  const colours = () =>
    box('.*')
      .locator('canvas')
      .evaluateAll((canvases) =>
        canvases.map((canvas) =>
          canvas instanceof HTMLCanvasElement
            ? canvas.getContext('2d')!.getImageData(100, 50, 1, 1).data[0]! > 150
            : false,
        ),
      );
  await expect.poll(colours).toEqual([true, true, true, true]);
});
