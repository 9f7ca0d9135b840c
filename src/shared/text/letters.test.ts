import { expect, test } from 'vitest';
import {
  endsSentence,
  isRtl,
  readsFromRight,
  splitLetters,
  splitWords,
  spokenLength,
  withoutLamAlefSigns,
} from './letters.ts';

test.each([
  ['Hello', false],
  ['Hello نور', true],
  ['שלום', true],
  ['ﻻ', true],
  ['١٢', true],
  ['\ufeffHello', false],
])('%j is right-to-left: %s', (text, rtl) => expect(isRtl(text)).toBe(rtl));

test.each([
  ['السعر 100 $', true],
  ['جربت iPhone 15 😍', true],
  ['100 $', false],
  ['١٠٠ %', true],
  ['جربت iPhone Pro', false],
  ['iPhone Pro جديد وصل', true],
])('“%s” reads from the right: %s', (text, fromRight) =>
  expect(readsFromRight(splitWords(text).map((word) => ({ text: word })))).toBe(fromRight),
);

test('vowel marks, tatweels and punctuation take no time to say', () => {
  expect(spokenLength('«مُحَمَّـــد»،')).toBe(4);
  expect(spokenLength('(well-known)!')).toBe(9);
  expect(spokenLength('...')).toBe(0);
  expect(spokenLength('ok👩🏽‍🚀')).toBe(3);
});

test('a sentence ends with its last character', () => {
  expect(['كيف؟', 'done.', 'wait…'].every(endsSentence)).toBe(true);
  expect(['نعم،', '3.5', ''].some(endsSentence)).toBe(false);
});

test('a lam with its alef is two letters, also where a keyboard writes them as one', () => {
  expect(withoutLamAlefSigns('أهﻼ، ﻷن اﻵن ﻻ')).toBe('أهلا، لأن الآن لا');
});

test('letters are counted as a reader counts them', () => {
  expect(splitLetters('أهلًا')).toEqual(['أ', 'ه', 'لًا']);
  expect(splitLetters('a👨‍👩‍👧🇪🇬é')).toEqual(['a', '👨‍👩‍👧', '🇪🇬', 'é']);
});
