/** What a clip does with its colour key and its person: the green screen, rings, flashes, and layers behind someone. */

export type ChromaKey = { color: string; strength: number; soft: number; spill: number };

export type Ring = {
  size: number;
  tilt: number;
  /** Turns per second. */
  speed: number;
  /** Degrees. */
  start: number;
  repeat: boolean;
  back: 'top' | 'bottom';
};

export type Flash = {
  color: string;
  /** Seconds of the clip's own file. */
  times: number[];
  frames: number;
  style: 'fill' | 'outline';
  glow: number;
};
