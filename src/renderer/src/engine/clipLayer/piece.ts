/** Draws motion-graphics pieces. `pieces/` paints them. */

import { shorterSide } from '#shared/geometry.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import { drawPicture } from '../frame/picture.ts';
import { UiCanvas, uiSize } from '../pieces/UiCanvas.ts';
import { canvasLayer, canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { LayerPainter } from './kind.ts';

export const PIECE_PAINTER: LayerPainter = {
  size: (_, view, { ui }) => (ui ? uiSize(ui, shorterSide(view), view) : view),
  layer: (sources, view, clip) => {
    const { comp, cache, t } = sources;
    const { ui } = clip;
    if (!ui) return null;
    const { start, duration } = wholeOf(view, clip);
    const side = shorterSide(view);
    const picture = canvasOf(cache, clip, UiCanvas);
    const detail = detailOf(comp, view, clip, t, uiSize(ui, side, view));
    return canvasLayer(sources, clip, picture, picture.render(ui, t - start, duration, side, view, t, detail));
  },
  draw: drawPicture,
};
