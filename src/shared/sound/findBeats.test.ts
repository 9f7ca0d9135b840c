import { expect, test } from 'vitest';
import { noise } from '../random.ts';
import { fft } from './fft.ts';
import { BEAT_RATE, findBeats, measureFlux } from './findBeats.ts';

/** Twenty seconds with a click at each of these, the first of each four the loudest. */
function clicks(times: number[]): Float32Array {
  const samples = new Float32Array(20 * BEAT_RATE);
  const next = noise(1);
  times.forEach((t, beat) => {
    const start = Math.round(t * BEAT_RATE);
    for (let i = 0; i < 800 && start + i < samples.length; i++)
      samples[start + i] = next() * Math.exp(-i / 200) * (beat % 4 === 0 ? 0.9 : 0.2);
  });
  return samples;
}

function beatsOf(samples: Float32Array, piece = 5000) {
  const rises = { all: [], low: [] };
  const hear = measureFlux(rises);
  for (let at = 0; at < samples.length; at += piece) hear(samples.subarray(at, at + piece));
  return findBeats(rises);
}

test.each([80, 120, 174])('a steady %i beats a minute are found where they are, in bars of four', (bpm) => {
  const times = Array.from({ length: Math.floor((19.5 * bpm) / 60) }, (_, i) => 0.3 + (i * 60) / bpm);
  const beats = beatsOf(clicks(times));
  expect(Math.abs(beats.bpm - bpm)).toBeLessThan(bpm / 100);
  // The chain may find its step in the first bar.
  const missed = times.slice(4).filter((t) => !beats.times.some((found) => Math.abs(found - t) < 0.025));
  expect(missed).toEqual([]);
  expect(beats.times.length).toBeLessThanOrEqual(times.length + 1);
  const loud = times.filter((_, i) => i % 4 === 0);
  for (const strong of beats.strong) expect(Math.min(...loud.map((t) => Math.abs(t - strong)))).toBeLessThan(0.025);
  expect(beatsOf(clicks(times), 777)).toEqual(beats);
});

test('a bar begins with its lowest notes, though the drums that answer them are louder', () => {
  const samples = new Float32Array(20 * BEAT_RATE);
  const next = noise(1);
  for (let beat = 0; beat < 38; beat++) {
    const start = Math.round((0.3 + beat / 2) * BEAT_RATE);
    const kick = [0.3, 0, 0.2, 0][beat % 4]!;
    const hiss = beat % 2 === 0 ? 0.1 : 0.4;
    for (let i = 0; i < 4000; i++) {
      const low = kick * Math.sin((2 * Math.PI * 55 * i) / BEAT_RATE) * Math.exp(-i / 1500);
      samples[start + i] = low + hiss * (next() - next()) * Math.exp(-i / 600);
    }
  }
  const { strong } = beatsOf(samples);
  expect(strong.length).toBeGreaterThan(8);
  for (const t of strong) expect(Math.abs(((t + 0.7) % 2) - 1)).toBeLessThan(0.03);
});

test('where only a rumble is low, a bar begins with its loudest beat', () => {
  const next = noise(2);
  let rumble = 0;
  const samples = clicks(Array.from({ length: 38 }, (_, i) => 0.3 + i / 2)).map((sample) => {
    rumble += 0.03 * (next() - rumble);
    return sample + rumble;
  });
  const { strong } = beatsOf(samples);
  expect(strong.length).toBeGreaterThan(8);
  for (const t of strong) expect(Math.abs(((t + 0.7) % 2) - 1)).toBeLessThan(0.03);
});

test('silence, single sounds and what is too short have no beats', () => {
  const none = { bpm: 0, times: [], strong: [] };
  expect(beatsOf(new Float32Array(20 * BEAT_RATE))).toEqual(none);
  expect(beatsOf(clicks([2, 9]))).toEqual(none);
  for (const seconds of [0, 0.5, 1.1])
    expect(beatsOf(clicks([0.1, 0.3]).subarray(0, seconds * BEAT_RATE))).toEqual(none);
});

test('the spectrum of a wave is its frequency', () => {
  const re = Float32Array.from({ length: 16 }, (_, i) => Math.cos((2 * Math.PI * 3 * i) / 16));
  const im = new Float32Array(16);
  fft(re, im);
  const sizes = Array.from(re, (value, i) => Math.round(Math.hypot(value, im[i]!)));
  expect(sizes).toEqual([0, 0, 0, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 8, 0, 0]);
});
