/** Draws a clip's masks as one picture: white where the clip shows, transparent where it is hidden. */

import type { Mask, MaskKind, MaskOp } from '#shared/layers/mask.ts';
import { clamp } from '#shared/numbers.ts';

type Surface = OffscreenCanvasRenderingContext2D;

/** The largest feather and expansion, as shares of the layer's shorter side. */
const SOFTEST = 0.25;
const MOST_GROWN = 0.15;

const JOIN: Record<MaskOp, GlobalCompositeOperation> = {
  add: 'source-over',
  subtract: 'destination-out',
  intersect: 'destination-in',
};

/** Draws the masks on the w × h pixels of `out`. */
export function drawMasks(out: Surface, masks: readonly Mask[], w: number, h: number): void {
  out.globalCompositeOperation = 'copy';
  // If the first mask subtracts or intersects, it starts with the whole picture.
  out.fillStyle = masks[0]?.op === 'add' ? 'transparent' : 'white';
  out.fillRect(0, 0, w, h);
  for (const mask of masks) {
    const { canvas, pad } = drawMask(mask, w, h);
    out.globalCompositeOperation = JOIN[mask.op];
    out.drawImage(canvas, -pad, -pad);
  }
  out.globalCompositeOperation = 'source-over';
}

/**
 * Draws a single mask on a canvas that is `pad` pixels larger on each side, so that the layer's edges don't cut the
 * feather.
 */
function drawMask(mask: Mask, w: number, h: number): { canvas: OffscreenCanvas; pad: number } {
  const short = Math.min(w, h);
  const soft = Math.max(0, mask.feather) * SOFTEST * short;
  const grow = clamp(mask.expand, -1, 1) * MOST_GROWN * short;
  const pad = Math.ceil(soft * 1.5 + Math.abs(grow) + 4);
  const size = [w + 2 * pad, h + 2 * pad] as const;

  let drawn = scratchCanvas(0, ...size);
  drawn.translate(pad + (0.5 + mask.x) * w, pad + (0.5 + mask.y) * h);
  drawn.rotate((mask.rotation * Math.PI) / 180);
  drawn.beginPath();
  outline(drawn, mask, Math.abs(mask.w) * w, Math.abs(mask.h) * h, Math.max(w, h) * 4);
  drawn.fill();
  if (grow !== 0) {
    drawn.globalCompositeOperation = grow > 0 ? 'source-over' : 'destination-out';
    drawn.lineWidth = 2 * Math.abs(grow);
    drawn.stroke();
  }
  if (soft > 0.5) {
    const softened = scratchCanvas(1, ...size);
    softened.filter = `blur(${(soft / 2).toFixed(2)}px)`;
    softened.drawImage(drawn.canvas, 0, 0);
    drawn = softened;
  }
  if (mask.invert) {
    const inverted = scratchCanvas(2, ...size);
    inverted.fillRect(0, 0, ...size);
    inverted.globalCompositeOperation = 'destination-out';
    inverted.drawImage(drawn.canvas, 0, 0);
    drawn = inverted;
  }
  return { canvas: drawn.canvas, pad };
}

type Path = Pick<Surface, 'bezierCurveTo' | 'closePath' | 'ellipse' | 'lineTo' | 'moveTo' | 'rect' | 'roundRect'>;
type Outline = (path: Path, mask: Mask, w: number, h: number, far: number) => void;

function polygon(path: Path, points: [x: number, y: number][]): void {
  for (const [i, [x, y]] of points.entries()) {
    if (i === 0) path.moveTo(x, y);
    else path.lineTo(x, y);
  }
  path.closePath();
}

/** The inner radius of a star, as a share of its outer radius. */
const STAR_WAIST = 0.42;

const OUTLINES: Record<MaskKind, Outline> = {
  ellipse: (path, _, w, h) => path.ellipse(0, 0, Math.max(0.5, w / 2), Math.max(0.5, h / 2), 0, 0, 2 * Math.PI),
  rect: (path, { round }, w, h) => path.roundRect(-w / 2, -h / 2, w, h, (Math.min(w, h) / 2) * clamp(round, 0, 1)),
  linear: (path, _mask, _w, _h, far) => path.rect(-far, -far, 2 * far, far),
  mirror: (path, _mask, _w, h, far) => path.rect(-far, -h / 2, 2 * far, h),
  heart: (path, _, width, height) => {
    const [w, h] = [width / 2, height / 2];
    path.moveTo(0, h);
    path.bezierCurveTo(-0.15 * w, 0.72 * h, -w, 0.2 * h, -w, -0.32 * h);
    path.bezierCurveTo(-w, -0.85 * h, -0.32 * w, -1.05 * h, 0, -0.55 * h);
    path.bezierCurveTo(0.32 * w, -1.05 * h, w, -0.85 * h, w, -0.32 * h);
    path.bezierCurveTo(w, 0.2 * h, 0.15 * w, 0.72 * h, 0, h);
    path.closePath();
  },
  star: (path, _, w, h) => {
    const corners = Array.from({ length: 10 }, (_, i): [number, number] => {
      const reach = i % 2 === 0 ? 0.5 : 0.5 * STAR_WAIST;
      const angle = ((i * 36 - 90) * Math.PI) / 180;
      return [Math.cos(angle) * reach * w, Math.sin(angle) * reach * h + 0.05 * h];
    });
    polygon(path, corners);
  },
  path: (path, { points = [] }, w, h) =>
    polygon(
      path,
      points.map(([x, y]) => [x * w, y * h]),
    ),
};

/** Adds the outline of a mask of w × h pixels to the path, around its origin. Endless kinds reach `far` pixels. */
export function outline(path: Path, mask: Mask, w: number, h: number, far: number): void {
  OUTLINES[mask.kind]?.(path, mask, w, h, far);
}

const scratch: Surface[] = [];

/** Returns one of the canvases that all masks share: cleared, and set to draw in white. */
export function scratchCanvas(i: number, w: number, h: number): Surface {
  scratch[i] ??= new OffscreenCanvas(1, 1).getContext('2d')!;
  const surface = scratch[i];
  const { canvas } = surface;
  if (canvas.width !== w || canvas.height !== h) Object.assign(canvas, { width: w, height: h });
  surface.reset();
  surface.fillStyle = 'white';
  surface.strokeStyle = 'white';
  surface.lineJoin = 'round';
  return surface;
}
