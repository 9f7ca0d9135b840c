/**
 * The records that tie clips to what was tracked in a video: following it, locking onto it, being pinned to it. `lock.ts`
 * has the maths.
 */

export type FollowLink = {
  clipId: string;
  /** Name of the track in the source's file. */
  track: string;
  /** The layer also grows and shrinks with the subject. */
  size: boolean;
  /** The subject's height when the link was settled, 0 until then. */
  ref: number;
  /** True until the track is loaded and the holder's place is settled. */
  pending: boolean;
};

export type Lock = {
  mode: 'centre' | 'steady' | 'smooth';
  smooth: number;
  fill: boolean;
  track: string;
};

export type SurfacePin = {
  /** The video clip whose picture holds the surface. */
  footage: string;
  track: string;
  /** Hand corrections: the footage's source time, and what is added to each corner. */
  fixes: { t: number; d: number[] }[];
};
