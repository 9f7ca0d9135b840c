import { expect, test } from 'vitest';
import { DEFAULT_FILLERS, fillerType, plain, withoutNotes } from './words.ts';

test('spellings that are heard as one are compared as one', () => {
  expect(['أهـلاً،', 'اهلا', 'مَدْرَسَة', 'مدرسه!', 'Ummm…', 'على', '«٢٠»', '1000'].map(plain)).toEqual([
    ...['اهلا', 'اهلا', 'مدرسه', 'مدرسه', 'um', 'علي', '٢٠', '1000'],
  ]);
});

test.each([
  ['sound', 'اااه ااه امم، إممم ممم هممم ummm, um Uh… er Hmm'],
  ['word', 'يعني، يعنى'],
  // Yes, mother, nations, words with stress on them, and letters that stand for something.
  [null, 'آه أه اه. آهٍ أم أمّ أمم هم جدااا لأااا Hellllo sooo yesss uh-huh mm-hmm H&M ER AAA كلام 100 … م'],
])('as fillers, these are: %s', (type, texts) => {
  const others = texts.split(' ').filter((text) => fillerType(text, DEFAULT_FILLERS) !== type);
  expect(others).toEqual([]);
});

test('a held hesitation needs no list, and a list says what else fills time', () => {
  expect(fillerType('ممممم', [])).toBe('sound');
  expect(fillerType('بصّ', ['طيب', 'بص'])).toBe('sound');
  expect(fillerType('Like', ['like'])).toBe('word');
  expect(['Kulthum', 'I', 'so'].map((next) => fillerType('Umm', ['um'], next))).toEqual([null, 'sound', 'sound']);
  expect(fillerType('آه', ['ااه', 'آه'])).toBe('sound');
});

test('an answer that is heard as two words is no hesitation', () => {
  expect(fillerType('hmm.', DEFAULT_FILLERS, 'I', 'Mm')).toBe(null);
  expect(fillerType('Uh', DEFAULT_FILLERS, 'huh.')).toBe(null);
  expect(fillerType('Uh,', DEFAULT_FILLERS, 'oh')).toBe('sound');
});

test.each([
  ['[Music] Hello (audience laughs). and (you', 'Hello and (you'],
  ['[موسيقى] أهلا بيكم (ضحك)، في الحلقة *تصفيق*', 'أهلا بيكم في الحلقة'],
  ['f(x) is (b) or (one two three four five six seven)', 'f(x) is or (one two three four five six seven)'],
])('what stands whole in brackets is no word: %s', (heard, said) => {
  expect(withoutNotes(heard.split(' ')).filter(Boolean).join(' ')).toBe(said);
});
