/** Draws captions, whose words appear page by page as they are spoken. `caption/` paints them. */

import type { Clip, Project } from '#shared/project.ts';
import { captionTime } from '#shared/text/caption.ts';
import { followsCaption } from '#shared/text/lines.ts';
import { CaptionPicture } from '../caption/CaptionPicture.ts';
import { PAGE_IN } from '../caption/moment.ts';
import { drawPicture } from '../frame/picture.ts';
import { canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { LayerCache, LayerPainter } from './kind.ts';

export const CAPTION_PAINTER: LayerPainter = {
  size: (cache, view, clip) => measuredPicture(cache, view, clip),
  layer: ({ comp, cache, keep, t, later, shownWhole }, view, clip) => {
    const picture = measuredPicture(cache, view, clip);
    const { width, height } = picture;
    const key = `${clip.id}:page`;
    const said = captionTime(clip, t);
    const detail = detailOf(comp, view, clip, t, picture);
    const follows = t - clip.start < PAGE_IN && followsCaption(view, clip);
    const whole = shownWhole === clip.id;
    picture.draw(comp, key, clip, { t: said, frameWidth: view.width, detail, follows, whole });
    later?.(() => picture.paintAhead(comp, key, clip, said));
    for (const own of picture.keys) keep.add(own);
    // `tidyCache` then knows that the clip was seen.
    keep.add(clip.id);
    return { key, width, height };
  },
  draw: drawPicture,
};

function measuredPicture(cache: LayerCache, view: Project, clip: Clip): CaptionPicture {
  const picture = canvasOf(cache, clip, CaptionPicture);
  picture.measure(clip, view.width);
  return picture;
}
