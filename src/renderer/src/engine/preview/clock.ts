/**
 * The playback clock. It is set when playback starts, when the user seeks, and when the rate changes. From there it
 * runs by itself: pictures and sound follow it, and it never waits for them.
 */

export type Clock = {
  /** The window's milliseconds when it was set, and the timeline's seconds then. */
  setAt: number;
  from: number;
  rate: number;
  playhead: number;
};

/**
 * Returns the clock at `now`. It is set again if the playhead isn't where `last` left it, or if the rate is another
 * one.
 */
export function advanceClock(last: Clock | null, now: number, playhead: number, rate: number): Clock {
  const runsOn = last?.playhead === playhead && last.rate === rate;
  const { setAt, from } = runsOn ? last : { setAt: now, from: playhead };
  return { setAt, from, rate, playhead: from + ((now - setAt) / 1000) * rate };
}
