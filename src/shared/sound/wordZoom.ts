/** Zooms that come in on chosen words. */

export type WordZoom = {
  style: 'punch' | 'push' | 'shake';
  /** Per cent closer at the peak. */
  amount: number;
  sound: boolean;
  /** Timeline seconds. */
  words: { t: number; text: string }[];
  spans: [from: number, to: number][];
  sfx: string[];
};
