/** Draws the value graph's curve, keyframes and handles on its canvas. */

import type { Keyframe } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { token } from '../../parts/pictures/canvas.ts';
import { type GraphPart, type Scales, traceCurve } from './graph.ts';

/** Half the width of a keyframe's square, and the radius of a handle, in pixels. */
const KEY = 5;
const HANDLE = 4.5;
/** How much a part grows under the pointer. */
const GROWN = 1.5;

/** The curve is drawn in pieces of so many corners: one long path that goes up and down a thousand times is slow. */
const PIECE = 32;

type Canvas = CanvasRenderingContext2D;

type Plot = {
  clip: Clip;
  list: Keyframe[];
  scale: Scales;
  /** The drawn stretch of the lane, in pixels from time 0. */
  stretch: readonly [from: number, to: number];
  parts: readonly GraphPart[];
  /** The indices of the picked keyframes. */
  picked: ReadonlySet<number>;
  /** What the pointer is on, or has hold of. */
  over: GraphPart | undefined;
};

export function paintPlot(canvas: Canvas, { clip, list, scale, stretch, parts, picked, over }: Plot): void {
  canvas.save();
  canvas.translate(-stretch[0], 0);
  canvas.lineCap = 'round';
  canvas.lineJoin = 'round';
  canvas.lineWidth = 1.75;
  canvas.strokeStyle = token('--text-soft');
  let corners = 0;
  canvas.beginPath();
  traceCurve(clip, list, scale, stretch, (x, y) => {
    canvas.lineTo(x, y);
    corners++;
    if (corners % PIECE) return;
    canvas.stroke();
    canvas.beginPath();
    canvas.moveTo(x, y);
  });
  canvas.stroke();

  const isPicked = ({ index }: GraphPart) => picked.has(index);
  const paint = (some: readonly GraphPart[], grown = 0) => {
    paintParts(
      canvas,
      some.filter((part) => !isPicked(part)),
      token('--text-faint'),
      token('--key'),
      grown,
    );
    paintParts(canvas, some.filter(isPicked), token('--accent'), token('--accent'), grown);
  };
  paint(parts);
  if (over) paint([over], GROWN);
  canvas.restore();
}

/** All parts of one look at a time: there may be thousands. */
function paintParts(canvas: Canvas, parts: readonly GraphPart[], handle: string, key: string, grown: number): void {
  const handles = parts.filter((part) => part.side !== 'key');
  canvas.lineWidth = 1;
  canvas.strokeStyle = handle;
  canvas.beginPath();
  for (const { x, y, keyX, keyY } of handles) {
    canvas.moveTo(keyX, keyY);
    canvas.lineTo(x, y);
  }
  canvas.stroke();

  canvas.beginPath();
  for (const { x, y } of handles) {
    canvas.moveTo(x + HANDLE + grown, y);
    canvas.arc(x, y, HANDLE + grown, 0, 2 * Math.PI);
  }
  canvas.fillStyle = token('--panel');
  canvas.fill();
  canvas.stroke();

  canvas.fillStyle = key;
  const size = KEY + grown;
  for (const part of parts) if (part.side === 'key') canvas.fillRect(part.x - size, part.y - size, 2 * size, 2 * size);
}
