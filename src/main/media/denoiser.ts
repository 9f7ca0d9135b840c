/**
 * Takes the noise out of recorded speech: a program of its own, which stands in for deep-filter where that isn't
 * installed and is called as it is: "-D -o FOLDER FILE.wav" writes a file of that name into the folder.
 */

import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { noiseFloor } from '#shared/sound/cleanGraph.ts';
import { svf } from '#shared/sound/filters.ts';

/** Frames by which the model is late. */
const DELAY = 2;
const SAMPLE = 2;
/** What comes before the samples is shorter, in bytes. */
const LONGEST_HEADER = 4096;
/** The model's frames that are read and written in one go. */
const FRAMES = 200;

/** Reads 16-bit samples at 48 kHz in one channel. */
export async function main(): Promise<void> {
  const options = { o: { type: 'string', short: 'o', default: '.' }, D: { type: 'boolean', short: 'D' } } as const;
  const { values, positionals } = parseArgs({ options, allowPositionals: true });
  const [path = ''] = positionals;
  await mkdir(values.o, { recursive: true });
  const input = await open(path);
  const output = await open(join(values.o, basename(path)), 'w+');
  await denoise(input, output);
  await output.close();
  await input.close();
}

async function denoise(input: FileHandle, output: FileHandle): Promise<void> {
  const head = Buffer.alloc(LONGEST_HEADER);
  await input.read(head, 0, head.length, 0);
  const start = head.indexOf('data') + 8;
  await output.write(head, 0, start);

  // The package is made for pages, and looks for one.
  Object.assign(globalThis, { window: {} });
  const { Rnnoise } = await import('@shiguredo/rnnoise-wasm');
  const model = await Rnnoise.load();
  const state = model.createDenoiseState();
  const frame = new Float32Array(model.frameSize);
  const samples = new Int16Array(model.frameSize * FRAMES);
  const run: Run = { heard: [], left: [], voice: [] };
  const [hear, hearLeft] = [meter(), meter()];
  const end = (await input.stat()).size;
  for (let from = start, to = start - DELAY * frame.length * SAMPLE; to < end; ) {
    samples.fill(0);
    await input.read(samples, 0, samples.byteLength, from);
    for (let at = 0; at < samples.length; at += frame.length) {
      frame.set(samples.subarray(at, at + frame.length));
      run.heard.push(hear(frame));
      run.voice.push(state.processFrame(frame));
      run.left.push(hearLeft(frame));
      for (let i = 0; i < frame.length; i++) samples[at + i] = Math.min(32767, Math.max(-32768, Math.round(frame[i]!)));
    }
    const early = Math.max(0, start - to);
    const length = Math.min(samples.byteLength, end - to) - early;
    await output.write(samples, early, length, to + early);
    from += samples.byteLength;
    to += samples.byteLength;
  }
  state.destroy();
  await bringBack(takenVoice(run), model.frameSize, input, output, start);
}

/** What the model did, frame by frame. What it made of a frame comes `DELAY` frames later. */
type Run = {
  /** How loud the sound was before and after, in dB. */
  heard: number[];
  left: number[];
  /** How sure the model was of a voice, 0 to 1. */
  voice: number[];
};

/** In hertz. What is lower is hum, and would hide how quiet a pause is. */
const LOWEST_VOICE = 150;

/** Gives the loudness of one frame after the other in dB, -100 to 0. */
function meter(): (frame: Float32Array) => number {
  const filter = svf();
  return (frame) => {
    let sum = 0;
    for (const sample of frame) sum += filter(sample / 32768, LOWEST_VOICE, 0.7).high ** 2;
    return Math.max(-100, 10 * Math.log10(sum / frame.length));
  };
}

/** In dB: words are at least so much louder than the noise around them, and none may lose more than that. */
const OVER_NOISE = 12;
const MOST_TAKEN = 6;
/** How sure of a voice the model is, on the whole, in a word that it takes. In an overdriven one it is now and then. */
const A_VOICE = 0.1;
/** Frames on either side. Knocks between words have voices only further off; what rings has moments like a voice. */
const NEAR_AND_FAR = [8, 20];

/** The frames that the model took for noise, although it heard a voice there. */
function takenVoice({ heard, left, voice }: Run): boolean[] {
  const loud = noiseFloor(Int8Array.from(heard)) + OVER_NOISE;
  const sums = [0];
  for (const [i, sure] of voice.entries()) sums.push(sums[i]! + sure);
  const isVoice = (i: number, around: number) => {
    const from = Math.max(0, i - around);
    const to = Math.min(voice.length, i + around + 1);
    return sums[to]! - sums[from]! > A_VOICE * (to - from);
  };
  return left.slice(DELAY).map((level, i) => {
    const isTaken = heard[i]! > loud && heard[i]! - level > MOST_TAKEN;
    return isTaken && NEAR_AND_FAR.every((around) => isVoice(i + DELAY, around));
  });
}

/** Puts the untouched sound in place of what was made of these frames. It comes and goes within those beside them. */
async function bringBack(
  frames: boolean[],
  size: number,
  input: FileHandle,
  output: FileHandle,
  start: number,
): Promise<void> {
  const untouched = new Int16Array(size);
  const made = new Int16Array(size);
  for (const [i, isBack] of frames.entries()) {
    const from = Number(isBack || !!frames[i - 1]);
    const to = Number(isBack || !!frames[i + 1]);
    if (!from && !to) continue;
    const at = start + i * made.byteLength;
    await input.read(untouched, 0, untouched.byteLength, at);
    const { bytesRead } = await output.read(made, 0, made.byteLength, at);
    for (let k = 0; k < size; k++) made[k]! += (untouched[k]! - made[k]!) * (from + ((to - from) * k) / size);
    await output.write(made, 0, bytesRead, at);
  }
}
