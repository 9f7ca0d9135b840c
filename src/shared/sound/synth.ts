/** What made-up sounds are built from: bursts of noise, gliding and struck tones, a small room. */

import { noise } from '../random.ts';
import { svf } from './filters.ts';
import { RATE, type Stereo } from './wav.ts';

const TURN = 2 * Math.PI;

/** Silence of a length in seconds. */
export function buf(seconds: number): Float32Array {
  return new Float32Array(Math.max(1, Math.round(seconds * RATE)));
}

/** Makes a sound sample by sample. `sample` gets the share of the length that has passed, and the index. */
export function synthesize(seconds: number, sample: (x: number, i: number) => number): Float32Array {
  const made = buf(seconds);
  for (let i = 0; i < made.length; i++) made[i] = sample(i / made.length, i);
  return made;
}

/** Adds a sound to another from `at` seconds on; what passes its end is cut off. */
export function mixIn(target: Float32Array, source: Float32Array, at: number, gain = 1): void {
  const start = Math.round(at * RATE);
  const end = Math.min(source.length, target.length - start);
  for (let i = Math.max(0, -start); i < end; i++) target[start + i]! += source[i]! * gain;
}

/** How loud a struck sound is after `t` seconds: a quick rise, then a slow fall. */
function strikeEnvelope(t: number, attack: number, decay: number): number {
  return Math.min(1, t / attack) * Math.exp(-t / decay);
}

/** Filtered noise that is struck once. */
export function burst(
  seconds: number,
  seed: number,
  centre: number,
  q: number,
  decay: number,
  mode: 'low' | 'band' | 'high' = 'band',
  attack = 0.0005,
): Float32Array {
  const draw = noise(seed);
  const filter = svf();
  return synthesize(seconds, (_, i) => filter(draw(), centre, q)[mode] * strikeEnvelope(i / RATE, attack, decay));
}

/** A sine whose pitch glides from one frequency to another. */
export function tone(
  seconds: number,
  from: number,
  to: number,
  glide: number,
  decay: number,
  attack = 0.002,
): Float32Array {
  let phase = 0;
  return synthesize(seconds, (_, i) => {
    const t = i / RATE;
    phase += (TURN * (to + (from - to) * Math.exp(-t / Math.max(0.0001, glide)))) / RATE;
    return Math.sin(phase) * strikeEnvelope(t, attack, decay);
  });
}

/** One of the tones of a struck bell. `ratio` is its frequency, as a multiple of the lowest one. */
export type Overtone = [ratio: number, amplitude: number, decay: number];

const HIGHEST_PARTIAL = 11_000;

/** Struck metal, glass or wood. */
export function bell(seconds: number, frequency: number, partials: readonly Overtone[], seed = 1): Float32Array {
  const made = buf(seconds);
  const draw = noise(seed);
  for (const [ratio, amplitude, decay] of partials) {
    if (frequency * ratio > HIGHEST_PARTIAL) continue;
    const phase = draw() * Math.PI;
    const step = (TURN * frequency * ratio) / RATE;
    for (let i = 0; i < made.length; i++) {
      made[i]! += Math.sin(phase + step * i) * amplitude * strikeEnvelope(i / RATE, 0.0015, decay);
    }
  }
  return made;
}

function changeInPlace(samples: Float32Array, next: (sample: number) => number): Float32Array {
  for (let i = 0; i < samples.length; i++) samples[i] = next(samples[i]!);
  return samples;
}

/** Clips a sound softly, in place. */
export function drive(samples: Float32Array, amount: number): Float32Array {
  const full = Math.tanh(amount);
  return changeInPlace(samples, (sample) => Math.tanh(sample * amount) / full);
}

// biome-ignore lint/suspicious/noApproximativeNumericConstant: a setting, not the root of a half
const FLAT = 0.707;

/** In place. */
export function highpass(samples: Float32Array, frequency: number): Float32Array {
  const filter = svf();
  return changeInPlace(samples, (sample) => filter(sample, frequency, FLAT).high);
}

/** In place. */
export function lowpass(samples: Float32Array, frequency: number): Float32Array {
  const filter = svf();
  return changeInPlace(samples, (sample) => filter(sample, frequency, FLAT).low);
}

export function mono(samples: Float32Array): Stereo {
  return [samples, samples.slice()];
}

const COMBS = [1116, 1188, 1277, 1356];
const ALL_PASSES = [556, 441];
/** Samples by which the right ear's echoes are longer. */
const EAR_SPREAD = 23;

function addComb(echoes: Float32Array, dry: Float32Array, delay: number, feedback: number): void {
  const line = new Float32Array(delay);
  let damped = 0;
  for (let i = 0, at = 0; i < echoes.length; i++, at = (at + 1) % delay) {
    const echo = line[at]!;
    damped = 0.6 * echo + 0.4 * damped;
    line[at] = (dry[i] ?? 0) + damped * feedback;
    echoes[i]! += 0.25 * echo;
  }
}

function spreadEchoes(echoes: Float32Array, delay: number): void {
  const line = new Float32Array(delay);
  for (let i = 0, at = 0; i < echoes.length; i++, at = (at + 1) % delay) {
    const late = line[at]!;
    const now = late - echoes[i]!;
    line[at] = echoes[i]! + 0.5 * late;
    echoes[i] = now;
  }
}

/** Puts a sound in a small room. `size` and `mix`, the share of the echoes, are 0 to 1; they ring for `tail` seconds. */
export function room(dry: Float32Array, size: number, mix: number, tail = 1): Stereo {
  const ear = (spread: number) => {
    const heard = new Float32Array(dry.length + Math.round(tail * RATE));
    for (const base of COMBS) addComb(heard, dry, Math.round((base + spread) * (0.6 + size)), 0.72 + 0.22 * size);
    for (const base of ALL_PASSES) spreadEchoes(heard, base + spread);
    for (let i = 0; i < heard.length; i++) heard[i] = (dry[i] ?? 0) * (1 - mix) + heard[i]! * mix;
    return heard;
  };
  return [ear(0), ear(EAR_SPREAD)];
}

/** Moves a sound from one side to another over its length, equally loud all the way; -1 is left, 1 right. */
export function panSweep(samples: Float32Array, from: number, to: number): Stereo {
  const side = (gain: (angle: number) => number) =>
    samples.map((sample, i) => {
      const angle = ((from + ((to - from) * i) / samples.length + 1) * Math.PI) / 4;
      return sample * gain(angle) * Math.SQRT2;
    });
  return [side(Math.cos), side(Math.sin)];
}

const SHORTEST = 0.05 * RATE;
const FADE = 0.01 * RATE;
const SILENT = 0.0001;

/** Cuts off the silent end, brings the loudest sample to a level in decibels, and fades out. */
export function finish([left, right]: Stereo, peakDb = -1): Stereo {
  const level = (i: number) => Math.max(Math.abs(left[i]!), Math.abs(right[i]!));
  let end = left.length;
  while (end > SHORTEST && level(end - 1) < SILENT) end--;
  let peak = 1e-9;
  for (let i = 0; i < end; i++) peak = Math.max(peak, level(i));
  const gain = 10 ** (peakDb / 20) / peak;
  const fade = Math.min(end, FADE);
  const finished = (samples: Float32Array) =>
    samples.slice(0, end).map((sample, i) => sample * gain * Math.min(1, (end - i) / fade));
  return [finished(left), finished(right)];
}

/** Seconds. A clip ends on a frame, up to half of one before its sound does, and some players lose 3 ms more. */
const SILENT_END = 0.025;

/** The sound with a silence after it, so that a clip of it doesn't end in a click. */
export function withSilentEnd(sound: Stereo): Stereo {
  const [left, right] = sound.map((samples) => {
    const longer = new Float32Array(samples.length + SILENT_END * RATE);
    longer.set(samples);
    return longer;
  });
  return [left!, right!];
}
