/** Which part of a picture its clip's masks leave. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Mask, type MaskKind, newMask } from '#shared/layers/mask.ts';
import type * as Kit from './maskKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/maskKit.ts');
});
afterAll(() => page.close());

type Point = [x: number, y: number];

/** Half the layer's width and height, in its middle, unless told otherwise. */
function mask(kind: MaskKind, more: Partial<Mask> = {}): Mask {
  return { ...newMask('', kind, 1), w: 0.5, h: 0.5, round: 0, ...more };
}

const RECT = mask('rect');
const LEFT = mask('rect', { x: -0.25, h: 1 });
const TRIANGLE: Point[] = [
  [-0.5, -0.5],
  [0.5, -0.5],
  [-0.5, 0.5],
];

test.each<[what: string, masks: Mask[], kept: Point[], gone: Point[]]>([
  [
    'an ellipse',
    [mask('ellipse')],
    [
      [0.26, 0.5],
      [0.5, 0.26],
      [0.65, 0.65],
    ],
    [
      [0.24, 0.5],
      [0.5, 0.24],
      [0.7, 0.7],
    ],
  ],
  [
    'a rectangle',
    [RECT],
    [
      [0.26, 0.26],
      [0.74, 0.74],
    ],
    [
      [0.24, 0.5],
      [0.5, 0.76],
    ],
  ],
  [
    'round corners',
    [mask('rect', { round: 1 })],
    [
      [0.5, 0.26],
      [0.26, 0.5],
    ],
    [[0.26, 0.27]],
  ],
  [
    'a turned one',
    [mask('rect', { rotation: 90 })],
    [
      [0.5, 0.05],
      [0.5, 0.95],
    ],
    [
      [0.35, 0.5],
      [0.65, 0.5],
    ],
  ],
  [
    'one side of a line',
    [mask('linear', { y: 0.1 })],
    [
      [0.01, 0.59],
      [0.99, 0.01],
    ],
    [
      [0.5, 0.61],
      [0.01, 0.99],
    ],
  ],
  [
    'a band',
    [mask('mirror', { h: 0.2 })],
    [
      [0.01, 0.41],
      [0.99, 0.59],
    ],
    [
      [0.5, 0.39],
      [0.5, 0.61],
    ],
  ],
  [
    'a heart',
    [mask('heart')],
    [
      [0.5, 0.7],
      [0.35, 0.35],
    ],
    [
      [0.5, 0.32],
      [0.3, 0.7],
    ],
  ],
  [
    'a star',
    [mask('star')],
    [
      [0.5, 0.31],
      [0.5, 0.5],
    ],
    [
      [0.35, 0.3],
      [0.5, 0.75],
    ],
  ],
  ['a drawn outline', [mask('path', { points: TRIANGLE })], [[0.3, 0.3]], [[0.7, 0.7]]],
  ['everything but one', [mask('rect', { invert: true })], [[0.1, 0.1]], [[0.5, 0.5]]],
  [
    'two',
    [LEFT, mask('rect', { x: 0.25 })],
    [
      [0.1, 0.1],
      [0.7, 0.5],
    ],
    [[0.7, 0.1]],
  ],
  [
    'one without another',
    [LEFT, { ...RECT, op: 'subtract' }],
    [[0.1, 0.5]],
    [
      [0.4, 0.5],
      [0.9, 0.1],
    ],
  ],
  [
    'what two share',
    [LEFT, { ...RECT, op: 'intersect' }],
    [[0.4, 0.5]],
    [
      [0.1, 0.5],
      [0.6, 0.5],
    ],
  ],
  ['everything without the first', [{ ...RECT, op: 'subtract' }], [[0.1, 0.1]], [[0.5, 0.5]]],
  ['only the first', [{ ...RECT, op: 'intersect' }], [[0.5, 0.5]], [[0.1, 0.1]]],
  [
    'a grown one',
    [mask('rect', { expand: 1 })],
    [
      [0.2, 0.5],
      [0.5, 0.12],
    ],
    [[0.16, 0.5]],
  ],
  [
    'a shrunk one',
    [mask('rect', { expand: -1 })],
    [[0.34, 0.5]],
    [
      [0.31, 0.5],
      [0.5, 0.38],
    ],
  ],
])('masks leave %s', async (_, masks, kept, gone) => {
  const left = await page.run(({ leftAt }, input) => leftAt(...input), [masks, [...kept, ...gone]] as const);
  expect(left.map(Math.round)).toEqual([...kept.map(() => 1), ...gone.map(() => 0)]);
});

test('a soft edge runs from inside to outside, and isn’t cut at the picture’s own edge', async () => {
  const soft = [mask('rect', { w: 1, h: 2, feather: 0.5, x: -0.5 })];
  const points: Point[] = [0.01, 0.45, 0.5, 0.55, 0.6].map((x) => [x, 0.5]);
  const left = await page.run(({ leftAt }, input) => leftAt(...input), [soft, points] as const);
  expect(left[0]).toBe(1);
  expect(left[1]).toBeGreaterThan(0.8);
  expect(left[2]).toBeCloseTo(0.5, 1);
  expect(left[3]).toBeLessThan(0.2);
  expect(left[4]).toBe(0);
});
