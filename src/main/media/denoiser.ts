/**
 * Removes noise from recorded speech. This is a separate program, which cleanSound.ts runs where deep-filter isn't
 * installed. It takes the same arguments: "-D -o FOLDER FILE.wav" writes a file of that name into the folder. It prints
 * its progress, 0 to 1.
 */

import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { svf } from '#shared/sound/filters.ts';

/** The model's output is late by so many frames. */
const DELAY = 2;
const SAMPLE = 2;
/** The header of the file is shorter than this, in bytes. */
const LONGEST_HEADER = 4096;
/** How many of the model's frames are read and written at once. */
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

  // The package is made for browsers, and needs a `window`.
  Object.assign(globalThis, { window: {} });
  const { Rnnoise } = await import('@shiguredo/rnnoise-wasm');
  const model = await Rnnoise.load();
  const state = model.createDenoiseState();
  const frame = new Float32Array(model.frameSize);
  const samples = new Int16Array(model.frameSize * FRAMES);
  const run: Run = { heard: [], left: [], voice: [] };
  const [measureBefore, measureAfter] = [createMeter(), createMeter()];
  const end = (await input.stat()).size;
  for (let from = start, to = start - DELAY * frame.length * SAMPLE; to < end; ) {
    samples.fill(0);
    await input.read(samples, 0, samples.byteLength, from);
    for (let at = 0; at < samples.length; at += frame.length) {
      frame.set(samples.subarray(at, at + frame.length));
      run.heard.push(measureBefore(frame));
      run.voice.push(state.processFrame(frame));
      run.left.push(measureAfter(frame));
      for (let i = 0; i < frame.length; i++) samples[at + i] = Math.min(32767, Math.max(-32768, Math.round(frame[i]!)));
    }
    const early = Math.max(0, start - to);
    const length = Math.min(samples.byteLength, end - to) - early;
    await output.write(samples, early, length, to + early);
    from += samples.byteLength;
    to += samples.byteLength;
    console.log(Math.min(1, from / end).toFixed(3));
  }
  state.destroy();
  await bringBack(lostVoiceFrames(run), model.frameSize, input, output, start);
}

/** What the model did, frame by frame. The output for a frame comes `DELAY` frames later. */
type Run = {
  /** The sound's energy before and after. */
  heard: number[];
  left: number[];
  /** How sure the model was of a voice, 0 to 1. */
  voice: number[];
};

/** In hertz. Lower sound is hum and rumble, and doesn't count as voice. */
const LOWEST_VOICE = 150;

/** Measures the energy of one frame after the other. */
function createMeter(): (frame: Float32Array) => number {
  const filter = svf();
  return (frame) => {
    let sum = 0;
    for (const sample of frame) sum += filter(sample, LOWEST_VOICE, 0.7).high ** 2;
    return sum;
  };
}

/**
 * Values are averaged over so many frames on each side. A knock is shorter, and so counts less than a word beside it.
 */
const AROUND = 6;

function smooth(values: readonly number[]): number[] {
  return values.map((_, i) => {
    const near = values.slice(Math.max(0, i - AROUND), i + AROUND + 1);
    return near.reduce((sum, value) => sum + value, 0) / near.length;
  });
}

const energy = (decibels: number) => 10 ** (decibels / 10);

/** A frame with less energy is silent, and doesn't count. */
const SILENT = 100;
/** This share of the frames counts as pure noise, and the same share as the loudest words. */
const ENDS = 0.05;
/** Words are at most this much quieter than the loudest ones, and at least this much louder than the noise. */
const FAR = energy(12);
/** If a word loses more energy than this, the model took it for noise. */
const MOST_TAKEN = energy(6);
/** In a word that was taken for noise, the model is still this sure of a voice on average. */
const A_VOICE = 0.05;

/**
 * The frames of words that the model removed as noise. This happens to overdriven words, and to those over other
 * voices.
 */
export function lostVoiceFrames({ heard, left, voice }: Run): boolean[] {
  const levels = Float64Array.from(heard.filter((level) => level > SILENT)).sort();
  const levelAt = (share: number) => levels[Math.floor(levels.length * share)] ?? 0;
  const least = Math.max(levelAt(1 - ENDS) / FAR, levelAt(ENDS) * FAR);
  const before = smooth(heard);
  const after = smooth(left.slice(DELAY));
  const sure = smooth(voice.slice(DELAY));
  return after.map((rest, i) => before[i]! > least && sure[i]! > A_VOICE && before[i]! > rest * MOST_TAKEN);
}

/** Puts the original sound back in these frames, with a crossfade in the frames beside them. */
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
