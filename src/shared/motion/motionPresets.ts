/** Ready motions that write keyframes, and the motion a clip has without keyframes: loops and shake. */

export type Shake = {
  /** Pixels. */
  amount: number;
  /** Waves per second. */
  speed: number;
  /** Degrees. */
  rotate: number;
  /** Per cent. */
  zoom: number;
};

export type ClipMotion = { loop?: 'cycle' | 'pingpong'; shake?: Shake };
