import { expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { footageTime, meanSpeed, RAMP_PRESETS, speedAt, speedNow, subRamp, timelineTime } from './ramp.ts';

const slowMid = RAMP_PRESETS[0].points;
const clip = newClip({ kind: 'video', name: '', trackId: '', start: 10, duration: 8, offset: 3, speed: 2 });
const ramped = { ...clip, speed: meanSpeed(slowMid), ramp: slowMid };

test('speed runs smoothly between the points and holds outside them', () => {
  expect(speedAt([], 0.5)).toBe(1);
  expect(speedAt(slowMid, 0.25)).toBeCloseTo(1.15);
  expect(speedAt(slowMid, -1)).toBe(2);
  expect(speedAt(slowMid, 2)).toBe(2);
  expect(speedNow(ramped, 14)).toBeCloseTo(0.3);
});

test.each([
  ['slowMid', 1.15],
  ['hero', 0.504],
  ['bullet', 1.54],
  ['fastIn', 1.525],
  ['fastOut', 1.525],
  ['glide', 1.15],
  ['montage', 1.5],
])('the ready shape %s has a mean speed of %d', (id, mean) => {
  expect(meanSpeed(RAMP_PRESETS.find((row) => row.id === id)!.points)).toBeCloseTo(mean, 3);
});

test('a clip shows the same footage with a ramp, and each moment leads back to its time', () => {
  expect(footageTime(clip, 11)).toBe(5);
  expect(timelineTime(clip, 5)).toBe(11);
  for (const t of [10, 11.3, 14, 17.9, 18]) expect(timelineTime(ramped, footageTime(ramped, t))).toBeCloseTo(t, 6);
  expect(footageTime(ramped, 18)).toBeCloseTo(3 + 8 * ramped.speed);
  expect(footageTime(ramped, 99)).toBe(footageTime(ramped, 18));
  expect(footageTime(ramped, 0)).toBe(3);
});

test('the two parts of a cut ramp play the footage that the whole played', () => {
  const cut = 0.37;
  const played = cut * meanSpeed(subRamp(slowMid, 0, cut)) + (1 - cut) * meanSpeed(subRamp(slowMid, cut, 1));
  expect(played).toBeCloseTo(meanSpeed(slowMid), 2);
  expect(subRamp(slowMid, 0.1, 0.4)).toHaveLength(5);
});
