import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { HeardWord, WordsResult } from '#shared/media.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { heardWords } from './heardWords.ts';
import { makeCaptions } from './makeCaptions.ts';

// Fonts are measured, which only a browser can.
vi.mock('#window/engine/fonts.ts', () => ({
  defaultCaptionFont: () => 'Cairo',
  heroFontFor: () => '',
  installed: () => false,
}));

const { get, set } = store;
const speech: Record<string, HeardWord[] | 'missing' | 'failed' | 'noSound'> = {};
const say = (...texts: string[]) => texts.map((text, i): HeardWord => ({ text, t: i + 1, end: i + 1.3, p: 1 }));

let asked: string[] = [];
host.makeWords = async ({ id }, lang): Promise<WordsResult> => {
  asked.push(`${id} ${lang}`);
  const heard = speech[id] ?? 'failed';
  return typeof heard === 'string'
    ? { ok: false, reason: heard }
    : { ok: true, speech: { language: lang, words: heard } };
};

const FILES = [
  asset({ id: 'film' }),
  asset({ id: 'music', kind: 'audio' }),
  asset({ id: 'mute', hasAudio: false }),
  asset({ id: 'gone', missing: true }),
];

beforeEach(() => {
  asked = [];
  const project = projectWith([
    { id: 'a', assetId: 'film', start: 0, duration: 2, offset: 0.5 },
    { id: 'b', assetId: 'film', start: 2, duration: 2, offset: 4 },
    { id: 'm', assetId: 'music', kind: 'audio', start: 0, duration: 9 },
    { id: 'video', assetId: 'film', start: 20, duration: 5, detached: true },
    { id: 'off', assetId: 'film', start: 30, duration: 50, disabled: true },
    { id: 'quiet', assetId: 'film', start: 90, duration: 50, muted: true },
    { id: 's', assetId: 'mute', start: 200, duration: 1 },
    { id: 'g', assetId: 'gone', start: 210, duration: 1 },
  ]);
  for (const file of FILES) project.assets[file.id] = file;
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
});

test('a film is listened to where it is heard, first of all in its videos', () => {
  const sources = store.captionSources(get().project);
  expect(sources.map(({ asset, clips, seconds }) => [asset.id, clips.map(({ id }) => id).join(), seconds])).toEqual([
    ['music', 'm', 9],
    ['film', 'a,b', 4],
  ]);
  const chosen = (...picked: string[]) => store.defaultSources(get().project, picked, sources);
  expect([chosen(), chosen('m'), chosen('s')]).toEqual([['film'], ['music'], ['film']]);
  const next = (...silent: string[]) => store.nextSource(get().project, sources, silent)?.asset.id;
  expect([next('music'), next('film'), next('film', 'music')]).toEqual(['film', 'music', undefined]);
  store.updateClip('m', { linkedTo: 'video' });
  expect(store.defaultSources(get().project, ['video'], store.captionSources(get().project))).toEqual(['music']);
});

test('words are heard once for each language, and come where the film plays them by then', async () => {
  speech.film = say('one', 'two', 'three', 'four', 'five');
  const turns: unknown[] = [];
  const hearing = heardWords(['film', 'music'], 'ar', (...turn) => turns.push(turn));
  store.updateClip('b', { start: 5 });
  const { words, problem } = await hearing;
  expect(words.map(({ text, start }) => [text, Number(start.toFixed(2))])).toEqual([
    ['one', 0.38],
    ['two', 1.38],
    ['four', 5],
    ['five', 5.88],
  ]);
  expect([problem, turns]).toEqual([
    'failed',
    [
      ['music', 0, 2],
      ['film', 1, 2],
    ],
  ]);

  store.fixWord('film', 'ar', 1, '  TWO  \n too ');
  speech.music = 'noSound';
  const again = await heardWords(['film', 'music'], 'ar');
  expect([again.words[1]!.text, again.problem]).toEqual(['TWO too', null]);
  expect((await heardWords(['film'], 'en')).words[1]!.text).toBe('two');
  expect(asked).toEqual(['music ar', 'film ar', 'music ar', 'film en']);
  store.fixWord('film', 'ar', 1, ' ');
  expect(get().project.speechFixes).toEqual({});
});

test('captions take the place of those made before, and end with the film', async () => {
  const words = [
    { text: 'um', start: 0.5, end: 0.9 },
    { text: 'first.', start: 1, end: 1.4 },
    { text: 'last', start: 209, end: 210.9 },
  ];
  const made = (ids: string[]) => ids.map((id) => get().project.clips[id]!);
  const earlier = makeCaptions(words, store.DEFAULT_AUTO_CAPTION);
  const lines = made(makeCaptions(words, { ...store.DEFAULT_AUTO_CAPTION, skipFillers: false }));
  expect(lines.map(({ name, start, duration }) => [name, start, Number((start + duration).toFixed(3))])).toEqual([
    ['um first', 0.5, 1.767],
    ['last', 209, 211],
  ]);
  expect([earlier.some((id) => id in get().project.clips), store.speechLines(get().project)]).toEqual([false, 2]);
  expect(get().past).toHaveLength(2);
  makeCaptions(words, { ...store.DEFAULT_AUTO_CAPTION, as: 'text', replace: false });
  expect(store.speechLines(get().project)).toBe(4);
  expect(makeCaptions([], store.DEFAULT_AUTO_CAPTION)).toEqual([]);
});
