/** Letters of which only the outline shows. */

import { expandArea, type Lettering, paintTogether, pixelsPerUnit } from './paintTogether.ts';

const DIRECTIONS = [0, 1, 2, 3, 4, 5, 6, 7].map((eighth) => (eighth * Math.PI) / 4);

/**
 * Strokes joined letters, `width` to each side of their edges. Where they overlap they have edges inside each other, so
 * only what has the outside of the word within reach is kept.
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
