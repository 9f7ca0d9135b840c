/** Split screens: several pictures side by side in one layer. */

export const SPLIT_LAYOUTS = ['h2', 'v2', 'h3', 'v3', 'l1r2', 'l2r1', 'grid4', 't1b3'] as const;
export type SplitLayout = (typeof SPLIT_LAYOUTS)[number];

export type SplitCell = {
  asset: string | null;
  zoom: number;
  panX: number;
  panY: number;
  /** Second of the cell's video at the clip's start. */
  from: number;
};

export type SplitScreen = {
  layout: SplitLayout;
  cells: SplitCell[];
  /** Dividing lines as shares of the frame; read them through `fixedLines`. */
  lines: number[];
  gap: number;
  corner: number;
  border: number;
  borderColor: string;
  shadow: number;
  /** Index of the heard cell, -1 for none. */
  sound: number;
};
