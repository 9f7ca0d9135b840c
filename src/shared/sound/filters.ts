/** Filters for sounds that are made sample by sample. */

import { RATE } from './wav.ts';

export type FilterOutput = { low: number; band: number; high: number };

/** Above this the filter would no longer be stable. */
const MAX_CENTRE = RATE / 6;

/**
 * A state-variable filter. Each call takes the next sample with a centre in hertz, which may move, and a resonance,
 * and returns the same record with its new values.
 */
export function svf(): (input: number, centre: number, q: number) => FilterOutput {
  const output: FilterOutput = { low: 0, band: 0, high: 0 };
  return (input, centre, q) => {
    const step = 2 * Math.sin((Math.PI * Math.min(centre, MAX_CENTRE)) / RATE);
    output.low += step * output.band;
    output.high = input - output.low - output.band / q;
    output.band += step * output.high;
    return output;
  };
}
