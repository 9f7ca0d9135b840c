/** Colour lookup tables: a lattice of output colours, and looking up what lies between its points. */

import { clamp01 } from '../numbers.ts';

export type LutData = {
  /** Points per axis. */
  size: number;
  /** size³ RGB triples, red varying fastest, then green, then blue. */
  data: Float32Array;
};

type Triple = { [channel in 0 | 1 | 2]: number };

/** Looks a colour up, trilinearly, and writes it into `out`. Inputs outside 0 to 1 take the edge's colour. */
export function sampleLut({ size, data }: LutData, r: number, g: number, b: number, out: Triple): void {
  const last = size - 1;
  const red = clamp01(r) * last;
  const green = clamp01(g) * last;
  const blue = clamp01(b) * last;
  const r0 = Math.floor(red);
  const g0 = Math.floor(green);
  const b0 = Math.floor(blue);
  const rf = red - r0;
  const gf = green - g0;
  const bf = blue - b0;

  const at = (r0 + (g0 + b0 * size) * size) * 3;
  const right = r0 < last ? 3 : 0;
  const up = g0 < last ? size * 3 : 0;
  const deep = b0 < last ? size * size * 3 : 0;
  for (const channel of CHANNELS) {
    const near = at + channel;
    const far = near + deep;
    out[channel] = mix(
      mix(mix(data[near]!, data[near + right]!, rf), mix(data[near + up]!, data[near + up + right]!, rf), gf),
      mix(mix(data[far]!, data[far + right]!, rf), mix(data[far + up]!, data[far + up + right]!, rf), gf),
      bf,
    );
  }
}

const CHANNELS = [0, 1, 2] as const;

function mix(a: number, b: number, share: number): number {
  return a + (b - a) * share;
}

/** Fills a table: `colour` writes the output of one lattice point, given by its places along the three axes. */
export function makeLut(size: number, colour: (r: number, g: number, b: number, out: Triple) => void): LutData {
  const data = new Float32Array(size ** 3 * 3);
  const out: [number, number, number] = [0, 0, 0];
  let at = 0;
  for (let b = 0; b < size; b++) {
    for (let g = 0; g < size; g++) {
      for (let r = 0; r < size; r++) {
        colour(r, g, b, out);
        data[at++] = out[0];
        data[at++] = out[1];
        data[at++] = out[2];
      }
    }
  }
  return { size, data };
}

/** A table of `size` points a side that sends each input through a curve of its channel before looking it up. */
export function remapLut(lut: LutData, size: number, curve: (input: number, channel: number) => number): LutData {
  const axis = (channel: number) => Float64Array.from({ length: size }, (_, i) => curve(i / (size - 1), channel));
  const reds = axis(0);
  const greens = axis(1);
  const blues = axis(2);
  return makeLut(size, (r, g, b, out) => sampleLut(lut, reds[r]!, greens[g]!, blues[b]!, out));
}

/** Moves a table that covers the inputs from `min` to `min + span` onto the inputs from 0 to 1. */
export function resampleDomain(lut: LutData, min: number[], span: number[]): LutData {
  return remapLut(lut, lut.size, (input, channel) => (input - min[channel]!) / span[channel]!);
}
