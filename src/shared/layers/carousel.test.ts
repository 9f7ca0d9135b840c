import { describe, expect, test } from 'vitest';
import { newClip } from '../project.ts';
import {
  type Carousel,
  cardBox,
  carouselCards,
  carouselExtent,
  carouselItemTime,
  carouselPhase,
  carouselTime,
  DEFAULT_CAROUSEL,
} from './carousel.ts';

const carousel = (patch: Partial<Carousel>): Carousel => ({ ...DEFAULT_CAROUSEL, ...patch });
const WIDE = { width: 1920, height: 1080 };
const SQUARE = { width: 500, height: 500 };
const overlay = newClip({ kind: 'text', name: '', trackId: 'v', start: 10, duration: 5, offset: 2, speed: 3 });

describe('the clock', () => {
  test.each([
    ['spins by its speed', { speed: 0.5 }, 3, 1.5],
    ['rests on a card', { motion: 'step', speed: 1 }, 0.55, 0],
    ['is halfway to the next card', { motion: 'step', speed: 1 }, 0.775, 0.5],
    ['arrives at the next card', { motion: 'step', speed: 1 }, 1, 1],
    ['never rests the whole time', { motion: 'step', speed: 1, hold: 1 }, 0.95, 0.5],
    ['keeps the direction of a hand turn in reverse', { reverse: true, turn: 2 }, 3, 0.5],
    ['stands still at a negative speed', { speed: -1, turn: 0.5 }, 3, 0.5],
  ] as const)('%s', (_, patch, local, phase) => {
    expect(carouselPhase(carousel(patch), local)).toBeCloseTo(phase);
  });

  test('goes on through a cut, whatever the speed of the clip', () => {
    expect([0, 10, 13].map((t) => carouselTime(overlay, t))).toEqual([0, 2, 5]);
  });

  test('starts videos over just before their end', () => {
    expect(carouselItemTime(7, 5)).toBeCloseTo(2.05);
    expect(carouselItemTime(-1, 5)).toBeCloseTo(3.95);
  });
});

test.each([
  ['portrait', WIDE, [255.15, 453.6], [0.3164, 1]],
  ['landscape', { width: 1080, height: 1920 }, [453.6, 255.15], [1, 0.3164]],
  ['source', { width: 1080, height: 1920 }, [255.15, 453.6], [1, 1]],
  ['square', { width: 0, height: 0 }, [453.6, 453.6], [1, 1]],
] as const)('a %s card', (aspect, picture, [width, height], [across, down]) => {
  const box = cardBox(carousel({ aspect }), picture, 1080);
  expect([box.width, box.height]).toEqual([width, height].map((side) => expect.closeTo(side)));
  expect(box.crop).toEqual([expect.closeTo(across, 4), expect.closeTo(down, 4)]);
});

describe('the cards', () => {
  test('one card stands on the screen plane with its reflection under it', () => {
    const one = carousel({ aspect: 'square', size: 0.5, tiltX: 0, reflect: 0.5 });
    const [reflection, card] = carouselCards(one, [SQUARE], 0, 1000, 1000);
    const at = (...corners: [number, number][]) => corners.map(([x, y]) => [x, y, 1].map((n) => expect.closeTo(n)));
    expect(card).toMatchObject({ depth: 0, shade: 1, far: false, back: false });
    expect(card!.corners).toEqual(at([-250, 250], [250, 250], [-250, -250], [250, -250]));
    expect(reflection).toMatchObject({ mirror: true, back: false });
    expect(reflection!.corners).toEqual(at([-250, 290], [250, 290], [-250, 790], [250, 790]));
  });

  test('are drawn from far to near, those behind only when wanted', () => {
    const six = Array.from({ length: 6 }, () => WIDE);
    const cards = carouselCards(carousel({ dim: 1 }), six, 0, 1920, 1080);
    expect(cards.map((card) => card.index)).toEqual([3, 2, 4, 1, 5, 0]);
    expect(cards.filter((card) => card.back && card.far).map((card) => card.index)).toEqual([3, 2, 4]);
    expect(cards[0]!.shade).toBeCloseTo(0.225);
    expect(cards[5]!.shade).toBe(1);
    const fronts = carouselCards(carousel({ backs: false }), six, 0, 1920, 1080);
    expect(fronts.map((card) => card.index)).toEqual([1, 5, 0]);
  });

  test('a tilt shows the carousel from above, a swing moves its front to the right', () => {
    const six = Array.from({ length: 6 }, () => SQUARE);
    const middle = (patch: Partial<Carousel>, axis: 0 | 1) => {
      const front = carouselCards(carousel({ tiltX: 0, ...patch }), six, 0, 1000, 1000).find(
        (card) => card.index === 0,
      );
      return front!.corners.reduce((sum, corner) => sum + corner[axis], 0) / 4;
    };
    expect(middle({ tiltX: 20 }, 1)).toBeGreaterThan(20);
    expect(middle({ tiltY: 20 }, 0)).toBeGreaterThan(20);
  });

  test('a card that flies past the eye is not turned inside out', () => {
    const near = carousel({ layout: 'tunnel', size: 2, perspective: 1, turn: 0.9 });
    const cards = carouselCards(near, [SQUARE, SQUARE, SQUARE, SQUARE], 0, 1000, 1000);
    const divisors = cards.flatMap((card) => card.corners.map((corner) => corner[2]));
    expect(Math.min(...divisors)).toBeGreaterThanOrEqual(0.12);
  });

  test('a glow grows the card evenly, and reflections have none', () => {
    const cards = carouselCards(carousel({ glow: 1, reflect: 1, aspect: 'square' }), [SQUARE], 0, 1000, 1000);
    expect(cards.map((card) => card.halo?.spread)).toEqual([undefined, expect.closeTo(0.35 * 420)]);
    expect(cards[1]!.halo!.width).toBeCloseTo(1.7 * 420);
  });

  test('no more than twelve are drawn', () => {
    const many = Array.from({ length: 15 }, () => SQUARE);
    expect(carouselCards(carousel({}), many, 0, 1000, 1000)).toHaveLength(12);
  });
});

test('the extent holds the cards at every moment, and has its limits', () => {
  const four = [WIDE, WIDE, WIDE, WIDE];
  const still = carousel({ speed: 0, reflect: 1, aspect: 'square' });
  const extent = carouselExtent(still, four, 1000, 1000);
  for (const turn of [0, 1 / 3, 0.5]) {
    for (const card of carouselCards(carousel({ turn, aspect: 'square' }), four, 0, 1000, 1000))
      for (const [x, y] of card.corners) {
        expect(2 * Math.abs(x)).toBeLessThanOrEqual(extent.width + 1e-6);
        expect(2 * Math.abs(y)).toBeLessThanOrEqual(extent.height + 1e-6);
      }
  }
  expect(carouselExtent(still, [], 1000, 1000)).toEqual({ width: 40, height: 40 });
  expect(carouselExtent(carousel({ size: 20 }), four, 1000, 500)).toEqual({ width: 3000, height: 1500 });
});
