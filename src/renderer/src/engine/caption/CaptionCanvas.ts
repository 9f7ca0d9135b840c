/** Paints captions on a canvas, for pictures in galleries. In frames, `CaptionPicture` draws them on the GPU. */

import type { Clip } from '#shared/project.ts';
import { paintTogether } from '../text/paintTogether.ts';
import { CaptionParts } from './CaptionParts.ts';
import { paintParts, setLineAlignment } from './page.ts';

export class CaptionCanvas extends CaptionParts {
  readonly canvas = document.createElement('canvas');

  /** Draws the caption at caption time `t`. Returns whether the picture has changed. */
  render(clip: Clip, t: number, frameWidth: number, detail = 1): boolean {
    const shown = this.change(clip, { t, frameWidth, detail });
    if (!shown) return false;
    const { canvas } = this;
    canvas.width = shown.width;
    canvas.height = shown.height;
    const context = canvas.getContext('2d')!;
    if (!shown.page) return true;
    const { parts, opacity, scale } = shown.page;
    setLineAlignment(context);
    context.scale(shown.detail, shown.detail);
    if (scale === 1) {
      paintParts(context, parts);
      return true;
    }
    const { width, height } = this;
    context.globalAlpha = opacity;
    context.translate(width / 2, height / 2);
    context.scale(scale, scale);
    context.translate(-width / 2, -height / 2);
    paintTogether(context, { x: 0, y: 0, w: width, h: height }, (layer) => paintParts(layer, parts));
    return true;
  }
}
