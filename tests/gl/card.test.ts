/*
 * Draws one card per case in a browser page and compares single pixels of the frame with the
 * colours expected there. Each case states only how it differs from a plain card, and gives its
 * points from the card's top left corner. The test lays the case over the plain card, moves the
 * points to where the card stands in the frame, and sends both to the page, since the drawing
 * function cannot reach variables out here. One page serves all cases and is closed at the end.
 */
import { afterAll, beforeAll, test } from 'vitest';
import type { CardCorners } from '#shared/layers/carousel.ts';
import { BLACK, BLUE, expectColors, GREEN, RED, WHITE } from './colors.ts';
import type * as Kit from './kit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/kit.ts');
});
afterAll(() => page.close());

/** A card of 200 × 100 in the middle of the frame, whose right edge is `far` times as far away as its left one. */
function corners(far = 1): CardCorners {
  // The third number is the distance. With `far` at 2 the middle of the picture stands where s / 2
  // = 1 − s, two thirds across: at 133 of 200, between the points 125 and 142 that expect red and
  // blue.
  return [
    [-100, 50, 1],
    [100, 50, far],
    [-100, -50, 1],
    [100, -50, far],
  ];
}

type Case = {
  what: string;
  card: Partial<Kit.CardDraw>;
  /** Points on the card from its top left corner, and what is seen there. */
  points: [x: number, y: number, color: readonly number[]][];
};

/**
 * White at half strength: 0.5 × 255, rounded.
 */
const GREY = [128, 128, 128];

/** The picture's left half is red over green, its right half blue. */
const CASES: Case[] = [
  {
    what: 'the picture, and nothing beside it',
    card: {},
    points: [
      [3, 3, RED],
      [3, 97, GREEN],
      [96, 30, RED],
      [104, 30, BLUE],
      [-3, 50, BLACK],
      [203, 50, BLACK],
    ],
  },
  {
    what: 'perspective: the far half of the picture takes a third of the card',
    card: { corners: corners(2) },
    points: [
      [125, 20, RED],
      [142, 20, BLUE],
      [125, 97, GREEN],
    ],
  },
  {
    what: 'a radius of more than half the height makes a pill',
    card: { radius: 500 },
    points: [
      [10, 10, BLACK],
      [190, 90, BLACK],
      [3, 40, RED],
      [40, 3, RED],
    ],
  },
  {
    what: 'a frame line inside the outline, brightness, opacity',
    card: { frame: 10, frameColor: [1, 1, 1], shade: 0.5 },
    points: [
      [5, 50, GREY],
      [50, 5, GREY],
      [50, 20, [128, 0, 0]],
    ],
  },
  {
    what: 'the upper right part of the picture',
    card: { crop: [0.5, 0.5], shift: [0.25, 0.25], opacity: 0.5 },
    points: [
      [3, 50, [0, 0, 128]],
      [197, 97, [0, 0, 128]],
    ],
  },
  {
    what: 'the lower left part of the picture',
    card: { crop: [0.5, 0.5], shift: [-0.25, -0.25] },
    points: [
      [3, 3, GREEN],
      [197, 97, GREEN],
    ],
  },
  {
    what: 'a plain colour without a picture, soft at its edge',
    card: { key: '', flat: [1, 1, 1], soft: 20 },
    points: [
      [100, 50, WHITE],
      [42, 50, WHITE],
      [20, 50, GREY],
      [1, 50, BLACK],
    ],
  },
  { what: 'nothing without a picture or a colour', card: { key: 'missing' }, points: [[100, 50, BLACK]] },
  {
    what: 'a reflection, gone from 60% of the height',
    card: { flat: [1, 1, 1], mirror: 0.5 },
    points: [
      [100, 97, GREY],
      [100, 70, [64, 64, 64]],
      [100, 38, BLACK],
    ],
  },
  {
    what: 'a glow: the colours run together',
    card: { blur: 9 },
    points: [[20, 20, [64, 64, 128]]],
  },
];

/**
 * A crop of [1, 1] shows the whole picture, and shade and opacity of 1 leave its colours as they
 * are.
 */
const PLAIN: Kit.CardDraw = {
  key: 'picture',
  corners: corners(),
  width: 200,
  height: 100,
  radius: 0,
  frame: 0,
  frameColor: [0, 0, 0],
  crop: [1, 1],
  shade: 1,
  opacity: 1,
};

test.each(CASES)('a card shows $what', async ({ card, points }) => {
  const drawn = await page.run(
    ({ beginFrame, card, frameColors }, { own, spots }) => {
      const comp = beginFrame();
      const canvas = document.createElement('canvas');
      canvas.width = 256;
      canvas.height = 128;
      const context = canvas.getContext('2d')!;
      // The order counts: every square is 128 on a side, so green goes over the lower half of red
      // and runs off the canvas.
      for (const [color, x, y] of [
        ['#f00', 0, 0],
        ['#0f0', 0, 64],
        ['#00f', 128, 0],
      ] as const) {
        context.fillStyle = color;
        context.fillRect(x, y, 128, 128);
      }
      comp.upload('picture', canvas, 256, 128, true);
      card(comp, own);
      return frameColors(comp, ...spots);
    },
    { own: { ...PLAIN, ...card }, spots: points.map(([x, y]): [number, number] => [60 + x, 40 + y]) },
  );
  // The reflection needs this much room: 3 pixels up from the edge it has already faded a little
  // below 128.
  expectColors(
    drawn,
    points.map(([, , color]) => color),
    6,
  );
});
