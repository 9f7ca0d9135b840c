import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './motionKit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/inspector/motionKit.tsx');
  await page.run(({ mount }) => mount());
});
afterAll(() => page.close());

test('a ready movement moves while it is pointed at, and nothing else does', async () => {
  const moving = await page.run(async ({ pointAt, pick }) => {
    const counts: number[] = [];
    for (const words of ['Words up', 'Hit shake', 'None', undefined]) counts.push(await pointAt(words));
    pick('Swing');
    for (const words of [undefined, 'Three short words In: Swing']) counts.push(await pointAt(words));
    return counts;
  });
  expect(moving).toEqual([3, 1, 0, 0, 0, 1]);
});

test('a pick is one step: another animation keeps the length, and not the look of the squares', async () => {
  const picked = await page.run(({ pick, clip, get }) => {
    pick('None');
    const before = get().past.length;
    pick('Pixel reveal');
    pick('Top');
    const squares = clip().anim;
    pick('Pixelate in');
    const others = clip().anim;
    pick('None');
    return { squares, others, none: clip().anim, steps: get().past.length - before };
  });
  expect(picked).toEqual({
    squares: { in: { id: 'pixels', duration: 0.6, dir: 'top' } },
    others: { in: { id: 'pixelate', duration: 0.6 } },
    none: undefined,
    steps: 4,
  });
});
