import { expect, test } from 'vitest';
import { hearRuns, placeWords, soundRuns } from './placeWords.ts';
import { soundLevels } from './testing.ts';

test('a short dip doesn’t end a stretch of sound, and a tick is none', () => {
  const runs = (...lengths: number[]) =>
    soundRuns(soundLevels(...lengths), 0, 9, -40).map(({ start, end }) => [start, end]);
  expect(runs(1, 0.09, 1, 0.1, 1)).toEqual([
    [0, 2.09],
    [2.19, 3.19],
  ]);
  expect(runs(0.04, 0.5, 0.05)).toEqual([[0.54, 0.59]]);
  expect(soundRuns(soundLevels(1, 1, 2), 0.5, 3, -40)).toEqual([
    { start: 0.5, end: 1 },
    { start: 2, end: 3 },
  ]);
});

test('words fill the sound that they are in, and part where it is quietest', () => {
  const levels = soundLevels(1, 0.5, 1, 1);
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
  expect(placeWords([{ t: 0.95 }], [{ start: 1.5, end: 2 }], levels, 0, 9)[0]!.run).toBe(-1);
});

test('the halves of a word that a soft syllable parts are one stretch of sound, and a breath is another', () => {
  const heard = (words: number[], ...lengths: number[]) => hear('', words, ...lengths);
  const hear = (text: string, words: number[], ...lengths: number[]) => {
    const said = words.map((t) => ({ text, t, end: t, p: 1 }));
    return hearRuns(said, soundLevels(...lengths), 0, 9, -40).runs.map(({ start, end }) => [start, end]);
  };
  // "Clear-ly", then a breath, then the next word.
  expect(heard([0.1, 2.1], 0.3, 0.15, 0.2, 0.4, 0.3, 0.65, 1)).toEqual([
    [0, 0.65],
    [1.05, 1.35],
    [2, 3],
  ]);
  // "F-irst": it is heard where it is loud.
  expect(heard([1.2], 0, 1, 0.1, 0.12, 0.4)).toEqual([[1, 1.62]]);
  // A laugh after a word is no part of it, nor is a word that follows soon.
  expect(heard([0.1], 0.3, 0.2, 1.3)).toHaveLength(2);
  expect(heard([0.1, 0.6], 0.3, 0.2, 0.4)).toHaveLength(2);
  // "Zero-one-zero-zero."
  expect(hear('0100.', [0.1], 0.3, 0.2, 0.3, 0.2, 0.3, 0.2, 0.3)).toEqual([[0, 1.8]]);
});

test('a word keeps its soft beginning and end when noise covers them', () => {
  const words = [
    { text: 'clearly', t: 1, end: 2.4, p: 1 },
    { text: 'spoken', t: 2.3, end: 3.2, p: 1 },
  ];
  const { runs, placed } = hearRuns(words, soundLevels(0, 1.3, 0.5, 0.7, 0.5, 1), 0, 9, -40);
  expect(runs.map(({ start, end }) => [start, end])).toEqual([
    [1, 2.4],
    [2.4, 3.2],
  ]);
  expect(placed.map(({ run }) => run)).toEqual([0, 1]);
});
