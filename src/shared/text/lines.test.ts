import { expect, test } from 'vitest';
import { type Clip, newClip } from '../project.ts';
import { defaultCaption } from './captionTemplates.ts';
import { cutText, lineName, lineWords, splitIndexAt } from './lines.ts';
import { DEFAULT_TEXT } from './style.ts';

const line = (given: Partial<Clip>) =>
  newClip({ kind: 'text', name: '', trackId: 't', start: 10, duration: 2, text: DEFAULT_TEXT, ...given });

test('a line is cut before the word nearest to a time, never before its first', () => {
  const words = ['one', 'two', 'six'].map((text, i) => ({ text, start: 5 + i, end: 6 + i }));
  // The cut that begins the clip at caption time 6 has left its first word behind.
  const caption = line({ offset: 6, caption: defaultCaption('pop', words) });
  expect(lineWords(caption).map(({ text, start }) => [text, start])).toEqual([
    ['two', 10],
    ['six', 11],
  ]);
  const plain = line({ text: { ...DEFAULT_TEXT, content: 'one two\nsix ten' } });
  expect([10, 10.7, 10.8, 99].map((t) => splitIndexAt(plain, t))).toEqual([1, 1, 2, 3]);
  expect(splitIndexAt(line({ text: { ...DEFAULT_TEXT, content: 'one' } }), 10)).toBe(0);
  expect(lineWords(line({ icon: {} as never }))).toEqual([]);
});

test('a text is cut between words, and named by its first letters', () => {
  const text = ' one two\nthree\nfour ';
  expect([0, 1, 2, 4].map((k) => cutText(text, k))).toEqual([
    ['one two\nthree\nfour', ''],
    ['one', 'two\nthree\nfour'],
    ['one two', 'three\nfour'],
    ['one two\nthree\nfour', ''],
  ]);
  expect(lineName(text)).toBe('one two');
  expect(lineName('👨‍👩‍👧'.repeat(9))).toBe('👨‍👩‍👧'.repeat(3));
});
