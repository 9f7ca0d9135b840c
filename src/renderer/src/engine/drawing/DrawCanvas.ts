/**
 * Paints a hand drawing at one moment. Finished strokes are painted once (`DoneStrokes`), moving ones for each frame.
 */

import type { Size } from '#shared/geometry.ts';
import { type Drawing, drawClock, type Stroke, type StrokePoint, strokeTimes } from '#shared/layers/drawing.ts';
import { clamp } from '#shared/numbers.ts';
import { LastLook } from '../LastLook.ts';
import { type Pixel, type PixelBox, paintStroke } from './brushes.ts';
import { DoneStrokes } from './DoneStrokes.ts';
import { Spray } from './Spray.ts';
import { clearSurface, newSurface, type Surface, scratchSurface } from './surface.ts';

/** The longest side of the canvas, in pixels. In larger frames it is enlarged. */
const MAX_SIDE = 2048;
const WIGGLES_PER_SECOND = 8;

/** A stroke, and the points that are drawn so far. */
type DrawnStroke = { stroke: Stroke; points: StrokePoint[]; seed: number; wiggleFrame: number };

export class DrawCanvas {
  private readonly ctx = newSurface();
  private readonly done = new DoneStrokes();
  private readonly spray = new Spray();
  private readonly look = new LastLook();
  private lastData: Drawing | null = null;

  get canvas(): HTMLCanvasElement {
    return this.ctx.canvas;
  }

  /**
   * Draws it as it is `local` seconds after the start of a clip of `duration` seconds; with `full`, all of it, while
   * one draws on it. Returns whether the picture has changed.
   */
  render(drawing: Drawing, local: number, duration: number, frame: Size, full = false): boolean {
    const { ctx, done } = this;
    const { strokes } = drawing;
    const { clock, alpha } = full ? { clock: Number.POSITIVE_INFINITY, alpha: 1 } : drawClock(drawing, local, duration);
    const wiggleFrame = Math.floor(local * WIGGLES_PER_SECOND);
    const times = strokeTimes(drawing);
    const size = canvasSize(frame);

    const drawn = times.map(({ start, end }) => (clock >= end ? 'd' : Math.max(0, clock - start).toFixed(3)));
    const trembling = strokes.some(({ brush }) => brush === 'wiggle') && wiggleFrame;
    const isMoved = this.look.changes(drawn, alpha.toFixed(3), trembling, size);
    if (!isMoved && drawing === this.lastData) return false;
    this.lastData = drawing;

    if (size.width !== this.canvas.width || size.height !== this.canvas.height) done.clear(size);
    clearSurface(ctx, size);
    // While one draws, the last stroke isn't finished.
    const growing = full ? strokes.at(-1) : undefined;
    const isDone = (stroke: Stroke, i: number) =>
      clock >= times[i]!.end && stroke.brush !== 'wiggle' && stroke !== growing;
    done.show(strokes.filter(isDone), strokes, (on, stroke) => {
      this.paint(on, { stroke, points: stroke.points, seed: strokes.indexOf(stroke) + 1, wiggleFrame: 0 });
    });
    ctx.globalAlpha = alpha;
    ctx.drawImage(done.canvas, 0, 0);
    ctx.globalAlpha = 1;

    const moving = strokes.flatMap((stroke, i): DrawnStroke[] => {
      const { start } = times[i]!;
      if (clock <= start || isDone(stroke, i)) return [];
      return [{ stroke, points: revealed(stroke.points, clock - start), seed: i + 1, wiggleFrame }];
    });
    // Trembling strokes are in front of all others.
    if (growing && growing.brush !== 'wiggle') moving.unshift(moving.pop()!);
    this.paintTogether(moving, alpha);
    return true;
  }

  /** While a drawing fades, its strokes are painted on one layer first, so that they don't show through each other. */
  private paintTogether(parts: DrawnStroke[], alpha: number): void {
    if (parts.length === 0 || alpha <= 0) return;
    const { ctx, canvas } = this;
    const on = alpha < 1 ? scratchSurface('fading', canvas) : ctx;
    for (const part of parts) this.paint(on, part);
    if (on === ctx) return;
    ctx.globalAlpha = alpha;
    ctx.drawImage(on.canvas, 0, 0);
    ctx.globalAlpha = 1;
  }

  /** Paints a stroke on a layer of its own first, so that it doesn't get darker where it crosses itself. */
  private paint(on: Surface, { stroke, points, seed, wiggleFrame }: DrawnStroke): void {
    const { width, height } = this.canvas;
    const w = Math.max(0.5, stroke.size * Math.min(width, height));
    const pixels = points.map(([x, y]) => ({ x: x * width, y: y * height }));
    const box = boxAround(pixels, 3 * w + 4, this.canvas);
    if (!box) return;
    const [left, top, boxWidth, boxHeight] = box;
    const ctx = scratchSurface('stroke', { width: boxWidth, height: boxHeight });
    ctx.save();
    ctx.translate(-left, -top);
    paintStroke({
      ctx,
      stroke,
      points,
      pixels,
      w,
      box,
      frame: { width, height },
      seed,
      wiggleFrame,
      spray: this.spray,
    });
    ctx.restore();
    on.globalAlpha = clamp(stroke.opacity, 0, 1);
    on.drawImage(ctx.canvas, left, top);
    on.globalAlpha = 1;
  }
}

function canvasSize({ width, height }: Size): Size {
  const k = Math.min(1, MAX_SIDE / Math.max(width, height));
  return { width: Math.max(2, Math.round(width * k)), height: Math.max(2, Math.round(height * k)) };
}

/** Returns the box around these points in whole pixels, clipped to the canvas. Returns null if it is outside. */
function boxAround(pixels: Pixel[], room: number, { width, height }: Size): PixelBox | null {
  let [left, top, right, bottom] = [width, height, 0, 0];
  for (const { x, y } of pixels) {
    left = Math.min(left, x - room);
    top = Math.min(top, y - room);
    right = Math.max(right, x + room);
    bottom = Math.max(bottom, y + room);
  }
  const [x, y] = [Math.max(0, Math.floor(left)), Math.max(0, Math.floor(top))];
  const [w, h] = [Math.min(width, Math.ceil(right)) - x, Math.min(height, Math.ceil(bottom)) - y];
  return w > 0 && h > 0 ? [x, y, w, h] : null;
}

/** Returns the points that are drawn `clock` seconds after the stroke began. The last one is between two of its own. */
function revealed(points: StrokePoint[], clock: number): StrokePoint[] {
  const at = points.findIndex(([, , t]) => t > clock);
  if (at < 0) return points;
  const [from, to] = [points[Math.max(0, at - 1)]!, points[at]!];
  const f = (clock - from[2]) / Math.max(1e-6, to[2] - from[2]);
  const between = (i: 0 | 1 | 3) => from[i] + (to[i] - from[i]) * f;
  return [...points.slice(0, at), [between(0), between(1), clock, between(3)]];
}
