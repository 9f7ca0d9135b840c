import '../testing.ts';
import { expect, test } from 'vitest';
import { fontUsed, get, set, toggleFontFav } from '../store.ts';

test('a font comes first among those picked last, of which there are eight', () => {
  set({ fontRecent: [] });
  for (const family of 'abcdefgha') fontUsed(family);
  fontUsed('i');
  expect(get().fontRecent).toEqual([...'iahgfedc']);
});

test('a favourite comes first, and goes when it is pressed again', () => {
  set({ fontFavs: ['a'] });
  toggleFontFav('b');
  expect(get().fontFavs).toEqual(['b', 'a']);
  toggleFontFav('b');
  expect(get().fontFavs).toEqual(['a']);
});
