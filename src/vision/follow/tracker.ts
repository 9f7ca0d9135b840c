/**
 * Gets one frame after another, starting with the one in which the subject was marked, and returns a track's row for
 * each, without its time: four numbers for place and size, 1 when the subject is seen, and then what the kind of track
 * adds. When it isn't seen, the row repeats the last place with 0.
 */
export type Tracker = (pixels: Uint8Array) => number[];
