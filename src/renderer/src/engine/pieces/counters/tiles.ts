/** Draws counters with a tile for each digit: rolling digits, a flip board, and a slot machine. */

import { clamp01 } from '#shared/numbers.ts';
import { slotReels, slotSpin } from '#shared/pieces/timing.ts';
import { isRtl } from '#shared/text/letters.ts';
import { digitsOf, fillBox, type MgKit, measure, mix, rrect, shadowCard, withOpacity, write } from '../drawing.ts';
import { type Count, writeLabel } from './count.ts';

/** The gap between tiles, and the font sizes of prefix and suffix, as shares of a tile's width. */
const GAP = 0.09;
const PREFIX = 0.9;
const SUFFIX = 0.7;

const BOARD = '#16181f';

type Tile = { x: number; y: number; w: number; h: number; r: number; color: string; digitSize: number };

/** Draws the tiles with prefix and suffix. `paint` draws the contents of tile `i`, counted from the left. */
function drawTiles(k: MgKit, count: Count, digits: number, board: boolean, paint: (tile: Tile, i: number) => void) {
  const { ctx, piece, th, y0, cw, ch } = k;
  const affix = (text = '', size: number) => {
    const width = text ? (size * measure(ctx, text, 100, 800)) / 100 + 2 * GAP : 0;
    return { text, size, width };
  };
  const [prefix, suffix] = [affix(piece.prefix, PREFIX), affix(piece.suffix, SUFFIX)];
  // An Arabic prefix is on the right of the number, and a suffix on its left.
  const sides = [suffix, prefix];
  const isBefore = (side: typeof prefix) => isRtl(side.text) === (side === suffix);
  const before = sides.filter(isBefore);
  const after = sides.filter((side) => !isBefore(side));
  const widthOf = (some: typeof sides) => some.reduce((sum, { width }) => sum + width, 0);
  const tiles = digits + GAP * (digits - 1);
  const all = widthOf(sides) + tiles;
  const w = Math.min(0.36 * ch, (0.92 * cw) / all);
  const h = Math.min(0.5 * ch, 1.9 * w);
  const y = y0 + 0.35 * ch - h / 2;
  const digitSize = 0.68 * h * Math.min(1, (0.84 * w) / measure(ctx, digitsOf(k, '0'), 0.68 * h, 800));

  const left = count.cx - (w * all) / 2;
  const first = left + w * widthOf(before);
  const beside = (some: typeof sides, from: number) => {
    let x = from;
    for (const { text, size, width } of some) {
      const words = { weight: 800, align: 'center', shadow: th.shade } as const;
      write(k, text, x + (w * width) / 2, y + h / 2, size * w, th.bare, words);
      x += w * width;
    }
  };
  beside(before, left);
  beside(after, first + w * tiles);

  const color = board ? '#ffffff' : th.ink;
  for (let i = 0; i < digits; i++) {
    const tile = { x: first + w * i * (1 + GAP), y, w, h, r: 0.16 * w, color, digitSize };
    shadowCard(k, tile.x, y, w, h, tile.r, board ? BOARD : th.card);
    ctx.save();
    rrect(ctx, tile.x, y, w, h, tile.r);
    ctx.clip();
    paint(tile, i);
    ctx.restore();
  }
  writeLabel(k, count, y0 + 0.82 * ch, 0.13 * ch, th.bare, th.shade);
}

/** `down` is how far the digit is below the middle of the tile, in tile heights. */
function drawDigit(k: MgKit, { x, y, w, h, color, digitSize }: Tile, value: number | string, down = 0): void {
  const text = digitsOf(k, String(Number(value) % 10));
  write(k, text, x + w / 2, y + h * (0.5 + down), digitSize, color, { weight: 800, align: 'center' });
}

/** Darkens a tile's upper and lower edge, so that it looks like a cylinder. */
function shadeDrum({ ctx }: MgKit, { x, y, w, h }: Tile): void {
  const shade = ctx.createLinearGradient(0, y, 0, y + h);
  shade.addColorStop(0, 'rgba(0, 0, 0, 0.22)');
  shade.addColorStop(0.25, 'rgba(0, 0, 0, 0)');
  shade.addColorStop(0.75, 'rgba(0, 0, 0, 0)');
  shade.addColorStop(1, 'rgba(0, 0, 0, 0.22)');
  ctx.fillStyle = shade;
  ctx.fillRect(x, y, w, h);
}

/**
 * Returns the digit at `place`, counted from the right, and its progress to the next digit. As in an odometer, it moves
 * only while all digits to its right change from 9 to 0.
 */
function odometer(value: number, place: number): { shown: number; step: number } {
  const unit = 10 ** place;
  return { shown: Math.floor(value / unit), step: clamp01((value % unit) - (unit - 1)) };
}

function digitsIn({ piece }: MgKit): number {
  return Math.round(Math.abs(piece.number)).toFixed(0).length;
}

export function drawRoll(k: MgKit, count: Count): void {
  const digits = digitsIn(k);
  drawTiles(k, count, digits, false, (tile, i) => {
    const { shown, step } = odometer(Math.abs(count.value), digits - 1 - i);
    drawDigit(k, tile, shown, -step);
    if (step > 0) drawDigit(k, tile, shown + 1, 1 - step);
    shadeDrum(k, tile);
  });
}

export function drawFlip(k: MgKit, count: Count): void {
  const { ctx } = k;
  const digits = digitsIn(k);
  drawTiles(k, count, digits, true, (tile, i) => {
    const { shown, step } = odometer(Math.abs(count.value), digits - 1 - i);
    const { x, y, w, h } = tile;
    const hinge = y + h / 2;
    const half = (upper: boolean, paint: () => void) => {
      ctx.save();
      ctx.beginPath();
      ctx.rect(x, upper ? y : hinge, w, h / 2);
      ctx.clip();
      paint();
      ctx.restore();
    };
    half(true, () => drawDigit(k, tile, step > 0 ? shown + 1 : shown));
    half(false, () => drawDigit(k, tile, shown));
    if (step > 0) {
      const falling = step < 0.5;
      ctx.save();
      ctx.translate(0, hinge);
      ctx.scale(1, Math.abs(Math.cos(Math.PI * step)));
      ctx.translate(0, -hinge);
      half(falling, () => {
        fillBox(ctx, x, y, w, h, tile.r, falling ? BOARD : mix(BOARD, '#000000', 0.2));
        drawDigit(k, tile, falling ? shown : shown + 1);
      });
      ctx.restore();
    }
    ctx.fillStyle = 'rgba(0, 0, 0, 0.55)';
    ctx.fillRect(x, hinge - Math.max(1, 0.012 * h), w, Math.max(2, 0.024 * h));
  });
}

export function drawSlot(k: MgKit, count: Count): void {
  const { ctx, piece, local, duration } = k;
  const reels = slotReels(piece, local, duration);
  drawTiles(k, count, reels.length, false, (tile, i) => {
    const spin = slotSpin(piece, local, duration, i, reels.length);
    if (spin === 0) drawDigit(k, tile, reels[i]!);
    else {
      withOpacity(ctx, 0.55, () => {
        drawDigit(k, tile, reels[i]!, 0.9 * (spin - 1));
        drawDigit(k, tile, reels[i]!, 0.9 * spin);
      });
    }
    shadeDrum(k, tile);
  });
}
