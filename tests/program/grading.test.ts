/** Grading a clip with the mouse and by keys. */

import { expect, it } from 'vitest';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

const SHOT = makeMedia('shot.mp4', ...lavfiInput('color=0x806050:s=320x180:r=30:d=2'), '-pix_fmt', 'yuv420p');

it('changes colours with one undo step each, at the playhead where they are keyed, node by node', async () => {
  const { page } = await startProgram();
  await page.evaluate((path) => __zaverel.importPaths([path]), SHOT);
  await page.evaluate(() =>
    __zaverel.select([__zaverel.addAssetClip(Object.keys(__zaverel.get().project.assets)[0]!)!]),
  );

  const panel = page.locator('[data-pane="inspector"]');
  const press = (key: keyof typeof dict, role: 'button' | 'radio' = 'button') =>
    panel.getByRole(role, { name: dict[key].ar, exact: true }).first().click();
  const slider = (key: keyof typeof dict) => panel.getByRole('slider', { name: dict[key].ar, exact: true });
  const now = () =>
    page.evaluate(() => {
      const { project, past, colorLayerId } = __zaverel.get();
      const { color, keys = {} } = Object.values(project.clips)[0]!;
      return { color: color!, keys: keys['grade.exposure']?.map(({ v }) => v), steps: past.length, colorLayerId };
    });
  /** What `work` has changed, and in how many steps. */
  const steps = async (work: () => Promise<unknown>) => {
    const before = await page.evaluate(() => __zaverel.get().past.length);
    await work();
    return (await now()).steps - before;
  };
  const drag = async (locator: ReturnType<typeof slider>, from: number, to: number) => {
    const { x, y, width, height } = (await locator.boundingBox())!;
    await page.mouse.move(x + width * from, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width * to, y + height / 2, { steps: 5 });
    await page.mouse.up();
  };

  await press('colorTab', 'radio');
  await slider('exposure').scrollIntoViewIfNeeded();
  expect(await steps(() => drag(slider('exposure'), 0.5, 0.8))).toBe(1);
  const { exposure } = (await now()).color;
  expect(exposure).toBeGreaterThan(0.5);
  expect(
    await steps(async () => {
      await slider('exposure').focus();
      for (let i = 0; i < 3; i++) await page.keyboard.press('ArrowLeft');
    }),
  ).toBe(1);
  expect((await now()).color.exposure).toBeCloseTo(exposure - 0.03);
  expect(await steps(() => panel.getByText(dict.exposure.ar, { exact: true }).dblclick())).toBe(1);
  expect((await now()).color.exposure).toBe(0);

  // With keyframes, a change lands where the playhead is. Resetting takes them too.
  await page.evaluate(() => {
    const [id] = __zaverel.get().selection;
    __zaverel.toggleKey(id!, 'grade.exposure');
    __zaverel.set({ playhead: 1 });
  });
  await drag(slider('exposure'), 0.5, 0.2);
  const keyed = await now();
  expect([keyed.color.exposure, keyed.keys?.[0], keyed.keys?.length]).toEqual([0, 0, 2]);
  expect(Number(await slider('exposure').inputValue()) / 100).toBeCloseTo(keyed.keys![1]!);
  expect(await steps(() => press('reset'))).toBe(1);
  expect((await now()).keys).toBeUndefined();

  // A press on the curve adds a point, which goes with the pointer; a double click takes it away.
  await press('curves', 'radio');
  const graph = panel.locator('canvas');
  await graph.scrollIntoViewIfNeeded();
  expect(await steps(() => drag(graph, 0.3, 0.4))).toBe(1);
  expect((await now()).color.curves.master).toEqual([
    [0, 0],
    [expect.closeTo(0.39, 1), expect.closeTo(0.5, 1)],
    [1, 1],
  ]);
  const { width, height } = (await graph.boundingBox())!;
  expect(await steps(() => graph.dblclick({ position: { x: width * 0.4, y: height / 2 } }))).toBe(1);
  expect((await now()).color.curves.master).toHaveLength(2);

  // A new node is the edited one until it is undone, or nobody looks at colours any more.
  await press('addLayer');
  await press('nodeUseHsl', 'radio');
  await drag(slider('hue'), 0.5, 0.9);
  const { color, colorLayerId } = await now();
  expect(color.hsl[0]!.h).toBe(0);
  expect(color.layers).toMatchObject([{ id: colorLayerId, grade: { hsl: { 0: { h: expect.closeTo(0.8, 0) } } } }]);
  await press('videoTab', 'radio');
  expect((await now()).colorLayerId).toBeNull();
  await page.evaluate((id) => {
    __zaverel.showColorTools();
    __zaverel.editColorLayer(id);
  }, colorLayerId);
  await slider('hue').or(slider('exposure')).first().waitFor();
  expect((await now()).colorLayerId).toBe(colorLayerId);
  await page.evaluate(() => {
    __zaverel.undo();
    __zaverel.undo();
  });
  await page.waitForFunction(() => __zaverel.get().colorLayerId === null);
});

it('balances a clip by its own picture, whatever lies around it, over it and behind it', async () => {
  const { page } = await startProgram();
  const files = [
    makeMedia(
      'scene.mp4',
      ...lavfiInput('gradients=s=320x180:r=10:d=2:c0=0x302010:c1=0xb09060:n=2:speed=0.00001:seed=3'),
      '-pix_fmt',
      'yuv420p',
    ),
    makeMedia('red.png', ...lavfiInput('color=red:s=320x180'), '-frames:v', '1'),
  ];
  const [alone, covered] = await page.evaluate(async (files) => {
    const z = __zaverel;
    const [scene, red] = await z.importPaths(files);
    const clip = z.addAssetClip(scene!)!;
    const curves = async () => {
      await z.runTool('auto_balance', { target: clip });
      const { layers } = z.get().project.clips[clip]!.color!;
      z.undo();
      return layers![0]!.grade.curves;
    };
    const alone = await curves();
    // In an upright film the same picture is small, before a red wall, with another red one lying over half of it.
    z.set({ project: { ...z.get().project, width: 360, height: 640 } });
    z.updateTransform(clip, { x: 60, y: 200, scale: 0.6 });
    const behind = z.addAssetClip(red!, { time: 0, newTrack: 'bottom' })!;
    z.updateTransform(behind, { scale: 2 });
    const over = z.addAssetClip(red!, { time: 0, newTrack: 'top' })!;
    z.updateTransform(over, { x: 100, y: 200, scale: 0.4 });
    return [alone, await curves()];
  }, files);
  const ends = ({ r, g, b }: typeof alone) => [r, g, b].map((points) => points.map(([x]) => x));
  for (const [i, channel] of ends(alone!).entries())
    for (const [k, x] of channel.entries()) expect(ends(covered!)[i]![k]).toBeCloseTo(x, 1);
});
