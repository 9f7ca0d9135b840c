/** The equaliser as people set it: its bands and its ready settings. */

export const EQ_BANDS = ['eqBass', 'eqWarm', 'eqClear', 'eqPresence', 'eqAir'] as const;

/** Decibels for each band. */
export const EQ_PRESETS = [
  { id: 'flat', gains: [0, 0, 0, 0, 0] },
  { id: 'clear', gains: [-2, -3, 3, 3, 2] },
  { id: 'podcast', gains: [2, -2, 2, 3, 1] },
  { id: 'warm', gains: [3, 3, -1, -2, -3] },
  { id: 'bass', gains: [6, 2, 0, 0, 0] },
  { id: 'music', gains: [3, 0, -1, 1, 3] },
] as const;
