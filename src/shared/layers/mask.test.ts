import { expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { activeMasks, canMask, keyedMask, type MaskKind, newMask, pathMask } from './mask.ts';

test.each<[MaskKind, number, number, number]>([
  ['ellipse', 16 / 9, 0.28125, 0.5],
  ['heart', 9 / 16, 0.5, 0.28125],
  ['rect', 16 / 9, 0.3375, 0.6],
  ['mirror', 16 / 9, 1, 0.3],
  ['linear', 16 / 9, 1, 1],
])('a new %s on a picture of %f', (kind, aspect, w, h) => {
  const mask = newMask('m', kind, aspect);
  expect([mask.w, mask.h]).toEqual([expect.closeTo(w), expect.closeTo(h)]);
});

test('a drawn outline becomes a mask around its own box', () => {
  const outline: [number, number][] = [
    [0.2, 0.2],
    [0.201, 0.201],
    [0.6, 0.2],
    [0.6, 0.4],
  ];
  const mask = pathMask('m', outline)!;
  expect([mask.x, mask.y, mask.w, mask.h]).toEqual([-0.1, -0.2, 0.4, 0.2].map((n) => expect.closeTo(n)));
  expect(mask.points).toEqual([
    [-0.5, -0.5],
    [0.5, -0.5],
    [0.5, 0.5],
  ]);
  expect(
    pathMask(
      'm',
      Array.from({ length: 500 }, (_, i) => [0.5 + i * 5e-6, 0.5]),
    ),
  ).toBeNull();
});

test('a mask takes its keyed values on the clock of its clip', () => {
  const clip = newClip({ kind: 'video', name: '', trackId: 'v', start: 10, duration: 4, offset: 1, speed: 2 });
  const linear = (t: number, v: number) => ({ t, v, ease: 'linear' as const });
  const mask = { ...newMask('m', 'rect', 1), y: 0.2, keys: { x: [linear(1, 0), linear(5, 1)], y: [] } };
  expect(keyedMask(clip, mask, 11)).toMatchObject({ x: 0.5, y: 0.2 });
  expect(mask.x).toBe(0);
});

test('disabled masks and open outlines take no part', () => {
  const on = newMask('on', 'star', 1);
  const line = { ...newMask('line', 'path', 1), points: [[0, 0] as [number, number], [1, 1] as [number, number]] };
  expect(activeMasks([{ ...on, enabled: false }, on, line])).toEqual([on]);
  expect(activeMasks(undefined)).toEqual([]);
});

test('sounds and layers made of several pieces take no masks', () => {
  const clip = newClip({ kind: 'adjust', name: '', trackId: 'v', start: 0, duration: 1 });
  expect(canMask(clip)).toBe(true);
  expect(canMask({ ...clip, kind: 'audio' })).toBe(false);
});
