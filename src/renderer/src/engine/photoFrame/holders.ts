/** Paints what holds a photo: tape, a pin or a paper clip. */

import type { Context, Print } from './print.ts';

const TEETH = 6;

/** Two strips across the upper corners. */
export function paintTapes(context: Context, { m, outer }: Print): void {
  const width = 0.34 * m;
  const height = 0.1 * m;
  for (const side of [-1, 1]) {
    // Each strip needs its own save and restore, or the second would start from the first one's
    // shift and turn.
    context.save();
    // The strips are centred at 8% and 92% of the card's width. Shifting before rotating turns
    // each around its own centre, in opposite directions, so that both lie across their corners.
    context.translate(outer.x + outer.w * (0.5 + 0.42 * side), outer.y - 0.15 * height);
    context.rotate(0.6 * side);
    context.shadowColor = 'rgba(0, 0, 0, 0.15)';
    context.shadowBlur = 0.2 * height;
    context.fillStyle = 'rgba(244, 236, 214, 0.72)';
    context.fill(tapeStrip(width, height));
    context.restore();
  }
}

/** Returns the outline of a strip of tape, with zigzag ends. */
function tapeStrip(width: number, height: number): Path2D {
  const path = new Path2D();
  const tooth = 0.12 * height;
  // Runs down the right end, with odd points set inwards by one tooth. `TEETH` must be even for
  // the corners to keep the full width. The first `lineTo` of an empty path only sets its start.
  for (let i = 0; i <= TEETH; i++) path.lineTo(width / 2 - (i % 2) * tooth, height * (i / TEETH - 0.5));
  for (let i = TEETH; i >= 0; i--) path.lineTo((i % 2) * tooth - width / 2, height * (i / TEETH - 0.5));
  path.closePath();
  return path;
}

/**
 * Moves the origin without restoring it, and relies on `paintFrame` to save and restore the
 * context around each painter. The shadow comes first so that the head covers part of it.
 */
export function paintPin(context: Context, { m, outer }: Print): void {
  const r = 0.05 * m;
  context.translate(outer.x + outer.w / 2, outer.y + 0.02 * m);
  context.fillStyle = 'rgba(0, 0, 0, 0.28)';
  context.beginPath();
  context.ellipse(0.6 * r, 0.9 * r, 0.9 * r, 0.45 * r, 0.4, 0, 2 * Math.PI);
  context.fill();

  const head = context.createRadialGradient(-0.35 * r, -0.35 * r, 0.1 * r, 0, 0, r);
  head.addColorStop(0, '#ff8f8f');
  head.addColorStop(0.6, '#e53935');
  head.addColorStop(1, '#8e1b1b');
  context.fillStyle = head;
  context.beginPath();
  context.arc(0, 0, r, 0, 2 * Math.PI);
  context.fill();

  context.fillStyle = 'rgba(255, 255, 255, 0.7)';
  context.beginPath();
  context.arc(-0.35 * r, -0.38 * r, 0.22 * r, 0, 2 * Math.PI);
  context.fill();
}

/**
 * Bends the wire as one open line, from the inner end to the outer one. About a third of its
 * height stands above the card's edge.
 */
export function paintPaperClip(context: Context, { m, outer }: Print): void {
  const w = 0.09 * m;
  const h = 0.3 * m;
  context.translate(outer.x + 0.3 * outer.w, outer.y - 0.35 * h);
  context.lineWidth = 0.012 * m;
  context.lineCap = 'round';
  context.strokeStyle = '#9aa3ad';
  context.shadowColor = 'rgba(0, 0, 0, 0.3)';
  context.shadowBlur = 0.01 * m;
  context.shadowOffsetY = 0.006 * m;
  context.beginPath();
  context.moveTo(0.22 * w, 0.72 * h);
  // `arc` joins its start to the previous point with a straight line, which draws the legs. They
  // are upright because neighbouring ends share an x: this arc ends at -0.22 * w, where the lower
  // bend starts, and that bend ends at 0.5 * w, where the outer one starts.
  context.arc(0, 0.5 * w, 0.22 * w, 0, Math.PI, true);
  context.arc(0.14 * w, 0.86 * h, 0.36 * w, Math.PI, 0, true);
  context.arc(0, 0.5 * w, 0.5 * w, 0, Math.PI, true);
  context.lineTo(-0.5 * w, 0.62 * h);
  context.stroke();
}
