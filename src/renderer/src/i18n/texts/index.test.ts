/*
 * Checks the merged table of texts against the files that it comes from, the kinds and presets
 * that look up names in it, and the noun forms that `counted` knows. A gap here would otherwise
 * show only as an empty label or a wrong plural.
 */
import { expect, test } from 'vitest';
import { CAROUSEL_PRESETS } from '#shared/layers/carouselPresets.ts';
import { GLASS_PRESETS } from '#shared/layers/glassPresets.ts';
import { UI_KINDS } from '#shared/pieces/kinds.ts';
import { counted } from './counted.ts';
import { dict, fill } from './index.ts';

const files = import.meta.glob<Record<string, object>>(['./*.ts', '!./{index,types,index.test}.ts'], { eager: true });

test('every text has its key to itself, in whichever file it stands', () => {
  const keys = Object.values(files).flatMap((file) => Object.values(file).flatMap(Object.keys));
  expect(keys.filter((key, at) => keys.indexOf(key) !== at)).toEqual([]);
  // Merging keeps one entry for a repeated key, and a file left out of `dict` would make this list
  // longer.
  expect(keys).toHaveLength(Object.keys(dict).length);
});

test('every look has its name, and every list of a piece', () => {
  const keys = [
    ...UI_KINDS.flatMap(({ kind, styles = [] }) => styles.map((style) => `${kind}_${style}`)),
    ...UI_KINDS.filter(({ fields }) => fields.includes('items')).map(({ kind }) => `uiItems_${kind}`),
    ...GLASS_PRESETS.map(({ id }) => `glass_${id}`),
    ...CAROUSEL_PRESETS.flatMap(({ id }) => [`car_${id}`, `carLine_${id}`]),
  ];
  expect(keys.filter((key) => !(key in dict))).toEqual([]);
});

test('a noun has the form that its number asks for', () => {
  // 103 takes the same form as 3, since Arabic goes by the last two digits; 11 keeps the noun as
  // written.
  const inArabic = [1, 2, 3, 10, 11, 103].map((n) => counted(n, dict.cleanPieces.ar));
  expect(inArabic).toEqual(['حتة واحدة', 'حتتين', '3 حتت', '10 حتت', '11 حتة', '103 حتت']);
  expect([1, 2].map((n) => counted(n, dict.autoCapWordsCount.en))).toEqual(['1 word', '2 words']);
  expect(fill(dict.duckDone.ar, 1)).toMatch(/^الموسيقى بتوطى مرة واحدة\. /);
  expect(fill(dict.srtAdded.en, 1)).toBe('1 line added on a new track');
});

test('every noun that follows a number has its forms', () => {
  const nouns = Object.values(dict).flatMap(({ ar }) => /\{n\} ([\p{L}\p{M}]+)/u.exec(ar)?.[1] ?? []);
  // `counted` returns the noun unchanged when its table lacks it, so an unchanged result means a
  // missing form.
  expect(nouns.filter((noun) => counted(3, noun) === `3 ${noun}`)).toEqual([]);
  const plurals = Object.values(dict).flatMap(({ en }) => /\{n\} (\w+s)\b/.exec(en)?.[1] ?? []);
  expect(plurals.filter((noun) => counted(1, noun) === `1 ${noun}`)).toEqual([]);
});
