/** Which moment of a media file is asked for: the viewer and the film both ask here, and so show the same picture. */

import type { Asset } from '#shared/project.ts';

/** What the window's players call second `second` of a media item, in the file or copy that they play. */
export function playerTime({ clock }: Pick<Asset, 'clock'>, second: number): number {
  return second + (clock?.played ?? 0);
}

/** The second of the media item that its players call `second`. */
export function footageSecond({ clock }: Pick<Asset, 'clock'>, second: number): number {
  return second - (clock?.played ?? 0);
}

/**
 * Into the picture that begins at this second: where it begins is written in whole milliseconds in some files, and
 * rounding must never land on the one before.
 */
export const INTO_PICTURE = 0.002;

/** Before the end of the file, in the last picture: from the end itself a player would begin again. */
const BEFORE_END = 0.002;

/** Where a player that lasts so long has to stand to show the picture of a second. */
export function seekTime(second: number, duration: number): number {
  const last = duration > 0 ? duration - BEFORE_END : Number.POSITIVE_INFINITY;
  return Math.max(0, Math.min(second + INTO_PICTURE, last));
}
