import { expect, test } from 'vitest';
import { type CleanSettings, DEFAULT_CLEAN, PLAIN_CLEAN } from './clean.ts';
import { cleanFilters, cleanGraph, cleanKey, eqFilters, noiseFloor } from './cleanGraph.ts';

test.each<[string, CleanSettings]>([
  ['vd2h1s0l1', DEFAULT_CLEAN.voice],
  ['md0h0s0l1', DEFAULT_CLEAN.music],
  ['md0h0s0l1', { ...DEFAULT_CLEAN.music, denoise: 3, deess: true }],
  ['vd0h1s0l1e50', { ...DEFAULT_CLEAN.voice, enhance: 0.5 }],
  ['vd0h0s0l0q0_4_30_0_-125', { ...PLAIN_CLEAN, eq: [0, 0.4, 3, 0, -12.5] }],
  ['vd0h0s0l0xdeep100', { ...PLAIN_CLEAN, effect: { id: 'deep', amount: 1 } }],
  ['vd0h0s0l0', { ...PLAIN_CLEAN, effect: { id: 'deep', amount: 0.0005 }, eq: [0.4, 0, 0, 0, 0] }],
  ['vd0h0s0l0', { ...PLAIN_CLEAN, effect: { id: '../later', amount: 1 } }],
])('%s names all that shapes the sound', (key, settings) => {
  expect(cleanKey(settings)).toBe(key);
});

test('the noise reducer looks just above the noise in the pauses', () => {
  const talk = Int8Array.from({ length: 200 }, (_, i) => (i < 40 ? -100 : i < 60 ? -52 : -20));
  expect(noiseFloor(talk)).toBe(-52);
  expect(noiseFloor(talk.subarray(0, 49))).toBe(-70);
  expect(cleanFilters(DEFAULT_CLEAN.voice, -52)).toContain('afftdn=nr=24:nf=-46');
  expect(cleanFilters(DEFAULT_CLEAN.voice, -20)).toContain('afftdn=nr=24:nf=-28');
});

test('the equaliser leaves out what can’t be heard and goes no further than 12 dB', () => {
  expect(eqFilters([0, 0.4, 3, 0, -12.5])).toEqual(['equalizer=f=2000:t=q:w=1:g=3', 'highshelf=f=11000:g=-12']);
});

test('an improved voice takes the noise model’s place for noise and loudness', () => {
  const graph = cleanGraph({ ...DEFAULT_CLEAN.voice, enhance: 0.5 }, -60, 7.5);
  expect(graph).toContain("weights='0.02239 1'");
  expect(graph).toContain('volume=7.50dB,alimiter');
  expect(graph).not.toMatch(/afftdn|dynaudnorm/);
  expect(cleanGraph({ ...DEFAULT_CLEAN.voice, enhance: 0.5 }, -60, null)).not.toContain('alimiter');
});
