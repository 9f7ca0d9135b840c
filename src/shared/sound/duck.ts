/** Music that goes down under talk, and the beats found in it. */

export type DuckSettings = {
  /** dB. */
  amount: number;
  /** Seconds. */
  down: number;
  up: number;
  /** dB. */
  threshold: number;
  /** Seconds. */
  pause: number;
};

export type ClipBeats = {
  bpm: number;
  /** Seconds of the clip's own file. */
  times: number[];
  strong: number[];
  show: 'all' | 'strong';
};
