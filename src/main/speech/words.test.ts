import { chmodSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { lavfiInput, makeMedia, mediaFolder } from '../media/testMedia.ts';
import { readWords } from './readWords.ts';

const { makeWords } = await import('./words.ts');
const { speechModelState } = await import('./model.ts');

type Piece = [text: string, hundredths?: number, p?: number];

/** A segment as whisper-cli writes it. */
function segment(text: string, [from, to]: [number, number], ...pieces: Piece[]) {
  return { text, offsets: { from, to }, tokens: pieces.map(([text, t_dtw = -1, p]) => ({ text, t_dtw, p })) };
}

test('words have their times, and the marks that follow them', () => {
  const transcription = [
    segment('', [0, 0], ['[_BEG_]', -1, 1]),
    segment(' .', [0, 100], [' .', 5, 0.9]),
    segment(' كويس', [100, 1240], [' كو', 26, 0.93], ['ي', 60, 0.4567], ['س', 86, 1]),
    segment(' –', [1240, 1710], [' –', 120, 1]),
    segment(' "نعم"', [1710, 3000], [' "', 174, 1], ['نعم', 204, 1], ['"', 220, 1], ['[_TT_150]', -1, 0.1]),
    segment(' well', [3000, 3500], [' well', -1, 0.8]),
    segment(' so', [4000, 3900]),
  ];
  expect(readWords({ result: { language: 'ar' }, transcription }, 'auto')).toEqual({
    language: 'ar',
    words: [
      { text: 'كويس–', t: 0.26, end: 0.86, p: 0.46 },
      { text: '"نعم"', t: 2.04, end: 2.04, p: 1 },
      { text: 'well', t: 3, end: 3.5, p: 0.8 },
      { text: 'so', t: 4, end: 4, p: 0 },
    ],
  });
  expect(readWords({}, 'en')).toEqual({ language: 'en', words: [] });
  expect(readWords({}, 'auto').language).toBe('');
});

const runs = join(mediaFolder, 'runs');
const engine = join(mediaFolder, 'resources', 'bin', 'whisper-cli');
const model = join(mediaFolder, 'data', 'models', 'ggml-large-v3-turbo-q5_0.bin');

/** Stands in for whisper-cli: it notes what it was asked, and hears one word, or fails. */
const STAND_IN = `#!/usr/bin/env node
const { appendFileSync, readFileSync, writeFileSync } = require('node:fs');
const words = process.argv.slice(2);
const option = (name) => words[words.indexOf(name) + 1];
const wav = readFileSync(option('-f'));
appendFileSync(${JSON.stringify(runs)}, [option('-l'), wav.readUInt32LE(24), wav.readUInt16LE(22)].join() + '\\n');
if (option('-l') === 'en') process.exit(3);
if (readFileSync(option('-m'), 'utf8') !== 'lmgg') {
  console.error('error: failed to initialize whisper context');
  process.exit(3);
}
process.stderr.write('progress =  50%\\n');
const transcription = ${JSON.stringify([segment(' نعم', [0, 500], [' نعم', 20, 1])])};
writeFileSync(option('-of') + '.json', JSON.stringify({ transcription }));
`;

function install(path: string, content: string): void {
  mkdirSync(join(path, '..'), { recursive: true });
  writeFileSync(path, content);
  chmodSync(path, 0o755);
}

test('a file is heard once for each language, when there is something to hear with', async () => {
  const path = makeMedia('talk.wav', ...lavfiInput('sine=d=1'));
  const media = { id: 'id', path, name: '', kind: 'audio', codec: '', size: 0, duration: 1, hasVideo: false } as const;
  const talk: Asset = { ...media, width: 0, height: 0, fps: 0, hasAudio: true };
  const hear = vi.fn();
  expect(await makeWords({ ...talk, hasAudio: false }, 'ar', hear)).toEqual({ ok: false, reason: 'noSound' });
  install(model, 'lmgg');
  expect(await makeWords(talk, 'ar', hear)).toEqual({ ok: false, reason: 'missing' });

  install(engine, STAND_IN);
  const heard = { ok: true, speech: { language: 'ar', words: [{ text: 'نعم', t: 0.2, end: 0.2, p: 1 }] } };
  expect(await Promise.all([makeWords(talk, 'ar', hear), makeWords(talk, 'ar', hear)])).toEqual([heard, heard]);
  expect(hear).toHaveBeenCalledExactlyOnceWith(0.5);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await makeWords(talk, 'en', hear)).toEqual({ ok: false, reason: 'failed' });
  rmSync(engine);
  expect(await makeWords(talk, 'ar', hear)).toEqual(heard);
  expect(readFileSync(runs, 'utf8')).toBe('ar,16000,1\nen,16000,1\n');
  expect(readdirSync(join(mediaFolder, 'data', 'cache'))).toEqual([expect.stringMatching(/-words-v1-ar\.json$/)]);
});

test('a model that the engine can’t read is put aside, so that another can come', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  install(engine, STAND_IN);
  install(model, 'lmgg, and then nothing');
  const talk = { path: makeMedia('other.wav', ...lavfiInput('sine=d=1')), hasAudio: true } as Asset;
  expect(await makeWords(talk, 'ar', vi.fn())).toEqual({ ok: false, reason: 'missing' });
  expect(await speechModelState()).toMatchObject({ engine: true, model: false, error: 'damaged' });
  expect(readdirSync(dirname(model))).toEqual([`${basename(model)}.damaged`]);
});
