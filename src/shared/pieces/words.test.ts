import { expect, test } from 'vitest';
import type { PieceKind } from '../layers/piece.ts';
import { uiFields, uiItems, uiSpec } from './kinds.ts';
import { defaultUiPiece, styleChanges, styledUiPiece } from './words.ts';

test('a look brings its own words and colours, and the first look is not stored', () => {
  expect(styledUiPiece('counter', 'card', 'en')).toEqual(defaultUiPiece('counter', 'en'));
  expect(styledUiPiece('counter', 'big', 'en')).toMatchObject({ style: 'big', title: 'views', theme: 'dark' });
  expect(styledUiPiece('counter', 'money', 'ar')).toMatchObject({ prefix: '', suffix: ' ج' });
  expect(styledUiPiece('bg', 'stripes', 'ar')).toMatchObject({ accent: '#7b5cff', theme: 'light', loop: 6 });
  expect(styledUiPiece('lower', 'news', 'en')).toMatchObject({ accent: '#e53935', accent2: '#3f8cff' });
});

test('another look brings its theme unless one was chosen, and a number that it can show', () => {
  const card = defaultUiPiece('counter', 'en');
  expect(styleChanges(card, 'big')).toEqual({ style: 'big', theme: 'dark', number: 10_000 });
  expect(styleChanges({ ...card, theme: 'glass' }, 'big').theme).toBe('glass');
  expect(styleChanges(styledUiPiece('counter', 'big', 'en'), 'card')).toMatchObject({
    style: undefined,
    theme: 'light',
  });
  expect(styleChanges(card, 'ring').number).toBe(100);
  expect(styleChanges(card, 'countdown').number).toBe(5999);
  expect(styleChanges({ ...card, number: 4.7 }, 'roll').number).toBe(5);
  expect(styleChanges(defaultUiPiece('lower', 'en'), 'minimal').theme).toBe('dark');
});

test('pieces can be changed without changing what new ones start with', () => {
  defaultUiPiece('article', 'en').hl!.push(5);
  expect(defaultUiPiece('article', 'en').hl).toEqual([1, 3]);
});

test('the lines of a piece are those that say something', () => {
  expect(uiItems({ items: '  one \n\n two\r\n' })).toEqual(['one', 'two']);
  expect(uiItems({})).toEqual([]);
});

test.each([
  ['wave', undefined, 'source number'],
  ['wave', 'circle', 'source number title'],
  ['lower', 'news', 'title text extra'],
  ['counter', undefined, 'title number affix digits'],
  ['counter', 'ring', 'title number digits'],
  ['counter', 'stat', 'title number affix extra digits'],
  ['post', undefined, 'title extra text number'],
] as const)('a %s in the look %s offers: %s', (kind, style, fields) => {
  expect(uiFields({ kind, style }).join(' ')).toBe(fields);
});

test('a kind that only a later version knows has the size of a notification', () => {
  expect(uiSpec('constructor' as PieceKind).kind).toBe('notify');
});
