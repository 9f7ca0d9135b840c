/** Where the apps for vertical videos cover the picture with their own buttons and captions. */

import type { Size } from '#shared/geometry.ts';

type Layout = {
  /** Shares of the frame's height. */
  top: number;
  bottom: number;
  /** Shares of its width. */
  left: number;
  right: number;
  /** Where the column of buttons begins and ends, in shares of the height. */
  column: readonly [from: number, to: number];
  buttons: number;
};

const LAYOUTS = {
  reels: { top: 0.14, bottom: 0.35, left: 0.06, right: 0.06, column: [0.5, 0.86], buttons: 5 },
  tiktok: { top: 0.08, bottom: 0.25, left: 0.06, right: 0.13, column: [0.42, 0.86], buttons: 5 },
  shorts: { top: 0.08, bottom: 0.2, left: 0.06, right: 0.13, column: [0.45, 0.84], buttons: 4 },
} as const satisfies Record<string, Layout>;

/** How wide the column of buttons is, beside the app's own margin. */
const COLUMN = 0.12;

/** The lines of a caption, from the top of the covered band: how far down, how wide and how high. */
const CAPTION = [
  [0.02, 0.38, 0.018],
  [0.05, 0.62, 0.014],
  [0.075, 0.5, 0.014],
] as const;

export type Rect = Size & { x: number; y: number };

type SafeArea = {
  safe: Rect;
  /** What the app covers: the top, the bottom, and the column of buttons above the bottom. */
  covered: Rect[];
  buttons: { x: number; y: number; r: number }[];
  caption: Rect[];
};

export function safeArea(guide: keyof typeof LAYOUTS, { width: w, height: h }: Size): SafeArea {
  const { top, bottom, left, right, column, buttons }: Layout = LAYOUTS[guide];
  const [from, to] = column;
  const columnX = w * (1 - right - COLUMN);
  const columnWidth = w * (right + COLUMN);
  const bandY = h * (1 - bottom);
  const apart = (h * (to - from)) / buttons;
  const r = Math.min(0.085 * w, apart / 1.7) / 2;
  return {
    safe: { x: w * left, y: h * top, width: columnX - w * left, height: bandY - h * top },
    covered: [
      { x: 0, y: 0, width: w, height: h * top },
      { x: 0, y: bandY, width: w, height: h * bottom },
      { x: columnX, y: h * from, width: columnWidth, height: Math.max(0, Math.min(h * to, bandY) - h * from) },
    ],
    buttons: Array.from({ length: buttons }, (_, i) => ({
      x: columnX + columnWidth / 2,
      y: h * from + apart * (i + 0.5),
      r,
    })),
    caption: CAPTION.map(([down, width, height]) => ({
      x: w * left,
      y: bandY + down * h,
      width: width * w,
      height: height * h,
    })),
  };
}
