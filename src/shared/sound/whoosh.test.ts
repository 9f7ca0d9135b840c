import { describe, expect, test } from 'vitest';
import { noise } from '../random.ts';
import { svf } from './filters.ts';
import { wavBytes } from './wav.ts';
import { makeWhoosh, type WhooshKind } from './whoosh.ts';

const KINDS: WhooshKind[] = ['whoosh', 'swell', 'impact', 'glitch'];

/** Mean power of one fifth of a sound. */
function power(samples: Float32Array, fifth: number): number {
  const part = samples.slice((fifth * samples.length) / 5, ((fifth + 1) * samples.length) / 5);
  return part.reduce((sum, sample) => sum + sample * sample, 0) / part.length;
}

function same(a: Float32Array, b: Float32Array): boolean {
  return a.length === b.length && a.every((sample, i) => sample === b[i]);
}

describe.each(KINDS)('%s', (kind) => {
  test('is loudest at its middle, at a steady level', () => {
    const [left, right] = makeWhoosh(kind, 0.4);
    expect(left).toHaveLength(19_200);
    expect(same(left, right)).toBe(true);
    const peak = left.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0);
    expect(1000 * peak).toBeCloseTo(707);
    const powers = [0, 1, 2, 3, 4].map((fifth) => power(left, fifth));
    expect(Math.max(...powers)).toBe(powers[2]);
    expect(same(makeWhoosh(kind, 0.4)[0], left)).toBe(true);
  });

  test('sweeps from side to side', () => {
    const [left, right] = makeWhoosh(kind, 0.4, 1);
    expect(power(left, 1)).toBeGreaterThan(1.5 * power(right, 1));
    expect(power(right, 3)).toBeGreaterThan(1.5 * power(left, 3));
    const back = makeWhoosh(kind, 0.4, -1);
    expect(same(back[0], right) && same(back[1], left)).toBe(true);
  });
});

test('noise is the same on every machine', () => {
  const first = (seed: number) => {
    const draw = noise(seed);
    return [draw(), draw(), draw()];
  };
  expect(first(1)).toEqual([-0.9998740996234119, -0.9685051436536014, 0.23280820483341813]);
  expect(first(0)).toEqual(first(1));
  expect(first(2 ** 32 + 5.9)).toEqual(first(5));
});

test('the filter stays stable at high centres', () => {
  const draw = noise(7);
  const filter = svf();
  let peak = 0;
  for (let i = 0; i < 48_000; i++) peak = Math.max(peak, Math.abs(filter(draw(), 20_000, 1.3).band));
  expect(peak).toBeLessThan(10);
});

test('a WAV file', () => {
  const bytes = wavBytes([new Float32Array([0.5, 1.5, Number.NaN]), new Float32Array([-1, -0.99999, 0])]);
  const view = new DataView(bytes.buffer);
  const header = String.fromCharCode(...bytes.subarray(0, 44));
  expect([header.slice(0, 4), header.slice(8, 16), header.slice(36, 40)]).toEqual(['RIFF', 'WAVEfmt ', 'data']);
  expect([4, 24, 28, 40].map((at) => view.getUint32(at, true))).toEqual([48, 48_000, 192_000, 12]);
  expect([44, 46, 48, 50, 52, 54].map((at) => view.getInt16(at, true))).toEqual([16383, -32767, 32767, -32766, 0, 0]);
  expect(wavBytes([new Float32Array(), new Float32Array()])).toHaveLength(44);
});
