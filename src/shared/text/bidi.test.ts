import { expect, test } from 'vitest';
import { visualRuns } from './bidi.ts';

const shown = (line: string, rtl = true) =>
  visualRuns(line, rtl)
    .filter((run) => run.word !== null)
    .map((run) => `${run.word}:${run.text}`);

test.each([
  [
    'an English name keeps its order in an Arabic line',
    'جربت iPhone Pro النهارده',
    ['3:النهارده', '1:iPhone', '2:Pro', '0:جربت'],
  ],
  ['a full stop ends the line, not the name before it', 'جربت Pro.', ['1:.', '1:Pro', '0:جربت']],
  ['brackets stay round what they hold', 'هاتف (Pro Max) جديد', ['3:جديد', '2:)', '1:Pro', '2:Max', '1:(', '0:هاتف']],
  ['a number with its sign', 'خصم 50% فقط', ['2:فقط', '1:%', '1:50', '0:خصم']],
  ['a phone number', 'كلمنا +20 101-234 5678 دلوقتي', ['4:دلوقتي', '1:+20', '2:101-234', '3:5678', '0:كلمنا']],
  ['one in Arabic digits', 'كلمنا ٠١٠١ ٢٣٤', ['1:٠١٠١', '2:٢٣٤', '0:كلمنا']],
  ['a name with an Arabic article', 'الiPhone Pro', ['0:iPhone', '1:Pro', '0:ال']],
  ['emoji belong to no language', 'جميل 😍 👍🏽 ok', ['3:ok', '2:👍🏽', '1:😍', '0:جميل']],
  ['flags are read like Latin letters', 'مصر 🇪🇬 🇸🇦 جميلة', ['3:جميلة', '1:🇪🇬', '2:🇸🇦', '0:مصر']],
])('%s', (_, line, runs) => expect(shown(line)).toEqual(runs));

test('a left-to-right line turns only its Arabic words round', () => {
  expect(shown('My نص جميل  title', false)).toEqual(['0:My', '2:جميل', '1:نص', '3:title']);
});

test('letters of more than one unit stay whole', () => {
  expect(shown('مرحبا 👨‍👩‍👧 يا مُحَمَّد')).toEqual(['3:مُحَمَّد', '2:يا', '1:👨‍👩‍👧', '0:مرحبا']);
});
