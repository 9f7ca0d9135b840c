/*
 * Checks how the look of a shot is measured, matched to a reference and balanced on its own, using
 * small computed pictures. RGBA bytes go into `measureLook`, and its statistics feed `matchLook`
 * or `autoBalance`. `applyMatch` then puts the result on the sampled colours, which are measured
 * again to see how far the look has moved. Pixels are computed from their index, not drawn at
 * random, so each run sees the same input.
 */
import { expect, test } from 'vitest';
import { sampleCurve } from './curves.ts';
import {
  applyMatch,
  asRgba,
  autoBalance,
  type LookStats,
  level,
  levelCurve,
  lookGap,
  matchLook,
  measureLook,
  unpremultiply,
  withoutBars,
} from './match.ts';

type Pixel = [r: number, g: number, b: number, a?: number];

const look = (count: number, pixel: (i: number) => Pixel): LookStats =>
  measureLook(
    Uint8Array.from(Array.from({ length: count }, (_, i) => pixel(i)).flatMap(([r, g, b, a = 255]) => [r, g, b, a])),
  );
const flat = (grey: number) => look(100, () => [grey, grey, grey]);
/** A wall with a little noise. */
const wall = (grey: number) => look(1000, (i) => [grey - 6 + (i % 13), grey - 6 + (i % 13), grey - 6 + (i % 13)]);
const ramp = look(241, (i) => [i + 5, i + 5, i + 5]);
/** A scene with colours, as a camera with these errors films it. */
const scene = (film: (value: number, channel: number) => number) =>
  look(3000, (i) => {
    // 37 shares no factor with 200, so the lights run through all of 20 to 219 in scrambled order.
    // The clamp below keeps an overexposed channel at 255, where a byte array would wrap it round
    // to dark.
    const light = 20 + ((i * 37) % 200);
    const tint = [((i * 7) % 50) - 20, ((i * 11) % 30) - 15, ((i * 13) % 50) - 25];
    return tint.map((shift, channel) => Math.round(Math.min(255, Math.max(0, film(light + shift, channel))))) as Pixel;
  });

const STRAIGHT = [
  [0, 0],
  [1, 1],
];

test('what is see-through and black bars are not measured, but a dark picture is', () => {
  // Ten black pixels in a hundred are dropped, but seventy are kept, since there the darkness is
  // the picture itself.
  expect(look(100, (i) => (i < 10 ? [0, 0, 0] : [200, 100, 0])).n).toBe(90);
  expect(look(100, (i) => (i < 70 ? [0, 0, 0] : [200, 100, 0])).n).toBe(100);
  const nothing = look(20, () => [90, 90, 90, 0]);
  expect(nothing).toMatchObject({ n: 0, chroma: 0 });
  expect(nothing.r[127]).toBe(0.5);
  for (const result of [matchLook(nothing, ramp), matchLook(ramp, nothing), autoBalance(nothing)])
    expect(result).toEqual({ master: STRAIGHT, r: STRAIGHT, g: STRAIGHT, b: STRAIGHT, saturation: 0 });
});

test('bars around a picture go, however wide they are, and see-through pixels get their colours back', () => {
  const pixel = (i: number) => {
    const [x, y] = [i % 10, Math.floor(i / 10)];
    if (y < 7 || y > 15) return [2, 0, 3, 255];
    if (x === 0) return [0, 0, 0, 0];
    return x === 5 ? [0, 0, 0, 255] : [100, 50, 0, 128];
  };
  const frame = Uint8Array.from(Array.from({ length: 200 }, (_, i) => pixel(i)).flat());
  // The picture is rows 7 to 15, and eight of its ten columns count: 9 × 8 = 72. Undoing an alpha
  // of 128 turns 100 into 100 × 255 / 128 ≈ 199, and 50 into about 100.
  const { n, sample } = measureLook(withoutBars(unpremultiply(frame), 10));
  // Within the picture, black is left out as it is anywhere.
  expect([n, ...sample.slice(0, 3)]).toEqual([72, 199, 100, 0]);
  // A frame that is dark throughout has no picture to cut down to, so the same array must come
  // back, not an empty one.
  const night = new Uint8Array(400);
  expect(withoutBars(night, 10)).toBe(night);
});

test('a match brings a shot that is too warm, too dark or too flat to the look of the reference', () => {
  const reference = scene((value) => value);
  const faults = {
    warm: scene((value, channel) => value * [1.15, 1, 0.75][channel]!),
    dark: scene((value) => value * 0.45),
    flat: scene((value) => 90 + value * 0.35),
  };
  for (const [fault, shot] of Object.entries(faults)) {
    const matched = measureLook(asRgba(applyMatch(shot.sample, matchLook(shot, reference))));
    expect(lookGap(matched, reference), fault).toBeLessThan(lookGap(shot, reference) / 5);
  }
  expect(lookGap(reference, reference)).toBe(0);
});

test('an even shot gets the middle light of the reference, not its darkest', () => {
  for (const shot of [flat(128), wall(128), wall(207)]) {
    const { master } = matchLook(shot, ramp, 'light');
    const matched = measureLook(asRgba(applyMatch(shot.sample, matchLook(shot, ramp, 'light'))));
    expect(lookGap(matched, ramp)).toBeLessThanOrEqual(lookGap(shot, ramp) + 0.01);
    const middle = shot.sample[Math.floor(shot.sample.length / 6) * 3]!;
    // `ramp` holds the greys from 5 to 245, whose middle is 125, or 0.49 of 255.
    expect(sampleCurve(master, 256)[middle]).toBeCloseTo(0.49, 1);
  }
});

test('a level curve never falls, nor climbs so steeply that noise shows', () => {
  const bright = look(1000, (i) => (i < 100 ? [10, 10, 10] : [240, 240, 240]));
  // These pairs ask for extremes: a dark scene made nearly white, two distant levels spread over a
  // ramp, and a ramp squeezed into black.
  for (const [from, to] of [
    [scene((value) => value * 0.2), bright],
    [bright, ramp],
    [ramp, flat(0)],
  ] as const) {
    const points = levelCurve(from.y, to.y);
    for (const [i, [x, y]] of points.entries()) {
      const [lastX, lastY] = points[i - 1] ?? [-1, y];
      expect(y).toBeGreaterThanOrEqual(lastY);
      expect(y - lastY).toBeLessThanOrEqual(3.5 * (x - lastX) + 0.002);
    }
  }
});

test('light and colours can be matched apart', () => {
  const warm = scene((value, channel) => value * [1.1, 0.8, 0.5][channel]!);
  expect(matchLook(ramp, warm, 'light')).toMatchObject({ r: STRAIGHT, g: STRAIGHT, b: STRAIGHT, saturation: 0 });

  const { master, r, g, b } = matchLook(
    scene((value) => value * 0.5),
    warm,
    'colour',
  );
  expect(master).toEqual(STRAIGHT);
  // The mean of the three curves stays on the diagonal, so colours shift while the light stays
  // about the same. Pairing points by index needs the curves to share their x positions.
  for (const [i, [x, y]] of r.entries()) expect((y + g[i]![1] + b[i]![1]) / 3).toBeCloseTo(x, 1);
  expect(matchLook(warm, ramp).saturation).toBe(0);
});

test('auto balance takes out most of a cast and uses the whole range, and leaves an even picture alone', () => {
  const cast = scene((value, channel) => 40 + value * [0.6, 0.5, 0.35][channel]!);
  const balanced = measureLook(asRgba(applyMatch(cast.sample, autoBalance(cast))));
  // This cast multiplies, so it is widest near the bright end: a value of 200 gives red 160 and
  // blue 110, while 20 gives only 52 and 47.
  const warmth = ({ r, b }: LookStats) => level(r, 0.9) - level(b, 0.9);
  expect(warmth(balanced)).toBeLessThan(warmth(cast) / 2);
  expect(level(balanced.b, 0.005)).toBeLessThan(0.03);
  expect(level(balanced.r, 0.995)).toBeGreaterThan(0.95);
  expect(autoBalance(flat(90)).master).toEqual(STRAIGHT);
});
