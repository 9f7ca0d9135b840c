import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import type { Clip } from '#shared/project.ts';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { lineWords } from '#shared/text/lines.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const clip = (id: string) => get().project.clips[id]!;
const heard = (id: string) => lineWords(clip(id)).map(({ text, start }) => [text, Number(start.toFixed(2))]);

const text = (id: string, start: number, duration: number, content: string) => ({
  id,
  start,
  duration,
  kind: 'text' as const,
  text: { ...DEFAULT_TEXT, content },
});
const caption = (id: string, start: number, duration: number, content: string, times: number[]): Clip => {
  const words = content.split(' ').map((word, i) => ({ text: word, start: times[i]!, end: times[i]! + 0.4 }));
  return {
    ...text(id, start, duration, content),
    fadeOut: duration / 10,
    caption: defaultCaption('pop', words),
  } as Clip;
};

beforeEach(() => {
  const project = projectWith([
    caption('a', 0, 2, 'one two three', [0, 0.61, 1.5]),
    caption('b', 2, 1, 'four five', [0, 0.5]),
    text('plain', 3, 1, 'six\nseven'),
    text('more', 5, 1, ' eight '),
  ]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
});

test('a caption is cut where a word is spoken, and put together again as it was heard', () => {
  const before = heard('a');
  const second = store.splitLine('a', 1)!;
  expect([heard('a'), heard(second)]).toEqual([
    [['one', 0]],
    [
      ['two', 0.61],
      ['three', 1.5],
    ],
  ]);
  expect([clip(second).start, clip(second).name, clip('a').text!.content]).toEqual([0.6, 'two three', 'one']);
  expect([clip('a').fadeOut, clip(second).fadeOut, get().past.length]).toEqual([0, 0.2, 1]);
  expect(get().selection).toEqual([second]);

  expect(store.mergeWithNeighbour('a', 1)).toBe('a');
  expect(store.mergeWithNeighbour('a', 1)).toBe('a');
  expect(heard('a')).toEqual([...before, ['four', 2], ['five', 2.5]]);
  expect(clip('a')).toMatchObject({ duration: 3, fadeOut: 0.1, name: 'one two three four five' });
  expect(clip('a').caption!.maxWords).toBe(5);
  // After it comes a plain text.
  expect(store.mergeWithNeighbour('a', 1)).toBeNull();
});

test('plain texts keep their rows and marked words when they are cut, and are joined over gaps', () => {
  store.setMarks('plain', { words: [1] });
  const second = store.splitLine('plain', 1)!;
  expect(clip(second).text!.marks!.words).toEqual([0]);
  expect([clip('plain').text!.content, clip(second).text!.content]).toEqual(['six', 'seven']);
  store.undo();
  expect(store.mergeLines(['more', 'plain'])).toBe('plain');
  expect(clip('plain')).toMatchObject({ duration: 3, text: { content: 'six\nseven eight' } });
});

test('what can’t be cut or joined stays', () => {
  const { project } = get();
  expect(store.splitLine('a', 0) ?? store.splitLine('a', 3) ?? store.splitLine('more', 1)).toBeNull();
  expect(store.mergeLines(['a', 'plain']) ?? store.mergeLines(['a', 'b', 'gone'])).toBeNull();
  expect(get().project).toBe(project);
});
