/** Paints Arabic letters that have only an outline. */

import { expandArea, type Lettering, paintTogether, pixelsPerUnit } from './paintTogether.ts';

const DIRECTIONS = [0, 1, 2, 3, 4, 5, 6, 7].map((eighth) => (eighth * Math.PI) / 4);

/**
 * Strokes joined letters, `width` pixels to each side of their edges. Where letters overlap, there are also edges
 * inside the word. So only those parts of the stroke are kept that are near the outside.
 */
export function strokeAround(context: CanvasRenderingContext2D, lettering: Lettering, width: number): void {
  const area = expandArea(lettering.ink(), width + 1);
  const far = width * pixelsPerUnit(context);
  const reach = DIRECTIONS.map((angle) => [Math.cos(angle) * far, Math.sin(angle) * far] as const);
  const paintOutside = (layer: CanvasRenderingContext2D) => {
    layer.fillStyle = '#000';
    layer.fillRect(area.x, area.y, area.w, area.h);
    layer.globalCompositeOperation = 'destination-out';
    lettering.paint(layer, 'fillText');
  };

  paintTogether(context, area, (outline) => {
    lettering.paint(outline, 'strokeText');
    outline.globalCompositeOperation = 'destination-in';
    paintTogether(outline, area, (near) => paintTogether(near, area, paintOutside, { shifts: reach }));
  });
}
