import { describe, expect, test } from 'vitest';
import { keyCoords, keyFromSamples, skinKey } from './keys.ts';

test('a colour is measured by hue, saturation and brightness', () => {
  expect(keyCoords(1, 0, 0)).toEqual({ h: 0, s: 1, l: 0.2126 });
  expect(keyCoords(0, 0.5, 0).h).toBeCloseTo(1 / 3);
  expect(keyCoords(0, 0, 1).h).toBeCloseTo(2 / 3);
  expect(keyCoords(1, 0, 0.5).h).toBeCloseTo(11 / 12);
  expect(keyCoords(0.4, 0.4, 0.4)).toMatchObject({ h: 0, s: 0 });
});

describe('a key from picked colours', () => {
  test('a click takes every brightness of the hue', () => {
    const key = keyFromSamples([[0.8, 0.2, 0.2]]);
    expect(key).toMatchObject({ on: true, satMax: 1, lumMin: 0, lumMax: 1, soft: 0.35 });
    expect(key.hueWidth).toBeCloseTo(0.035);
    expect(key.satMin).toBeCloseTo(0.75 * 0.45);
  });

  test('a drag keeps near the brightness it went over', () => {
    const key = keyFromSamples([
      [0.5, 0.1, 0.1],
      [0.6, 0.1, 0.1],
      [0.7, 0.1, 0.1],
    ]);
    expect(key.lumMin).toBeCloseTo(0);
    expect(key.lumMax).toBeCloseTo(0.2126 * 0.7 + 0.7874 * 0.1 + 0.2);
    expect(key.satMin).toBeCloseTo(0.8 - 0.12);
  });

  test('colours on both sides of red average to red', () => {
    const { hue, hueWidth } = keyFromSamples([
      [1, 0.12, 0],
      [1, 0, 0.12],
    ]);
    expect(Math.min(hue, 1 - hue)).toBeCloseTo(0);
    expect(hueWidth).toBeCloseTo(0.02 + 0.035);
  });

  test('greys select by brightness alone', () => {
    const key = keyFromSamples([
      [0.5, 0.5, 0.5],
      [0.6, 0.6, 0.6],
    ]);
    expect(key).toMatchObject({ hueWidth: 0.5, satMin: 0 });
    expect([key.satMax, key.lumMin, key.lumMax].map((value) => value.toFixed(2))).toEqual(['0.12', '0.40', '0.70']);
  });
});

test('the skin key is never too narrow and never takes greys', () => {
  const key = skinKey({ hue: 0.06, hueSpread: 0.001, satLow: 0.05, satHigh: 0.9, lumLow: 0.1, lumHigh: 0.9 });
  expect(key).toEqual({
    on: true,
    hue: 0.06,
    hueWidth: 0.03,
    satMin: 0.1,
    satMax: 1,
    lumMin: 0.04,
    lumMax: 1,
    soft: 0.6,
  });
});
