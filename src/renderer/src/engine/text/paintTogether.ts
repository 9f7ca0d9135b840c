/**
 * Paints several shapes as one, on a layer of their own. Arabic letters overlap where they join: painted directly on a
 * canvas, each would show its own edge, shadow and opacity there.
 */

import { copySpacing } from './lines.ts';

export type Area = { x: number; y: number; w: number; h: number };

/** Letters at their place, ready to be painted. */
export type Lettering = {
  /** The middle of their line. */
  y: number;
  /** Returns the area of the letters without their look. */
  ink(): Area;
  /** Fills or strokes the letters with the context's colours. */
  paint(context: CanvasRenderingContext2D, how: 'fillText' | 'strokeText'): void;
  /** The final fill, over everything behind the letters. Only for letters in several colours. */
  fill?(context: CanvasRenderingContext2D): void;
};

export function expandArea({ x, y, w, h }: Area, by: number): Area {
  return { x: x - by, y: y - by, w: w + 2 * by, h: h + 2 * by };
}

/** Returns the area that contains all of these. */
export function areaAround(areas: readonly Area[]): Area {
  const x = Math.min(...areas.map((area) => area.x));
  const y = Math.min(...areas.map((area) => area.y));
  const right = Math.max(...areas.map((area) => area.x + area.w));
  const bottom = Math.max(...areas.map((area) => area.y + area.h));
  return { x, y, w: right - x, h: bottom - y };
}

/** Returns the area of a text that is drawn at (x, y). */
export function inkOf(context: CanvasRenderingContext2D, text: string, x: number, y: number): Area {
  const size = context.measureText(text);
  return {
    x: x - size.actualBoundingBoxLeft,
    y: y - size.actualBoundingBoxAscent,
    w: size.actualBoundingBoxLeft + size.actualBoundingBoxRight,
    h: size.actualBoundingBoxAscent + size.actualBoundingBoxDescent,
  };
}

/**
 * Returns the canvas pixels for each unit of the context. Shadows and shifts need it, as they ignore the context's
 * scale.
 */
export function pixelsPerUnit(context: CanvasRenderingContext2D): number {
  const { a, b } = context.getTransform();
  return Math.hypot(a, b);
}

/** Empty layers, to be used again. */
const spare: CanvasRenderingContext2D[] = [];

/**
 * Calls `paint` with an empty layer, and draws that on the context as one picture, with the context's opacity, shadow
 * and blend mode. The layer has the context's font and colours. `shifts` draws it several times, at these distances in
 * pixels. With a smaller `detail`, the layer has fewer pixels than the context.
 */
export function paintTogether(
  context: CanvasRenderingContext2D,
  area: Area,
  paint: (layer: CanvasRenderingContext2D) => void,
  { shifts = [[0, 0]], detail = 1 }: { shifts?: readonly (readonly [x: number, y: number])[]; detail?: number } = {},
): void {
  const matrix = context.getTransform();
  const { x, y, w, h } = pixelsUnder(area, matrix, context.canvas);
  if (!(w > 0 && h > 0)) return;

  const layer = spare.pop() ?? document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  layer.canvas.width = Math.ceil(w * detail);
  layer.canvas.height = Math.ceil(h * detail);
  copyPen(context, layer);
  layer.scale(detail, detail);
  layer.translate(-x, -y);
  layer.transform(matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f);
  paint(layer);

  context.save();
  context.resetTransform();
  const { width, height } = layer.canvas;
  for (const [dx, dy] of shifts) context.drawImage(layer.canvas, x + dx, y + dy, width / detail, height / detail);
  context.restore();
  layer.canvas.width = 0;
  spare.push(layer);
}

/** Returns the `detail` that is enough for a picture with this blur. */
export function detailOfBlur(context: CanvasRenderingContext2D, blur: number): number {
  return Math.min(1, 3 / (blur * pixelsPerUnit(context)));
}

/** The same with a blur, which has half the width of a shadow's blur of this size. `area` has to have room for it. */
export function paintBlurred(
  context: CanvasRenderingContext2D,
  area: Area,
  blur: number,
  paint: (layer: CanvasRenderingContext2D) => void,
): void {
  const paintSmall = (layer: CanvasRenderingContext2D) => {
    layer.filter = `blur(${blur * pixelsPerUnit(layer)}px)`;
    paintTogether(layer, area, paint);
  };
  paintTogether(context, area, paintSmall, { detail: detailOfBlur(context, blur) });
}

function copyPen(from: CanvasRenderingContext2D, to: CanvasRenderingContext2D): void {
  to.font = from.font;
  copySpacing(from, to);
  to.direction = from.direction;
  to.textAlign = from.textAlign;
  to.textBaseline = from.textBaseline;
  to.fillStyle = from.fillStyle;
  to.strokeStyle = from.strokeStyle;
  to.lineWidth = from.lineWidth;
  to.lineJoin = from.lineJoin;
}

/** Returns the whole pixels of the canvas that the area covers under the matrix. */
function pixelsUnder({ x, y, w, h }: Area, matrix: DOMMatrix, canvas: HTMLCanvasElement): Area {
  const corners = [x, x + w].flatMap((cx) => [y, y + h].map((cy) => matrix.transformPoint({ x: cx, y: cy })));
  const xs = corners.map((corner) => corner.x);
  const ys = corners.map((corner) => corner.y);
  const left = Math.max(0, Math.floor(Math.min(...xs)));
  const top = Math.max(0, Math.floor(Math.min(...ys)));
  const right = Math.min(canvas.width, Math.ceil(Math.max(...xs)));
  const bottom = Math.min(canvas.height, Math.ceil(Math.max(...ys)));
  return { x: left, y: top, w: right - left, h: bottom - top };
}
