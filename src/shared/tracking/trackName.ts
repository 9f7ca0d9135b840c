/** Motion tracks: what to track, the name that describes it, and reading a track's samples. */

export type TrackMode = 'camera' | 'face' | 'marks' | 'box' | 'quad';

/** Places are shares of the picture, y downwards. */
export type TrackSpec = {
  mode: TrackMode;
  /** Footage seconds at which the subject was picked. */
  t: number;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
  /** Four corners as x and y pairs. */
  pts?: number[];
};

export type TrackRequest = { input: string; spec: TrackSpec; start?: number; end?: number };
