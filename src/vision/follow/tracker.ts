/**
 * Looks at one frame after another, from the one on in which its subject was marked, and gives a track's row for each,
 * without its time. Where it doesn't see the subject, the row repeats the last place and says 0.
 */
export type Tracker = (pixels: Uint8Array) => number[];
