/**
 * The playing time. It runs freely from where it was last set, which happens on a start, a seek and a change of rate:
 * pictures and sound are made to follow it, and it never waits for them.
 */

export type Clock = {
  /** The window's milliseconds when it was set, and the timeline's seconds then. */
  setAt: number;
  from: number;
  rate: number;
  playhead: number;
};

/** The clock at `now`. It is set anew unless the playhead stands where `last` left it and the rate is the same. */
export function advanceClock(last: Clock | null, now: number, playhead: number, rate: number): Clock {
  const runsOn = last?.playhead === playhead && last.rate === rate;
  const { setAt, from } = runsOn ? last : { setAt: now, from: playhead };
  return { setAt, from, rate, playhead: from + ((now - setAt) / 1000) * rate };
}
