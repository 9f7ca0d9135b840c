import { expect, test } from 'vitest';
import { hasRecipe } from '#window/engine/icons/recipes.ts';
import { ICON_NAMES, iconSearchNames } from '#window/engine/icons/shapes.ts';
import { ARABIC_WORDS } from './arabicWords.ts';
import { ICON_GROUPS, listedIcons, namesFor } from './search.ts';

const withPart = (...parts: string[]) => ICON_NAMES.filter((name) => parts.some((part) => name.includes(part)));

test('icons are found by a part of their name, or by an Arabic word for them', () => {
  const cases = {
    ' HeArt ': withPart('heart'),
    قلب: withPart('heart'),
    'عايز قلب أحمر': withPart('heart'),
    لايك: withPart('thumbs-up', 'heart'),
    واي: withPart('wifi'),
    الهديّه: withPart('gift'),
    إيميل: namesFor('ايميل'),
    بيتزا: ['pizza'],
    'من بيت': namesFor('بيت'),
    'arrow up': [],
    '  ': ICON_NAMES,
  };
  for (const [query, names] of Object.entries(cases)) expect(namesFor(query), query).toEqual(names);
});

test('every group has icons, those with their own motion first; a search looks in all groups', () => {
  expect(ICON_GROUPS).toHaveLength(13);
  for (const group of ICON_GROUPS) {
    const names = listedIcons(group, '');
    const firstPlain = names.findIndex((name) => !hasRecipe(name));
    expect(names.length, group).toBeGreaterThan(20);
    expect(names.slice(firstPlain).some(hasRecipe) && firstPlain >= 0, group).toBe(false);
  }
  expect(listedIcons('moving', '')).toHaveLength(52);
  expect(listedIcons('food', 'wifi')[0]).toBe('wifi');
});

test('an Arabic word finds no icon whose name only looks like it', () => {
  expect(namesFor('قفل')).toContain('lock');
  expect(namesFor('قفل')).not.toContain('clock');
  expect(namesFor('عربيه')).toEqual(expect.arrayContaining(['car', 'shopping-cart']));
  expect(namesFor('عربيه')).not.toContain('carrot');
});

test('an icon is found by the name that it had before', () => {
  expect(namesFor('home')).toContain('house');
  expect(namesFor('موسيقى')).toContain('eighth-notes');
  expect(listedIcons('people', '')).toContain('face-slightly-smiling');
});

test('everyday things are found by what people call them, and every word finds something', () => {
  const things = {
    phone: 'هاتف تليفون',
    globe: 'موقع العالم',
    'circle-question-mark': 'سؤال',
    'message-circle': 'تعليق كومنت',
    'bell-ring': 'اشتراك',
    stethoscope: 'دكتور طبيب',
    landmark: 'بنك متحف',
    'waves-horizontal': 'بحر',
    mosque: 'رمضان',
  };
  for (const [name, words] of Object.entries(things))
    for (const word of words.split(' ')) expect(namesFor(word), word).toContain(name);
  const all = ARABIC_WORDS.flatMap(([, words]) => words.split(' '));
  expect(all.filter((word) => namesFor(word).length === 0)).toEqual([]);
  const parts = ARABIC_WORDS.flatMap(([names]) => names.split(' '));
  const isInNames = (part: string) =>
    ICON_NAMES.some((name) => iconSearchNames(name).some((called) => called.includes(part)));
  expect(parts.filter((part) => !isInNames(part))).toEqual([]);
});
