/**
 * Draws the shadows of boxes. Blurring a large one takes longer than a frame, so each is made once, at a small size,
 * and kept.
 */

type Box = [x: number, y: number, w: number, h: number, r: number];

/** The blur in pixels of the kept image. */
const BLUR = 8;
const MOST_KEPT = 60;
const kept = new Map<string, HTMLCanvasElement>();

/** Draws the shadow of a box. Unlike the browser's own shadows, it is scaled by the canvas's transform. */
export function drawBoxShadow(
  ctx: CanvasRenderingContext2D,
  box: Box,
  color: string,
  blur: number,
  drop: number,
): void {
  const [x, y, w, h, r] = box;
  if (w < 1 || h < 1) return;
  const reach = 1.5 * blur;
  const k = Math.min(1, BLUR / blur);
  const key = [w, h, r, blur].map((length) => length.toFixed(1)).join() + color;
  let image = kept.get(key);
  if (!image) {
    if (kept.size >= MOST_KEPT) kept.clear();
    image = document.createElement('canvas');
    image.width = Math.ceil((w + 2 * reach) * k);
    image.height = Math.ceil((h + 2 * reach) * k);
    paintShadow(image, [reach, reach, w, h, r], k, blur * k, color);
    kept.set(key, image);
  }
  ctx.drawImage(image, x - reach, y - reach + drop, image.width / k, image.height / k);
}

/** Paints only the shadow: the box itself is outside of the canvas. */
function paintShadow(canvas: HTMLCanvasElement, box: Box, k: number, blur: number, color: string): void {
  const ctx = canvas.getContext('2d', { willReadFrequently: true })!;
  ctx.shadowColor = color;
  ctx.shadowBlur = blur;
  ctx.shadowOffsetX = canvas.width;
  ctx.setTransform(k, 0, 0, k, -canvas.width, 0);
  ctx.beginPath();
  ctx.roundRect(...box);
  ctx.fill();
}
