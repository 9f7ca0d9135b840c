/** The sounds of transitions: loudest at their middle, where the cut is. */

import { noise, sineHash } from '../random.ts';
import { svf } from './filters.ts';
import { RATE, type Stereo } from './wav.ts';

export type WhooshKind = 'whoosh' | 'swell' | 'impact' | 'glitch';

/** The sound before its swell, at sample `i` and share `x` of its length. */
type Voice = (i: number, x: number) => number;

// biome-ignore lint/suspicious/noApproximativeNumericConstant: a level, not the root of a half
const PEAK = 0.707;

const VOICES: Record<WhooshKind, (draw: () => number, middle: number) => Voice> = {
  whoosh(draw) {
    const body = svf();
    const air = svf();
    return (_, x) => {
      const centre = 250 + 3200 * Math.sin(Math.PI * x) ** 2;
      return 1.8 * body(draw(), centre, 1.6).band + 0.5 * air(draw(), 2.1 * centre, 3).band;
    };
  },

  swell(draw) {
    const filter = svf();
    return (_, x) => 1.2 * filter(draw(), 180 + 900 * Math.sin(Math.PI * x), 0.9).band;
  },

  impact(draw, middle) {
    const filter = svf();
    return (i) => {
      const hiss = filter(draw(), 1200, 0.8).band;
      if (i < middle) return 0.35 * hiss;
      const after = (i - middle) / RATE;
      const pitch = 55 + 40 * Math.exp(-30 * after);
      const thump = Math.sin(2 * Math.PI * pitch * after) * Math.exp(-9 * after);
      return 0.9 * Math.exp(-18 * after) * hiss + 1.4 * thump;
    };
  },

  glitch(draw) {
    const filter = svf();
    const blockLength = 0.012 * RATE;
    return (i) => {
      const block = Math.floor(i / blockLength);
      const stepped = Math.round(6 * draw()) / 6;
      // Some blocks, picked by a scrambled sine, are silent.
      if (sineHash(91.7 * block) % 1 <= -0.1) return 0;
      const buzz = Math.sign(Math.sin(0.11 * i * (1 + (block % 3))));
      return 1.4 * filter(stepped, 900 + 700 * (block % 5), 2).band + 0.15 * buzz;
    };
  },
};

/** `length` in seconds; `pan` 1 sweeps from left to right, -1 from right to left. */
export function makeWhoosh(kind: WhooshKind, length: number, pan: -1 | 0 | 1 = 0): Stereo {
  const count = Math.round(length * RATE);
  const middle = count / 2;
  const left = new Float32Array(count);
  const right = new Float32Array(count);
  const voice = VOICES[kind](noise(kind.length * 7919 + Math.round(length * 1000)), middle);
  let peak = 1e-6;
  for (let i = 0; i < count; i++) {
    const x = i / count;
    const swell = i < middle ? (i / middle) ** 2.2 : (1 - (i - middle) / (count - middle)) ** 1.6;
    const value = voice(i, x) * swell;
    const side = pan * (2 * x - 1);
    left[i] = value * Math.min(1, 1 - side);
    right[i] = value * Math.min(1, 1 + side);
    peak = Math.max(peak, Math.abs(left[i]!), Math.abs(right[i]!));
  }
  const gain = PEAK / peak;
  return [left.map((sample) => sample * gain), right.map((sample) => sample * gain)];
}
