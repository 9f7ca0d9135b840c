import { expect, test } from 'vitest';
import { autoThreshold, placeWords, soundRuns } from './placeWords.ts';
import { sound } from './testing.ts';

/** A second of silence after each two of talk, both as loud as given. */
function talkIn(noise: number, voice: number) {
  return { data: Array.from({ length: 900 }, (_, i) => (i % 300 < 200 ? voice : noise)), perSecond: 100 };
}

test.each([
  ['in a quiet room', talkIn(-70, -20), -52],
  ['at 24 dB over the noise', talkIn(-48, -24), -42],
  ['in a noisy room', talkIn(-44, -24), -38],
  ['close to the noise', talkIn(-40, -28), -34],
  ['in the noise', talkIn(-30, -21), -40],
  ['after hardly any sound', { data: [-70, -20], perSecond: 100 }, -40],
])('silence ends %s', (_, levels, threshold) => {
  expect(autoThreshold(levels, 0, 9)).toBe(threshold);
});

test('a short dip doesn’t end a stretch of sound, and a tick is none', () => {
  const runs = (...lengths: number[]) => soundRuns(sound(...lengths), 0, 9, -40).map(({ start, end }) => [start, end]);
  expect(runs(1, 0.09, 1, 0.1, 1)).toEqual([
    [0, 2.09],
    [2.19, 3.19],
  ]);
  expect(runs(0.04, 0.5, 0.05)).toEqual([[0.54, 0.59]]);
  expect(soundRuns(sound(1, 1, 2), 0.5, 3, -40)).toEqual([
    { start: 0.5, end: 1 },
    { start: 2, end: 3 },
  ]);
});

test('words fill the sound that they are in, and part where it is quietest', () => {
  const levels = sound(1, 0.5, 1, 1);
  levels.data = Array.from(levels.data);
  Object.assign(levels.data, { 45: -35 });
  const runs = soundRuns(levels, 0, 9, -40);
  const times = [0.2, 0.55, 1.3, 1.25, 2.89, 2.95];
  const placed = placeWords(
    times.map((t) => ({ t })),
    runs,
    levels,
    0,
    9,
  );
  expect(placed.map(({ run, start, end }) => [run, start, end])).toEqual([
    [0, 0, 0.45],
    [0, 0.45, 1],
    [1, 1.5, 1.52],
    [1, 1.52, 2.3],
    [1, 2.3, 2.5],
    [-1, 0, 0],
  ]);
  expect(placeWords([{ t: 1.14 }], [{ start: 1.5, end: 2 }], levels, 0, 9)[0]!.run).toBe(-1);
});
