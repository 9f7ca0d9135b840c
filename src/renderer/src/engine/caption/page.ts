/** What a page of a caption is made of at a moment, and how that is painted on a canvas. */

import type { Caption } from '#shared/text/caption.ts';
import { captionTemplate } from '#shared/text/captionTemplates.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { newSurface, type Surface } from '../drawing/surface.ts';
import { type Area, paintTogether } from '../text/together.ts';
import { UNMOVED } from './affine.ts';
import type { PlacedWord } from './layout.ts';
import { LOOKS, paintAround } from './looks.ts';
import { isBeside, type PageNow } from './moment.ts';
import type { Part, Scene } from './paint.ts';

let ruler: Surface | undefined;

/** The page's parts at caption time `t`, one over the other, once it is there as a whole. */
export function partsOf(page: PageNow, style: TextStyle, { accent, accent2, template }: Caption, t: number): Part[] {
  ruler ??= newSurface();
  standOnLine(ruler);
  const look = captionTemplate(template);
  const unmoved = { matrix: UNMOVED, opacity: 1 };
  const colors = { style, accent, accent2, quiet: !look.shadow };
  const scene: Scene = { ...page, ...unmoved, ...colors, context: ruler, parts: [], t };
  const { words, spoken, parts } = scene;
  if (spoken) LOOKS[look.id].behind?.(scene, spoken, t - spoken.start);
  const lay = (word: PlacedWord) => {
    const age = t - word.start;
    if (look.mode === 'reveal' && age < 0) return;
    if (isBeside(look, word)) paintAround(scene, word, age);
    else LOOKS[look.id].word(scene, word, age);
  };
  // The spoken word can grow over the others.
  for (const word of words) if (word !== spoken) lay(word);
  if (spoken) lay(spoken);
  return parts;
}

/** Letters are placed by their left edge and the middle of their line. */
export function standOnLine(context: CanvasRenderingContext2D): void {
  context.textAlign = 'left';
  context.textBaseline = 'middle';
}

export function paintParts(context: CanvasRenderingContext2D, parts: readonly Part[]): void {
  for (const { area, paint, matrix, opacity, inside, shown } of parts) {
    context.save();
    if (inside) {
      context.beginPath();
      context.rect(inside.x, inside.y, inside.w, inside.h);
      context.clip();
    }
    context.transform(...matrix);
    context.globalAlpha = opacity;
    if (opacity === 1 && !shown) paint(context);
    else {
      const room = area();
      paintTogether(context, room, (layer) => {
        layer.save();
        paint(layer);
        layer.restore();
        if (shown) keepShown(layer, room, shown);
      });
    }
    context.restore();
  }
}

function keepShown(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: Area,
  { from, to, band }: NonNullable<Part['shown']>,
): void {
  const along = context.createLinearGradient(...from, ...to);
  along.addColorStop(0, `rgba(0,0,0,${band ? 0 : 1})`);
  if (band) along.addColorStop(0.5, `rgba(0,0,0,${band})`);
  along.addColorStop(1, 'rgba(0,0,0,0)');
  context.globalCompositeOperation = 'destination-in';
  context.fillStyle = along;
  context.fillRect(x, y, w, h);
}
