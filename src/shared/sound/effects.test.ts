import { expect, test } from 'vitest';
import { SFX, sfxSamples } from './effects.ts';
import { withSilentEnd } from './synth.ts';
import { RATE } from './wav.ts';

test('every effect can be heard, has its own name, and is made once', () => {
  expect(new Set(SFX.map(({ id }) => id)).size).toBe(SFX.length);
  for (const { id, kind, length } of SFX) {
    const [left, right] = sfxSamples(id)!;
    let peak = 0;
    for (let i = 0; i < left.length; i++) peak = Math.max(peak, Math.abs(left[i]!), Math.abs(right[i]!));
    const wanted = 10 ** ((kind === 'riser' || kind === 'boom' ? -2 : -1) / 20);
    // The loudest sample may lie in the fade at the end.
    expect.soft(peak, id).toBeGreaterThan(0.7 * wanted);
    expect.soft(peak, id).toBeLessThan(wanted + 1e-6);
    expect.soft(length, id).toBeCloseTo(left.length / RATE);
  }
  expect(sfxSamples('sparkle')).toBe(sfxSamples('sparkle'));
  expect(sfxSamples('of a later version')).toBeNull();
});

test.each([24, 25, 30, 60])('a clip on whole frames, %i a second, cuts no effect off', (fps) => {
  for (const { id } of SFX) {
    const [left, right] = withSilentEnd(sfxSamples(id)!);
    const end = (Math.round((left.length / RATE) * fps) / fps) * RATE;
    const isCut = [left, right].some((samples) => samples.subarray(end).some((sample) => sample !== 0));
    expect.soft(isCut, id).toBe(false);
  }
});

test.each([
  ['whoosh-short', 38400],
  ['whoosh-lr', 38400],
  ['marker-stroke', 21600],
  ['hit-cinematic', 116640],
  ['boom-deep', 144000],
  ['pop-cork', 10080],
  ['click-switch', 5040],
  ['ding-wrong', 69600],
  ['shutter-film', 31200],
  ['typing-key', 2400],
  ['glitch-stutter', 28800],
])('%s goes on until its room is silent', (id, samples) => {
  expect(SFX.find((effect) => effect.id === id)!.make()[0]).toHaveLength(samples);
});
