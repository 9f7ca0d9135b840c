import { expect, test } from 'vitest';
import { type Clip, newClip } from '../project.ts';
import { defaultCaption } from './captionTemplates.ts';
import { followsCaption, lineName, lineWords, splitIndexAt } from './lines.ts';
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

test('a line is named by its first letters', () => {
  expect(lineName(' one two\nthree ')).toBe('one two');
  expect(lineName('👨‍👩‍👧'.repeat(9))).toBe('👨‍👩‍👧'.repeat(3));
});

test('a caption follows another only where that can be read to its end', () => {
  const word = { text: 'one', start: 0, end: 0.5 };
  const caption = (start: number, duration: number) =>
    line({ start, duration, caption: defaultCaption('pop', [word]) });
  // The second one goes half a second after its word, and the text after the third is none.
  const clips = [caption(0, 0.8), caption(0.84, 3), caption(3.84, 1), line({ start: 4.84 }), caption(6.84, 1)];
  const project = { clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])) };
  expect(clips.map((clip) => followsCaption(project, clip))).toEqual([false, true, false, true, false]);
});
