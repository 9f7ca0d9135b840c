/** Finds the beats of music: where something new is heard again and again at the same pace. */

import type { BeatsResult } from '../media.ts';
import { fft } from './fft.ts';

/** Samples per second, in one channel, of the sound that is listened to. */
export const BEAT_RATE = 22_050;
/** Samples in each spectrum, and from one to the next. */
const WIN = 1024;
const HOP = 256;
/** Spectra per second; the curves below have a value for each. */
const FRAME_RATE = BEAT_RATE / HOP;

/** Only what is lower is listened to, in hertz. */
const HIGHEST = 8000;
const BINS = Math.floor((HIGHEST / BEAT_RATE) * WIN);
/** Drums: what rises below this bin counts twice. */
const BASS = 12;
/** A bar is found by what is lower than this, in hertz: the drums on its other beats are often louder, but higher. */
const LOW = 150;
const LOW_BINS = Math.ceil((LOW / BEAT_RATE) * WIN);

const HANN = Float32Array.from({ length: WIN }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / WIN));

/** How much louder the sound became from each spectrum to the next: over all frequencies, and over the lowest. */
export type SpectralFlux = { all: number[]; low: number[] };

/** Returns a function that takes the sound piece by piece and adds to its `flux`. */
export function measureFlux(flux: SpectralFlux): (samples: Float32Array) => void {
  const heard = new Float32Array(WIN);
  const re = new Float32Array(WIN);
  const im = new Float32Array(WIN);
  const before = new Float32Array(BINS);
  let filled = 0;

  function addRise(): void {
    for (let i = 0; i < WIN; i++) re[i] = heard[i]! * HANN[i]!;
    im.fill(0);
    fft(re, im);
    let all = 0;
    let low = 0;
    for (let bin = 1; bin < BINS; bin++) {
      const loudness = Math.log(1 + 1000 * Math.sqrt(re[bin]! ** 2 + im[bin]! ** 2));
      const rise = Math.max(0, loudness - before[bin]!);
      all += rise * (bin < BASS ? 2 : 1);
      if (bin < LOW_BINS) low += rise;
      before[bin] = loudness;
    }
    flux.all.push(all);
    flux.low.push(low);
  }

  return (samples) => {
    for (let at = 0; at < samples.length; ) {
      const piece = samples.subarray(at, at + WIN - filled);
      heard.set(piece, filled);
      at += piece.length;
      filled += piece.length;
      if (filled < WIN) return;
      addRise();
      heard.copyWithin(0, HOP);
      filled -= HOP;
    }
  };
}

/** Frames on either side: only what is above their mean counts as new. */
const AROUND = Math.round(0.25 * FRAME_RATE);

/** How strongly something new begins in each frame, 0 to 1. */
export function onsetStrength(rises: number[]): Float32Array {
  const sums = new Float64Array(rises.length + 1);
  rises.forEach((rise, i) => {
    sums[i + 1] = sums[i]! + rise;
  });
  const curve = Float32Array.from(rises, (rise, i) => {
    const from = Math.max(0, i - AROUND);
    const to = Math.min(rises.length, i + AROUND + 1);
    return Math.max(0, rise - (sums[to]! - sums[from]!) / (to - from));
  });
  const strongest = highest(curve, 0, curve.length);
  return strongest > 0 ? curve.map((value) => value / strongest) : curve;
}

function highest(curve: Float32Array, from: number, to: number): number {
  let found = 0;
  for (let i = Math.max(0, from); i < Math.min(curve.length, to); i++) found = Math.max(found, curve[i]!);
  return found;
}

/** Beats per minute. */
const FASTEST = 200;
const SLOWEST = 60;
const USUAL = 120;

const SHORTEST_LAG = Math.floor((60 / FASTEST) * FRAME_RATE);
const LONGEST_LAG = Math.ceil((60 / SLOWEST) * FRAME_RATE);

/** Frames from one beat to the next: the time after which the curve is most like itself, usual tempos first. */
export function beatPeriod(curve: Float32Array): number {
  const scores = Array.from({ length: LONGEST_LAG - SHORTEST_LAG + 1 }, (_, i) => {
    const lag = SHORTEST_LAG + i;
    let sum = 0;
    for (let at = lag; at < curve.length; at++) sum += curve[at]! * curve[at - lag]!;
    const octaves = Math.log2((60 * FRAME_RATE) / lag / USUAL);
    return (sum / (curve.length - lag)) * Math.exp(-0.5 * (octaves / 0.9) ** 2);
  });
  const best = scores.indexOf(Math.max(...scores));
  // The top of the parabola through it and its neighbours.
  const b = scores[best]!;
  const a = scores[best - 1] ?? b;
  const c = scores[best + 1] ?? b;
  const bend = a - 2 * b + c;
  return SHORTEST_LAG + best + (bend < 0 ? (0.5 * (a - c)) / bend : 0);
}

/** How much a beat costs that comes too early or too late. */
const TIGHTNESS = 100;

/** The frames of the chain of beats that meets the strongest onsets at the steadiest pace. */
export function trackBeats(curve: Float32Array, period: number): number[] {
  const nearest = Math.round(period / 2);
  const costs = Array.from({ length: Math.round(2 * period) + 1 }, (_, gap) => TIGHTNESS * Math.log(gap / period) ** 2);
  const scores = new Float64Array(curve.length);
  const previous = new Int32Array(curve.length).fill(-1);
  for (let t = 0; t < curve.length; t++) {
    let best = Number.NEGATIVE_INFINITY;
    for (let gap = Math.min(t, costs.length - 1); gap >= nearest; gap--) {
      const score = scores[t - gap]! - costs[gap]!;
      if (score <= best) continue;
      best = score;
      previous[t] = t - gap;
    }
    scores[t] = curve[t]! + (previous[t]! < 0 ? 0 : best);
  }

  let last = curve.length - 1;
  for (let t = Math.max(0, Math.floor(curve.length - period)); t < curve.length; t++)
    if (scores[t]! > scores[last]!) last = t;
  const beats: number[] = [];
  for (let t = last; t >= 0; t = previous[t]!) beats.push(t);
  return beats.reverse();
}

/** A sound with fewer has none. */
const FEWEST_BEATS = 8;
/** Below this nothing falls on a beat. */
const NOTHING = 0.02;
/** Every so many beats, one is strong. */
const BAR = 4;
/** Low notes rise so many times higher on a beat than on average. What rises less is noise. */
const LOW_NOTES = 6;

/** How strong the onsets are on each beat of a bar, on average. */
function barOf(curve: Float32Array, beats: number[]): number[] {
  return Array.from({ length: BAR }, (_, place) => {
    const bars = beats.filter((_, i) => i % BAR === place);
    return bars.reduce((sum, t) => sum + highest(curve, t - 2, t + 3), 0) / bars.length;
  });
}

const NO_BEATS: BeatsResult = { bpm: 0, times: [], strong: [] };

/** The beats of a sound, from its spectral flux. */
export function findBeats({ all, low }: SpectralFlux): BeatsResult {
  if (all.length <= LONGEST_LAG) return NO_BEATS;
  const curve = onsetStrength(all);
  const period = beatPeriod(curve);
  const beats = trackBeats(curve, period).filter((t) => highest(curve, t - 3, t + 4) > NOTHING);
  if (beats.length < Math.max(FEWEST_BEATS, curve.length / period / 2)) return NO_BEATS;

  const lowCurve = onsetStrength(low);
  const lowBar = barOf(lowCurve, beats);
  const usual = lowCurve.reduce((sum, value) => sum + value, 0) / lowCurve.length;
  const bar = Math.max(...lowBar) > LOW_NOTES * usual ? lowBar : barOf(curve, beats);
  const strongest = bar.indexOf(Math.max(...bar));
  const times = beats.map(secondOf);
  return {
    bpm: Math.round((600 * FRAME_RATE) / period) / 10,
    times,
    strong: times.filter((_, i) => i % BAR === strongest),
  };
}

/** A new sound is first heard near the end of a spectrum's samples. */
function secondOf(frame: number): number {
  return Math.round((1000 * (frame * HOP + 0.85 * WIN)) / BEAT_RATE) / 1000;
}
