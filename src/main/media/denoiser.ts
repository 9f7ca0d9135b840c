/**
 * Takes the noise out of recorded speech: a program of its own, which stands in for deep-filter where that isn't
 * installed and is called as it is: "-D -o FOLDER FILE.wav" writes a file of that name into the folder.
 */

import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';

/** Samples by which the model is late. */
const DELAY = 960;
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
  const output = await open(join(values.o, basename(path)), 'w');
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
  const end = (await input.stat()).size;
  for (let from = start, to = start - DELAY * SAMPLE; to < end; ) {
    samples.fill(0);
    await input.read(samples, 0, samples.byteLength, from);
    for (let at = 0; at < samples.length; at += frame.length) {
      frame.set(samples.subarray(at, at + frame.length));
      state.processFrame(frame);
      for (let i = 0; i < frame.length; i++) samples[at + i] = Math.min(32767, Math.max(-32768, Math.round(frame[i]!)));
    }
    const early = Math.max(0, start - to);
    const length = Math.min(samples.byteLength, end - to) - early;
    await output.write(samples, early, length, to + early);
    from += samples.byteLength;
    to += samples.byteLength;
  }
  state.destroy();
}
