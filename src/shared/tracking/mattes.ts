/** Subject mattes: which one a clip uses, and the name under which it is kept. */

export type MatteKind = 'person' | 'subject' | 'object' | 'flat' | 'auto';

export type MatteUse = {
  kind: MatteKind;
  /** For "object": a spot in shares of the picture, and the source time of the click. */
  point?: { x: number; y: number; t: number };
  shrink: number;
  feather: number;
  tolerance?: number;
  inner?: boolean;
};

export type Cutout = MatteUse & { cleanEdge?: boolean; invert?: boolean };

/** One stroke of a hand correction of a cut-out. */
export type CutFix = {
  mode: 'add' | 'erase';
  size: number;
  soft: number;
  points: [number, number][];
};
