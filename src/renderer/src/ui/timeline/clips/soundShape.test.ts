import { expect, it } from 'vitest';
import { projectWith } from '#window/state/testing.ts';
import { lineY, type SoundPart, soundPartAt } from './soundShape.ts';

const BLOCK = { width: 200, height: 50 };
const key = (t: number, v: number) => ({ t, v, ease: 'linear' as const });
const { clip } = projectWith([
  { id: 'clip', start: 5, duration: 10, fadeIn: 2, keys: { volume: [key(4, 2), key(6, 0)] } },
]).clips;

it.each<[string, number, number, SoundPart | null]>([
  ['the knob of a fade', 40, 7, { on: 'knob', side: 'in' }],
  ['the knob of no fade', 192, 7, { on: 'knob', side: 'out' }],
  ['a point', 83, lineY(2, 50) + 3, { on: 'point', index: 0 }],
  ['the line beside the points', 20, lineY(2, 50), { on: 'line' }],
  ['a steep stretch of the line', 103, 25, { on: 'line' }],
  ['nothing', 150, 20, null],
])('a press takes hold of %s by its place', (_, x, y, part) => {
  expect(soundPartAt(clip!, [x, y], BLOCK)).toEqual(part);
});
