/** Divides a page of a caption into the parts that it has at a moment, and paints parts on a canvas. */

import type { Caption } from '#shared/text/caption.ts';
import { captionTemplate } from '#shared/text/captionTemplates.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { newSurface, type Surface } from '../drawing/surface.ts';
import { type Area, paintTogether } from '../text/paintTogether.ts';
import { IDENTITY } from './affine.ts';
import type { PageWord } from './layout.ts';
import { CAPTION_LOOK_PAINTERS, paintAround } from './looks.ts';
import { isBesideHero, type PageNow } from './moment.ts';
import type { CaptionPart, CaptionScene } from './paint.ts';

let ruler: Surface | undefined;

/**
 * Returns the parts of a page at caption time `t`, from back to front. The opacity of the whole page isn't included.
 */
export function pageParts(
  page: PageNow,
  style: TextStyle,
  { accent, accent2, template }: Caption,
  t: number,
): CaptionPart[] {
  ruler ??= newSurface();
  setLineAlignment(ruler);
  const look = captionTemplate(template);
  const unmoved = { matrix: IDENTITY, opacity: 1 };
  const scene: CaptionScene = { ...page, ...unmoved, style, accent, accent2, context: ruler, parts: [], t };
  const { words, spoken, parts } = scene;
  if (spoken) CAPTION_LOOK_PAINTERS[look.id].behind?.(scene, spoken, t - spoken.start);
  const lay = (word: PageWord) => {
    const age = t - word.start;
    if (look.mode === 'reveal' && age < 0) return;
    if (isBesideHero(look, word)) paintAround(scene, word, age);
    else CAPTION_LOOK_PAINTERS[look.id].word(scene, word, age);
  };
  // The spoken word is in front, since it can overlap the others.
  for (const word of words) if (word !== spoken) lay(word);
  if (spoken) lay(spoken);
  return parts;
}

/** Places text by its left edge and the middle of its line. */
export function setLineAlignment(context: CanvasRenderingContext2D): void {
  context.textAlign = 'left';
  context.textBaseline = 'middle';
}

export function paintParts(context: CanvasRenderingContext2D, parts: readonly CaptionPart[]): void {
  for (const { area, paint, matrix, opacity, inside, fade } of parts) {
    context.save();
    if (inside) {
      context.beginPath();
      context.rect(inside.x, inside.y, inside.w, inside.h);
      context.clip();
    }
    context.transform(...matrix);
    context.globalAlpha = opacity;
    if (opacity === 1 && !fade) paint(context);
    else {
      const room = area();
      paintTogether(context, room, (layer) => {
        layer.save();
        paint(layer);
        layer.restore();
        if (fade) applyFade(layer, room, fade);
      });
    }
    context.restore();
  }
}

function applyFade(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: Area,
  { from, to, band }: NonNullable<CaptionPart['fade']>,
): void {
  const along = context.createLinearGradient(...from, ...to);
  along.addColorStop(0, `rgba(0,0,0,${band ? 0 : 1})`);
  if (band) along.addColorStop(0.5, `rgba(0,0,0,${band})`);
  along.addColorStop(1, 'rgba(0,0,0,0)');
  context.globalCompositeOperation = 'destination-in';
  context.fillStyle = along;
  context.fillRect(x, y, w, h);
}
