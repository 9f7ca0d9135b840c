import { expect, test } from 'vitest';
import { bell, buf, finish, mixIn, mono, panSweep, room, synthesize } from './synth.ts';
import { glitchBurst } from './voices.ts';

test('a sound is mixed in only where there is room for it', () => {
  const target = buf(4 / 48_000);
  mixIn(target, new Float32Array([1, 2, 3]), 2 / 48_000, 2);
  mixIn(target, new Float32Array([1, 2, 3]), -2 / 48_000);
  expect([...target]).toEqual([3, 0, 2, 4]);
});

test('a bell leaves out what would be too high to hear', () => {
  const high = [2.76, 5.4].map((ratio): [number, number, number] => [ratio, 0.5, 0.1]);
  expect(bell(0.1, 5274, [[1, 1, 0.2], ...high])).toEqual(bell(0.1, 5274, [[1, 1, 0.2]]));
});

test('a room rings on after the sound, and differently in each ear', () => {
  const [left, right] = room(new Float32Array([1]), 0.4, 1, 0.1);
  expect(left).toHaveLength(4801);
  // The first echo has passed the shortest comb; the all-passes hand it on at once, turned over twice.
  expect([left, right].map((ear) => ear.findIndex((sample) => sample !== 0))).toEqual([1116, 1139]);
  expect(left[1116]).toBeCloseTo(0.25);
});

test('a sound that stays in the middle is as loud on both sides as before', () => {
  const samples = synthesize(0.1, (x) => x - 0.5);
  for (const side of panSweep(samples, 0, 0)) {
    expect(side.every((sample, i) => Math.abs(sample - samples[i]!) < 1e-6)).toBe(true);
  }
  const [left, right] = panSweep(samples, -1, 1);
  expect([left[0]! / samples[0]!, right[0]]).toEqual([expect.closeTo(Math.SQRT2), -0]);
});

test('finishing cuts the silent end, sets the level and fades out', () => {
  const samples = new Float32Array(9600).fill(0.25, 0, 4800);
  const [left, right] = finish(mono(samples), -6);
  expect(left).toHaveLength(4800);
  expect(right).toEqual(left);
  expect(left[0]).toBeCloseTo(0.5012);
  expect(left[4799]).toBeCloseTo(0.5012 / 480, 6);
  expect(samples[4799]).toBe(0.25);
  expect(finish(mono(buf(1)))[0]).toHaveLength(2400);
});

test('digital noise jumps from side to side', () => {
  const [left, right] = glitchBurst(0.25, 91, 0.018);
  const loud = (samples: Float32Array, block: number) =>
    samples.slice(864 * block, 864 * (block + 1)).reduce((sum, sample) => sum + Math.abs(sample), 0);
  const heard = Array.from({ length: 12 }, (_, block) => block).filter((block) => loud(left, block) > 0);
  expect(heard.length).toBeGreaterThan(5);
  for (const block of heard) {
    expect(loud(right, block) / loud(left, block)).toBeCloseTo([0.4, 1, 2.5][block % 3]!);
  }
});
