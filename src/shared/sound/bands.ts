/** How loud each frequency band of a sound is, 30 times a second. Animated sound waves follow it. */

import { fft } from './fft.ts';

export const WAVE_BANDS = 32;
/** Measurements a second. */
export const WAVE_FPS = 30;
/** Samples per second, in one channel, of the sound that is measured. */
export const WAVE_RATE = 44_100;
const HOP = WAVE_RATE / WAVE_FPS;
/** Samples in each measurement, which has its moment in the middle. */
const SIZE = 2048;

const HANN = Float32Array.from({ length: SIZE }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / (SIZE - 1)));

/** The first bin of each band, evenly spaced in pitch, from 50 to 12,000 hertz. */
const EDGES = Array.from({ length: WAVE_BANDS + 1 }, (_, band) =>
  Math.max(1, Math.round((50 * 240 ** (band / WAVE_BANDS) * SIZE) / WAVE_RATE)),
);

/** In dB, as they are measured here. Anything quieter is less than a sound file's last bit. */
const SILENCE = -40;
/** What is this much below the loudest moment isn't shown, in dB. */
const RANGE = 60;

/**
 * Measures a sound that comes piece by piece. `finish` returns `WAVE_BANDS` bytes for each thirtieth of a second: 255
 * is the loudest of the whole sound, 0 is 60 dB below that. A silent sound has only zeros.
 */
export function measureBands(): { hear: (samples: Float32Array) => void; finish: () => Uint8Array } {
  const levels: number[] = [];
  const heard = new Float32Array(SIZE);
  const re = new Float32Array(SIZE);
  const im = new Float32Array(SIZE);
  // Before its first moment there is silence.
  let filled = SIZE / 2;
  let count = 0;
  let loudest = SILENCE;

  const measure = () => {
    for (let i = 0; i < SIZE; i++) re[i] = heard[i]! * HANN[i]!;
    im.fill(0);
    fft(re, im);
    for (let band = 0; band < WAVE_BANDS; band++) {
      const from = EDGES[band]!;
      const to = Math.max(from + 1, EDGES[band + 1]!);
      let power = 0;
      for (let bin = from; bin < to; bin++) power += re[bin]! ** 2 + im[bin]! ** 2;
      const level = 10 * Math.log10(power / (to - from) + 1e-12);
      levels.push(level);
      loudest = Math.max(loudest, level);
    }
  };
  const hear = (samples: Float32Array) => {
    count += samples.length;
    for (let at = 0; at < samples.length; ) {
      const piece = samples.subarray(at, at + SIZE - filled);
      heard.set(piece, filled);
      at += piece.length;
      filled += piece.length;
      if (filled < SIZE) return;
      measure();
      heard.copyWithin(0, HOP);
      filled -= HOP;
    }
  };
  const finish = () => {
    const frames = Math.max(1, Math.ceil(count / HOP));
    hear(new Float32Array(SIZE / 2));
    const bytes = new Uint8ClampedArray(frames * WAVE_BANDS);
    // A plain loop: an hour has millions of levels.
    for (let i = 0; loudest > SILENCE && i < bytes.length; i++)
      bytes[i] = (255 * (levels[i]! - loudest + RANGE)) / RANGE;
    return new Uint8Array(bytes.buffer);
  };
  return { hear, finish };
}
