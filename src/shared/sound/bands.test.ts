import { expect, test } from 'vitest';
import { measureBands, WAVE_BANDS, WAVE_RATE } from './bands.ts';

function tone(hertz: number, seconds: number, volume = 1): Float32Array {
  const at = (i: number) => volume * Math.sin((2 * Math.PI * hertz * i) / WAVE_RATE);
  return Float32Array.from({ length: seconds * WAVE_RATE }, (_, i) => at(i));
}

function bandsOf(...pieces: Float32Array[]): Uint8Array {
  const { hear, finish } = measureBands();
  for (const piece of pieces) hear(piece);
  return finish();
}

test('a tone stands in its band for as long as it sounds, however the sound comes in', () => {
  const silence = new Float32Array(WAVE_RATE);
  const bands = bandsOf(tone(110, 1), silence, tone(110, 1, 0.1), tone(5000, 1));
  expect(bands).toHaveLength(120 * WAVE_BANDS);
  const strongest = [15, 45, 75, 105].map((frame) => {
    const all = [...bands.subarray(frame * WAVE_BANDS, (frame + 1) * WAVE_BANDS)];
    return [all.indexOf(Math.max(...all)), Math.max(...all)];
  });
  // 110 Hz is in the fifth band, 5000 Hz in the 27th. A tenth of the volume is 20 of the 60 dB less.
  expect(strongest).toEqual([
    [4, 255],
    [0, 0],
    [4, 170],
    [26, expect.any(Number)],
  ]);

  const whole = tone(700, 1);
  const pieces = [0, 1, 2, 3].map((i) => whole.subarray(i * 11_111, (i + 1) * 11_111));
  expect(bandsOf(...pieces)).toEqual(bandsOf(whole));
});

test('a silent sound stands at nothing, and so does an empty one', () => {
  const hiss = Float32Array.from({ length: WAVE_RATE }, (_, i) => (i % 2) * 1e-6);
  for (const [sound, frames] of [
    [new Float32Array(WAVE_RATE), 30],
    [hiss, 30],
    [new Float32Array(0), 1],
  ] as const) {
    expect(bandsOf(sound)).toEqual(new Uint8Array(frames * WAVE_BANDS));
  }
});
