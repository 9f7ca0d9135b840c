/** Paints the strokes of a hand correction on a picture's matte: white adds a part to the cut-out, black removes it. */

import { clamp } from '#shared/numbers.ts';
import type { CutFix } from '#shared/tracking/mattes.ts';

type Surface = OffscreenCanvasRenderingContext2D;

/** The longest side of the painted matte, in pixels. */
const MAX_SIDE = 2048;

export class PaintedMatte {
  private readonly matte: ImageBitmap;
  private readonly result: Surface;
  /** The matte with all strokes but the last, which can still grow. */
  private readonly withoutLastStroke: Surface;
  /** The strokes on `withoutLastStroke`. */
  private paintedStrokes: readonly CutFix[] | null = null;

  constructor(matte: ImageBitmap) {
    const shrink = Math.min(1, MAX_SIDE / Math.max(matte.width, matte.height));
    const [w, h] = [matte.width, matte.height].map((side) => Math.max(1, Math.round(side * shrink))) as [
      number,
      number,
    ];
    this.matte = matte;
    this.result = new OffscreenCanvas(w, h).getContext('2d')!;
    this.withoutLastStroke = new OffscreenCanvas(w, h).getContext('2d')!;
  }

  paint(strokes: readonly CutFix[]): OffscreenCanvas {
    const { result, withoutLastStroke } = this;
    const { width, height } = result.canvas;
    const before = strokes.slice(0, -1);
    if (!this.paintedStrokes?.every((stroke, i) => stroke === before[i])) {
      withoutLastStroke.drawImage(this.matte, 0, 0, width, height);
      this.paintedStrokes = [];
    }
    for (const stroke of before.slice(this.paintedStrokes.length)) paintStroke(withoutLastStroke, stroke);
    this.paintedStrokes = before;
    result.drawImage(withoutLastStroke.canvas, 0, 0);
    for (const stroke of strokes.slice(-1)) paintStroke(result, stroke);
    return result.canvas;
  }

  close(): void {
    this.matte.close();
  }
}

function paintStroke(surface: Surface, { mode, size, soft, points }: CutFix): void {
  const { width, height } = surface.canvas;
  const [first, ...others] = points.map(([x, y]) => [x * width, y * height] as const);
  if (!first) return;
  const across = Math.max(1, size * Math.min(width, height));
  const blur = (clamp(soft, 0, 1) * across) / 4;
  surface.save();
  if (blur > 0.3) surface.filter = `blur(${blur.toFixed(2)}px)`;
  surface.strokeStyle = mode === 'add' ? 'white' : 'black';
  surface.lineWidth = Math.max(1, across - 1.5 * blur);
  surface.lineCap = 'round';
  surface.lineJoin = 'round';
  surface.beginPath();
  surface.moveTo(...first);
  // A line without length leaves no dot.
  if (others.length === 0) surface.lineTo(first[0] + 0.01, first[1]);
  for (const point of others) surface.lineTo(...point);
  surface.stroke();
  surface.restore();
}
