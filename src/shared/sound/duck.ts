/** Music that goes down under talk. */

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
