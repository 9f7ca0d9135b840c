/**
 * Painting several shapes as one. Arabic letters overlap where they join: painted straight on a canvas, each of them
 * would show its own edge, shadow and opacity there.
 */

import { copySpacing } from './lines.ts';

export type Area = { x: number; y: number; w: number; h: number };

/** Letters that stand where they are to be painted. */
export type Lettering = {
  /** The middle of their line. */
  y: number;
  /** The room that they take without a look. */
  ink(): Area;
  /** Fills or strokes them in the colours of the context that it is given. */
  paint(context: CanvasRenderingContext2D, how: 'fillText' | 'strokeText'): void;
  /** Fills them for good, over all that lies behind them: for letters that differ in colour. */
  fill?(context: CanvasRenderingContext2D): void;
};

export function expandArea({ x, y, w, h }: Area, by: number): Area {
  return { x: x - by, y: y - by, w: w + 2 * by, h: h + 2 * by };
}

/** The area round all of these. */
export function areaAround(areas: readonly Area[]): Area {
  const x = Math.min(...areas.map((area) => area.x));
  const y = Math.min(...areas.map((area) => area.y));
  const right = Math.max(...areas.map((area) => area.x + area.w));
  const bottom = Math.max(...areas.map((area) => area.y + area.h));
  return { x, y, w: right - x, h: bottom - y };
}

/** The room that a text takes when the context draws it there. */
export function inkOf(context: CanvasRenderingContext2D, text: string, x: number, y: number): Area {
  const size = context.measureText(text);
  return {
    x: x - size.actualBoundingBoxLeft,
    y: y - size.actualBoundingBoxAscent,
    w: size.actualBoundingBoxLeft + size.actualBoundingBoxRight,
    h: size.actualBoundingBoxAscent + size.actualBoundingBoxDescent,
  };
}

/** Canvas pixels to a unit of the context: shadows and shifts are measured in these, whatever its scale. */
export function pixelsPerUnit(context: CanvasRenderingContext2D): number {
  const { a, b } = context.getTransform();
  return Math.hypot(a, b);
}

/** Layers that wait for their next use, empty. */
const spare: CanvasRenderingContext2D[] = [];

/**
 * Lays what `paint` paints inside the area on the context, as one picture that has the context's opacity, shadow and
 * way of mixing; `shifts` lays it there several times, in pixels. The layer starts with the context's font and colours,
 * and may have fewer pixels than the context.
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

/** How finely a picture has to be painted that is blurred by this much. */
export function detailOfBlur(context: CanvasRenderingContext2D, blur: number): number {
  return Math.min(1, 3 / (blur * pixelsPerUnit(context)));
}

/** Paints the same blurred: by half of what the blur of a shadow is. The area has room for it. */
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

/** The whole pixels of the canvas that the area covers under the matrix. */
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
