/** Finds the spoken words of media files with their times. whisper-cli recognises them, on this computer. */

import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { HeardWord, SpeechLang, SpeechWords, WordsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { isRecord, list, number, parseJson, record, text } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { createJobQueue } from '../jobQueue.ts';
import { cachedRecord } from '../media/cachedRecord.ts';
import { fileClockFilters, hasSucceeded, runFfmpeg, SOUND_TICK } from '../media/ffmpeg.ts';
import { type RunResult, run } from '../media/programs.ts';
import { inputArgs } from '../media/source.ts';
import { withTempFile } from '../wholeFile.ts';
import { setModelAside, speechEngine, speechModel } from './model.ts';
import { readWords } from './readWords.ts';

const WORD = record<HeardWord>({ text, t: number, end: number, p: number }, {});
const SPEECH = record<SpeechWords>({ language: text, words: list(WORD) }, {});

/** The sample rate that the model needs. */
const RATE = 16_000;
/** With this preset, the times of words are right to about a tenth of a second. */
const TIMING = 'large.v3.turbo';

/** The engine's message for a model that it can't read. Its exit code doesn't say it clearly. */
const NO_MODEL = /failed to initialize whisper context/;

/** The model reads this as the text so far. With filler sounds in it, it also writes down those that it hears. */
const PROMPTS: Record<SpeechLang, string[]> = {
  ar: ['--prompt', 'اممم، ااه، يعني، بص يا جماعة،'],
  en: ['--prompt', 'Umm, uh, so, like, you know,'],
  auto: [],
};

/** One at a time: the engine uses every core, and more than half a gigabyte. */
const inEngineQueue = createJobQueue(1);

type OnProgress = (progress: number) => void;

export async function makeWords(asset: Asset, lang: SpeechLang, onProgress: OnProgress): Promise<WordsResult> {
  if (!asset.hasAudio) return { ok: false, reason: 'noSound' };
  const speech = await cachedRecord(asset, `-words-v1-${lang}.json`, SPEECH, async () => {
    const [engine, model] = [speechEngine(), await speechModel()];
    return engine && model ? recogniseWords(asset, lang, engine, model, onProgress) : null;
  });
  if (speech) return { ok: true, speech };
  const isReady = speechEngine() && (await speechModel());
  return { ok: false, reason: isReady ? 'failed' : 'missing' };
}

function recogniseWords(
  asset: Asset,
  lang: SpeechLang,
  engine: string,
  model: string,
  onProgress: OnProgress,
): Promise<SpeechWords | null> {
  return withTempFile(dataPath('cache', 'speech'), async (scratch) => {
    await mkdir(scratch);
    const sound = join(scratch, 'in.wav');
    const { heard = 0, clock, path } = asset;
    const filters = `${fileClockFilters(RATE, clock?.read)},${SOUND_TICK}`;
    const wav = ['-map', `0:a:${heard}`, '-af', filters, '-ac', '1', '-c:a', 'pcm_s16le', sound];
    const decoded = await runFfmpeg([...inputArgs(path), ...wav]);
    if (!hasSucceeded(decoded)) return logFailure('decode', decoded);

    const out = join(scratch, 'out');
    const timing = ['-ml', '1', '-sow', '-nfa', '-dtw', TIMING];
    const files = ['-m', model, '-f', sound, '-l', lang, '-ojf', '-of', out];
    const args = [...files, ...timing, '-np', '-pp', ...PROMPTS[lang]];
    const result = await inEngineQueue(() =>
      run(engine, args, { background: true, onStderr: readProgress(onProgress) }),
    );
    if (NO_MODEL.test(result.stderr)) await setModelAside(model);
    if (result.code !== 0) return logFailure('listen', result);
    const output = parseJson(await readFile(`${out}.json`, 'utf8'));
    return isRecord(output) ? readWords(output, lang) : null;
  });
}

function logFailure(step: string, { stderr }: RunResult): null {
  console.error(`[speech] ${step}: ${stderr}`);
  return null;
}

function readProgress(onProgress: OnProgress): (text: string) => void {
  return (written) => {
    const last = Array.from(written.matchAll(/progress\s*=\s*(\d+)%/g)).at(-1);
    if (last) onProgress(Math.min(1, Number(last[1]) / 100));
  };
}
