/** Draws texts and titles. `text/` paints plain text, `title/` what is animated or decorated. */

import type { Size } from '#shared/geometry.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import type { Clip, Project } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type { ClipLayer } from '../frame/frame.ts';
import { drawPicture } from '../frame/picture.ts';
import { LastLook } from '../LastLook.ts';
import { layOutText, type TextLayout, textSignature } from '../text/layout.ts';
import { renderText } from '../text/renderText.ts';
import { hasPartsAnim, TitleCanvas } from '../title/TitleCanvas.ts';
import { type ClipCanvas, canvasLayer, canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { FrameSources, LayerPainter } from './kind.ts';

/** Returns the width at which the lines of a text break, in a frame of this size. */
export function maxLineWidth({ width }: Size): number {
  return 0.92 * width;
}

/** Returns the layout of a clip's text at rest, which is the same for a title. */
export function textLayout(view: Project, { text = DEFAULT_TEXT }: Clip): TextLayout {
  return layOutText(text, maxLineWidth(view));
}

/** `render` draws a clip's text, and returns whether the picture has changed. */
type TextPicture = ClipCanvas & {
  render(clip: Clip, t: number, maxWidth: number, detail: number): boolean;
};

class PlainText implements TextPicture {
  readonly canvas = document.createElement('canvas');
  width = 0;
  height = 0;
  private readonly look = new LastLook();

  render({ text = DEFAULT_TEXT }: Clip, _: number, maxWidth: number, detail: number): boolean {
    if (!this.look.changes(detail, textSignature(text, maxWidth))) return false;
    const { width, height } = renderText(text, maxWidth, detail, this.canvas);
    this.width = width;
    this.height = height;
    return true;
  }
}

/** Uploads a clip's text with its look and animation. Lines break at `maxWidth` pixels. */
export function wordsLayer(sources: FrameSources, view: Project, clip: Clip, maxWidth: number): ClipLayer {
  const { comp, cache, t } = sources;
  // Plain text isn't drawn again for every frame, so it is drawn as a title only while that is necessary.
  const whole = wholeOf(view, clip);
  const picture = canvasOf<TextPicture>(cache, clip, hasPartsAnim(whole, t) ? TitleCanvas : PlainText);
  const detail = detailOf(comp, view, clip, t, layOutText(clip.text ?? DEFAULT_TEXT, maxWidth));
  return canvasLayer(sources, clip, picture, picture.render(whole, t, maxWidth, detail));
}

export const TEXT_PAINTER: LayerPainter = {
  size: (_, view, clip) => textLayout(view, clip),
  layer: (sources, view, clip) => wordsLayer(sources, view, clip, maxLineWidth(view)),
  draw: drawPicture,
};
