import { expect, it } from 'vitest';
import type { MySound } from '#shared/sound/sfx.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { findSounds, type SoundFilter } from './findSounds.ts';

const mySounds: MySound[] = [
  { path: '/a/door slam.wav', name: 'door slam', kind: 'hit' },
  { path: '/a/gravel.wav', name: 'gravel', kind: 'steps' },
];

function count(query: string, filter: SoundFilter = 'all', lang: 'ar' | 'en' = 'en') {
  const favs = new Set(['pop-soft', 'my:/a/gravel.wav']);
  const { own, made, pack } = findSounds({ filter, query, favs, mySounds, t: texts(lang) });
  return [own.length, made.length, pack.length];
}

it.each<[...Parameters<typeof count>, found: number[]]>([
  ['  ', 'all', 'en', [2, 47, 281]],
  ['foley WALK', 'all', 'en', [0, 0, 25]],
  ['heavy glass', 'all', 'en', [0, 0, 5]],
  ['steps', 'all', 'ar', [1, 0, 25]],
  ['footsteps', 'all', 'ar', [0, 0, 0]],
  ['بوب ناعم', 'all', 'en', [0, 1, 0]],
  // The user's own are found by what stands there word for word.
  ['slam door', 'all', 'en', [0, 0, 0]],
  ['door slam', 'all', 'en', [1, 0, 0]],
  ['', 'steps', 'en', [1, 0, 25]],
  ['', 'whoosh', 'en', [0, 5, 0]],
  ['', 'mine', 'en', [2, 0, 0]],
  ['', 'favs', 'en', [1, 1, 0]],
])('“%s” among %s in %s', (query, filter, lang, found) => {
  expect(count(query, filter, lang)).toEqual(found);
});
