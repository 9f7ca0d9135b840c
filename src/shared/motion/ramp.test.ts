import { expect, test } from 'vitest';
import { type Clip, newClip } from '../project.ts';
import {
  draggablePoints,
  footageTime,
  meanSpeed,
  piece,
  RAMP_PRESETS,
  speedAt,
  speedNow,
  timelineTime,
} from './ramp.ts';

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

test('a ramped clip shows its pictures when it did, however often it is cut, and can be pulled out again', () => {
  let rest: Clip = ramped;
  for (let cut = 1; cut <= 60; cut++) {
    const t = 10 + cut / 10;
    const shown = piece(rest, rest.start, t);
    rest = piece(rest, t, 18);
    expect(shown.ramp).toHaveLength(slowMid.length);
    for (const at of [t - 0.1, t - 0.04, t]) expect(footageTime(shown, at)).toBeCloseTo(footageTime(ramped, at), 9);
    expect(footageTime(rest, t + 0.02)).toBeCloseTo(footageTime(ramped, t + 0.02), 9);
    expect(rest.offset + rest.duration * rest.speed).toBeCloseTo(footageTime(ramped, 18), 9);
  }
  const whole = piece(rest, 10, 18);
  expect(whole.offset).toBeCloseTo(3, 9);
  expect(whole.speed).toBeCloseTo(ramped.speed, 9);
  for (const point of [0, 1, 2]) expect(whole.ramp![point]!.x).toBeCloseTo(slowMid[point]!.x, 9);
});

test('a cut clip has points to take hold of at its ends', () => {
  const cut = piece(ramped, 12, 16).ramp!;
  expect(draggablePoints(cut).map(({ x, v }) => [x, +v.toFixed(3)])).toEqual([
    [0, 1.15],
    [0.5, 0.3],
    [1, 1.15],
  ]);
  expect(draggablePoints(ramped.ramp)).toBe(ramped.ramp);
});
