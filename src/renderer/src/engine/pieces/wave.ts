/** Draws sound waves, which move with the sound of the project. `loaded/waves.ts` has the loudness of their bands. */

import { clamp } from '#shared/numbers.ts';
import { uiStyle, type WaveStyle } from '#shared/pieces/kinds.ts';
import { waveBands } from '../loaded/waves.ts';
import {
  acrossGradient,
  alpha,
  fillBox,
  fillDisc,
  type MgKit,
  mix,
  type PieceMoment,
  secondColor,
  shadowCard,
  withOpacity,
  withShadow,
  write,
} from './drawing.ts';

/** Returns the bands at this moment. In a gallery there is no timeline, and the sound is made up. */
function bandsNow({ piece, at, local }: PieceMoment): number[] {
  const isDemo = !Number.isFinite(at);
  return waveBands(piece.source, isDemo ? local : at, isDemo);
}

/** The picture changes only with the sound. */
export function waveMoment(now: PieceMoment): unknown {
  return bandsNow(now).map((band) => Math.round(1000 * band));
}

/** The area of the wave, and its bars. The lowest tones are where reading starts. */
type Plot = {
  x: number;
  y: number;
  w: number;
  h: number;
  bars: Bar[];
};

type Bar = {
  /** 0 to 1. */
  value: number;
  color: string;
};

/** Returns the bars, from the lowest tone to the highest. */
function barsOf({ piece }: MgKit, bands: number[]): Bar[] {
  const count = clamp(Math.round(piece.number || 32), 8, 64);
  return Array.from({ length: count }, (_, i) => {
    const share = i / (count - 1);
    const at = share * (bands.length - 1);
    const low = Math.floor(at);
    const high = Math.min(low + 1, bands.length - 1);
    const loudness = bands[low]! + (bands[high]! - bands[low]!) * (at - low);
    // Quiet tones are made even lower, for more contrast.
    return { value: clamp(loudness, 0, 1) ** 1.4, color: mix(piece.accent, secondColor(piece), share) };
  });
}

/** Calls `draw` for each bar, with its left side and its width. */
function eachSlot({ x, w, bars }: Plot, draw: (bar: Bar, left: number, width: number) => void): void {
  const slot = w / bars.length;
  const width = 0.62 * slot;
  bars.forEach((bar, i) => {
    draw(bar, x + i * slot + (slot - width) / 2, width);
  });
}

function drawBars({ ctx }: MgKit, plot: Plot): void {
  eachSlot(plot, ({ value, color }, left, width) => {
    const height = Math.max(0.8 * width, value * plot.h);
    fillBox(ctx, left, plot.y + plot.h - height, width, height, width / 2, color);
  });
}

function drawMirror({ ctx }: MgKit, plot: Plot): void {
  eachSlot(plot, ({ value, color }, left, width) => {
    const height = Math.max(width, value * plot.h);
    fillBox(ctx, left, plot.y + (plot.h - height) / 2, width, height, width / 2, color);
  });
}

const CELLS = 10;

function drawDots({ ctx }: MgKit, plot: Plot): void {
  const cell = plot.h / CELLS;
  eachSlot(plot, ({ value, color }, left, width) => {
    const lit = Math.round(value * CELLS);
    const radius = 0.38 * Math.min(width, cell);
    const column = (from: number, to: number) => {
      for (let i = from; i < to; i++)
        fillDisc(ctx, left + width / 2, plot.y + plot.h - (i + 0.5) * cell, radius, color);
    };
    column(0, lit);
    withOpacity(ctx, 0.13, () => column(lit, CELLS));
  });
}

/** Begins a path through the points, which is horizontal at each of them. */
function curve({ ctx }: MgKit, { x, w, bars }: Plot, heightOf: (value: number, share: number) => number): void {
  ctx.beginPath();
  let before = { x, y: 0 };
  bars.forEach(({ value }, i) => {
    const share = i / (bars.length - 1);
    const to = { x: x + w * share, y: heightOf(value, share) };
    const middle = (before.x + to.x) / 2;
    if (i === 0) ctx.moveTo(to.x, to.y);
    else ctx.bezierCurveTo(middle, before.y, middle, to.y, to.x, to.y);
    before = to;
  });
}

function setLine(k: MgKit, { x, w }: Plot): void {
  const { ctx, piece, ch } = k;
  ctx.lineWidth = Math.max(2, 0.025 * ch);
  ctx.lineCap = ctx.lineJoin = 'round';
  ctx.strokeStyle = acrossGradient(k, x, w, piece.accent, secondColor(piece));
}

function drawLine(k: MgKit, plot: Plot): void {
  const { ctx, piece, ch } = k;
  setLine(k, plot);
  const swing = (side: 1 | -1) => {
    curve(k, plot, (value, share) => plot.y + plot.h / 2 - side * value * 0.48 * plot.h * Math.sin(Math.PI * share));
    ctx.stroke();
  };
  withShadow(ctx, piece.accent, 0.08 * ch, 0, () => {
    swing(1);
    withOpacity(ctx, 0.55, () => swing(-1));
  });
}

function drawSpectrum(k: MgKit, plot: Plot): void {
  const { ctx, piece } = k;
  const { x, y, w, h } = plot;
  const outline = () => curve(k, plot, (value) => y + h - value * h);
  outline();
  ctx.lineTo(x + w, y + h);
  ctx.lineTo(x, y + h);
  ctx.closePath();
  const fill = ctx.createLinearGradient(0, y, 0, y + h);
  fill.addColorStop(0, alpha(piece.accent, 0.85));
  fill.addColorStop(1, alpha(secondColor(piece), 0.15));
  ctx.fillStyle = fill;
  ctx.fill();
  outline();
  setLine(k, plot);
  ctx.stroke();
}

/** The lowest tones are at the top, and the right half mirrors the left one. */
function drawCircle(k: MgKit, bars: Bar[], bands: number[]): void {
  const { ctx, piece, x0, y0, cw, ch } = k;
  const side = Math.min(cw, ch);
  const [cx, cy, r] = [x0 + cw / 2, y0 + ch / 2, 0.26 * side];
  const count = bars.length;
  ctx.lineWidth = Math.max(2, (0.55 * 2 * Math.PI * r) / count);
  ctx.lineCap = 'round';
  for (let i = 0; i < count; i++) {
    const { value, color } = bars[i < count / 2 ? 2 * i : 2 * (count - 1 - i)]!;
    const angle = 2 * Math.PI * (i / count - 0.25);
    const end = r + Math.max(0.6 * ctx.lineWidth, value * 0.22 * side);
    ctx.beginPath();
    ctx.moveTo(cx + r * Math.cos(angle), cy + r * Math.sin(angle));
    ctx.lineTo(cx + end * Math.cos(angle), cy + end * Math.sin(angle));
    ctx.strokeStyle = color;
    ctx.stroke();
  }
  const level = bands.reduce((sum, band) => sum + band, 0) / bands.length;
  const fill = ctx.createLinearGradient(cx - r, cy - r, cx + r, cy + r);
  fill.addColorStop(0, piece.accent);
  fill.addColorStop(1, secondColor(piece));
  fillDisc(ctx, cx, cy, r * (0.86 + 0.08 * level), fill);
  if (piece.title) write(k, piece.title, cx, cy, 0.3 * r, '#ffffff', { weight: 800, align: 'center', max: 1.5 * r });
}

const LOOKS: Record<Exclude<WaveStyle, 'circle'>, (k: MgKit, plot: Plot) => void> = {
  bars: drawBars,
  mirror: drawMirror,
  dots: drawDots,
  line: drawLine,
  spectrum: drawSpectrum,
};

export function drawWave(k: MgKit): void {
  const { piece, th, rtl, x0, y0, cw, ch } = k;
  const bands = bandsNow(k);
  const bars = barsOf(k, bands);
  const onCard = piece.theme !== 'glass';
  if (onCard) shadowCard(k, x0, y0, cw, ch, 0.18 * ch, th.card);
  const style = uiStyle(piece) ?? '';
  if (style === 'circle') drawCircle(k, bars, bands);
  if (!Object.hasOwn(LOOKS, style)) return;
  const room = onCard ? 0.12 * ch : 0;
  const plot = { x: x0 + room, y: y0 + room, w: cw - 2 * room, h: ch - 2 * room };
  LOOKS[style as keyof typeof LOOKS](k, { ...plot, bars: rtl ? bars.reverse() : bars });
}
