import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './colorKit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/inspector/colorKit.tsx');
  await page.run(({ mount }) => mount());
});
afterAll(() => page.close());

test('a wheel is dragged in one step, from where its puck stands, and slower from when Shift is held', async () => {
  const seen = await page.run(({ onWheel, node, get }) => {
    const now = () => `${node().grade.wheels.lift.x.toFixed(3)} after ${get().past.length}`;
    onWheel('pointerdown', 20);
    const pressed = now();
    onWheel('pointermove', 46);
    const dragged = now();
    onWheel('pointermove', 72, true);
    onWheel('pointerup', 72, true);
    const finer = now();
    onWheel('dblclick');
    return [pressed, dragged, finer, now()];
  });
  expect(seen).toEqual(['0.000 after 0', '0.300 after 0', '0.375 after 1', '0.000 after 2']);
});

test('a node selects skin by its measured tone, and the whole person again when that is asked for', async () => {
  const seen = await page.run(async ({ pick, node, host, get }) => {
    const tone = { hue: 0.05, hueSpread: 0.02, satLow: 0.3, satHigh: 0.5, lumLow: 0.4, lumHigh: 0.7 };
    host.matteSkin = async () => tone;
    const before = get().past.length;
    const states: string[] = [];
    for (const words of ['Skin', 'Person', 'Skin', 'Background']) {
      await pick(words);
      const { matte, key, invert } = node().mask;
      states.push(`${matte?.kind}${key.on ? ' by colour' : ''}${invert ? ' inverted' : ''}`);
    }
    return { states, steps: get().past.length - before };
  });
  expect(seen).toEqual({
    states: ['person by colour', 'person', 'person by colour', 'person inverted'],
    steps: 4,
  });
});
