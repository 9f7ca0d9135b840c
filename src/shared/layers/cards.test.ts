import { expect, test } from 'vitest';
import { piece } from '../motion/ramp.ts';
import { type Asset, type Clip, newClip } from '../project.ts';
import { cardAssets, cardTimeOf } from './cards.ts';
import { DEFAULT_CAROUSEL } from './carousel.ts';
import { EMPTY_CELL, newSplit } from './split.ts';

const overlay = newClip({ kind: 'text', name: '', trackId: 'v', start: 10, duration: 5, offset: 2, speed: 3 });

test('an item that has left the project counts as empty', () => {
  const assets = { a: { id: 'a' } as Asset };
  const split = { ...newSplit('h3'), cells: ['a', 'gone', null, 'a'].map((asset) => ({ ...EMPTY_CELL, asset })) };
  expect(cardAssets({ ...overlay, split }, assets)).toEqual([assets.a, null, null]);
  const carousel = { ...DEFAULT_CAROUSEL, items: ['gone', 'a'] };
  expect(cardAssets({ ...overlay, carousel }, assets)).toEqual([null, assets.a]);
});

test('a cell counts from the start of the clip, a card on the clock of the carousel', () => {
  const split = newSplit();
  split.cells[1]!.from = 1;
  expect(cardTimeOf({ ...overlay, split }, 1, 11, 10)).toBeCloseTo(2);
  expect(cardTimeOf({ ...overlay, carousel: DEFAULT_CAROUSEL }, 1, 11, 10)).toBeCloseTo(3);
});

test('a cut split screen goes on where it was', () => {
  const split = newSplit();
  split.cells[0]!.from = 1;
  const whole = { ...overlay, speed: 1, split };
  const second = (clip: Clip) => cardTimeOf(clip, 0, 13, 60);
  expect(second(piece(whole, 12, 15))).toBe(second(whole));
});
