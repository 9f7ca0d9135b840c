/** Captions: each page of words comes as it is spoken. */

import type { Clip, Project } from '#shared/project.ts';
import { captionTime } from '#shared/text/caption.ts';
import { CaptionCanvas } from '../caption/CaptionCanvas.ts';
import { drawPicture } from '../frame/picture.ts';
import { canvasLayer, canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { LayerCache, LayerPainter } from './kind.ts';

export const CAPTION: LayerPainter = {
  size: (cache, view, clip) => measured(cache, view, clip),
  layer: (sources, view, clip) => {
    const { comp, cache, t } = sources;
    const picture = measured(cache, view, clip);
    // Its canvas may show another caption by now.
    if (!comp.hasTexture(clip.id)) picture.forget();
    const detail = detailOf(comp, view, clip, t, picture);
    const changed = picture.render(clip, captionTime(clip, t), view.width, detail);
    return canvasLayer(sources, clip, picture, changed);
  },
  draw: drawPicture,
};

function measured(cache: LayerCache, view: Project, clip: Clip): CaptionCanvas {
  const picture = canvasOf(cache, clip, CaptionCanvas);
  picture.measure(clip, view.width);
  return picture;
}
