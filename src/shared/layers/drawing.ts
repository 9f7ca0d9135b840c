/** Freehand drawings that draw themselves. */

export const BRUSHES = ['pen', 'marker', 'chalk', 'brush', 'spray', 'nib', 'soft', 'sketch', 'wiggle'] as const;
export type BrushKind = (typeof BRUSHES)[number];

/** x and y as shares of the layer, seconds since the stroke began, pressure. */
export type StrokePoint = [x: number, y: number, t: number, pressure: number];

/** What the next stroke takes. */
export type Brush = {
  brush: BrushKind;
  color: string;
  /** Share of the frame's shorter side. */
  size: number;
  opacity: number;
};

export type Stroke = Brush & { points: StrokePoint[] };

export type Drawing = {
  strokes: Stroke[];
  speed: number;
  start: 'draw' | 'show';
  end: 'stay' | 'fade' | 'undraw';
};

export const DEFAULT_BRUSH: Brush = { brush: 'pen', color: '#ffffff', size: 0.012, opacity: 1 };
