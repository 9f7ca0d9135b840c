/**
 * The parts of which all mock-ups of interfaces consist. Lengths are shares of the card's height. `x` is measured from
 * the side where reading starts, and `y` from the top of the card.
 */

import {
  baselineAt,
  blurInLayer,
  cutToFit,
  fillBox,
  fillDisc,
  fontOf,
  type IconOptions,
  type MgKit,
  measure,
  type PieceMoment,
  paintLetters,
  px,
  rrect,
  strokeIcon,
  sx,
  withShadow,
} from '../drawing.ts';

type Place = { x?: number; y?: number; w?: number; h?: number; r: number; fill?: string };

/** Returns the width of the card, as a share of its height. */
export function cardWidth({ cw, ch }: MgKit): number {
  return cw / ch;
}

export function drawBox(
  k: MgKit,
  {
    x = 0,
    y = 0,
    w = cardWidth(k),
    h = 1,
    r,
    fill = k.th.card,
  }: Omit<Place, 'fill'> & { fill?: string | CanvasGradient },
): void {
  const { ctx, y0, ch } = k;
  fillBox(ctx, sx(k, x * ch, w * ch), y0 + y * ch, w * ch, h * ch, r * ch, fill);
}

/** Draws a box with a shadow and an edge. By default it is the whole card. */
export function drawCardBox(k: MgKit, place: Place): void {
  const { ctx, piece, th, y0, ch } = k;
  const { x = 0, y = 0, w = cardWidth(k), h = 1, r } = place;
  const shade = piece.theme === 'glass' ? 'rgba(0, 0, 0, 0.18)' : 'rgba(0, 0, 0, 0.28)';
  const drop = 0.08 * h * ch;
  withShadow(ctx, shade, blurInLayer(k, 0.3 * h * ch, drop), drop, () => drawBox(k, place));
  rrect(ctx, sx(k, x * ch, w * ch), y0 + y * ch, w * ch, h * ch, r * ch);
  ctx.strokeStyle = th.line;
  ctx.lineWidth = Math.max(1, 0.012 * h * ch);
  ctx.stroke();
}

export function drawIcon(
  k: MgKit,
  name: string,
  x: number,
  y: number,
  size: number,
  color: string,
  options?: IconOptions,
): void {
  k.icon(name, sx(k, x * k.ch, size * k.ch), k.y0 + y * k.ch, size * k.ch, color, options);
}

type WordOptions = {
  weight?: number;
  max?: number;
  /** A number shrinks instead of being cut. */
  whole?: boolean;
  /** `x` is the end of the words, measured from the side where reading ends. */
  toEnd?: boolean;
};

/** Writes one line, with its middle at the height `y`. It is cut if it is too wide. Returns its width. */
export function drawWords(
  k: MgKit,
  text: string,
  x: number,
  y: number,
  size: number,
  color: string,
  { weight, max = Number.POSITIVE_INFINITY, whole = false, toEnd = false }: WordOptions = {},
): number {
  const { ctx, rtl, y0, cw, ch } = k;
  const width = measure(ctx, text, size * ch, weight);
  const shrink = whole ? Math.min(1, (max * ch) / width) : 1;
  if (shrink < 1) ctx.font = fontOf(size * ch * shrink, weight);
  const line = width * shrink > max * ch ? cutToFit(ctx, text, max * ch) : text;
  ctx.textAlign = toEnd === rtl ? 'left' : 'right';
  const at = px(k, toEnd ? cw - x * ch : x * ch);
  paintLetters(k, [{ text: line, x: at }], baselineAt(ctx, line, y0 + y * ch), size * ch * shrink, color);
  return ctx.measureText(line).width / ch;
}

/** How long before the tap the pointer appears, in seconds. */
const COMING = 0.55;

/** Draws a pointer that moves to a place and taps it. Here `x` is always measured from the left. */
export function drawPointer({ ctx, st, local, x0, y0, ch }: MgKit, x: number, y: number): void {
  const { tap, tapAt } = st;
  const before = tapAt - local;
  if (before > COMING || tap >= 1) return;
  const [toX, toY] = [x0 + x * ch, y0 + y * ch];
  const come = 1 - Math.min(1, Math.max(0, before / COMING)) ** 3;
  const press = tap < 0 ? 0 : Math.sin(Math.PI * tap);
  ctx.save();
  ctx.globalAlpha *= tap < 0 ? come : 1 - tap;
  if (tap >= 0) fillDisc(ctx, toX, toY, (0.18 + 0.5 * tap) * ch, `rgba(255, 255, 255, ${0.45 * (1 - tap)})`);
  const size = 0.42 * ch * (1 - 0.15 * press);
  const at = [toX + (1 - come) * 0.9 * ch - 0.17 * size, toY + (1 - come) * 0.7 * ch - 0.17 * size] as const;
  strokeIcon(ctx, 'mouse-pointer-2', ...at, size, '#ffffff', { fill: true, width: 1.4 });
  strokeIcon(ctx, 'mouse-pointer-2', ...at, size, '#111318', { width: 1.4 });
  ctx.restore();
}

/** How long something can move after the tap, in seconds. */
const AFTER = 0.6;

/** For pieces whose picture changes only around the tap. */
export function tapMoment({ st, local }: PieceMoment): number {
  return Math.round(60 * Math.min(AFTER, Math.max(-COMING, local - st.tapAt)));
}
