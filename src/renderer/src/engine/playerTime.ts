/**
 * Converts between the time of a media item and that of its players. The viewer and exports use it, so they show the
 * same frames.
 */

import type { Asset } from '#shared/project.ts';

/** Converts a second of a media item to the time of the players, in the file or copy that they play. */
export function playerTime({ clock }: Pick<Asset, 'clock'>, second: number): number {
  return second + (clock?.played ?? 0);
}

/** Converts the time of the players to a second of the media item. */
export function footageSecond({ clock }: Pick<Asset, 'clock'>, second: number): number {
  return second - (clock?.played ?? 0);
}

/**
 * Seconds that are added to a time, so that it lies within its frame. Some files round the start of a frame to
 * milliseconds, and the time could otherwise fall into the frame before.
 */
export const INTO_PICTURE = 0.002;

/** Seconds before the end of a file that are still in its last frame. At the end itself, a player would start again. */
const BEFORE_END = 0.002;

/** Returns the time to which a player has to seek to show the frame of a second. `duration` is that of its file. */
export function seekTime(second: number, duration: number): number {
  const last = duration > 0 ? duration - BEFORE_END : Number.POSITIVE_INFINITY;
  return Math.max(0, Math.min(second + INTO_PICTURE, last));
}
