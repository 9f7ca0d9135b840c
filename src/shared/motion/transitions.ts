/** Transitions: the picture's movement across a cut, and the sound that goes with it. */

export const TRANSITION_IDS = [
  'zoomIn',
  'zoomOut',
  'slideLeft',
  'slideRight',
  'slideUp',
  'slideDown',
  'spin',
  'stretch',
  'blur',
  'glitch',
  'flash',
  'dipBlack',
] as const;
export type TransitionId = (typeof TRANSITION_IDS)[number];

export type TransitionIn = {
  id: TransitionId;
  /** Whole length in seconds, half before the cut and half after it. */
  duration: number;
  /** The sound clip placed for it. */
  soundClip?: string;
};

/** What the compositor does to the whole frame at one moment. Shares of the frame unless said otherwise. */
export type FrameFx = {
  offsetX: number;
  offsetY: number;
  zoom: number;
  /** Degrees. */
  rotation: number;
  blurX: number;
  blurY: number;
  radial: number;
  soft: number;
  split: number;
  stretchX: number;
  stretchY: number;
  flash: number;
  dark: number;
};
