/** Painting a page of a caption. Its words at rest are painted once, and laid under those that move. */

import { easeOutCubic } from '#shared/motion/anims.ts';
import type { CaptionTemplate } from '#shared/text/captionTemplates.ts';
import { paintTogether } from '../text/together.ts';
import type { PlacedWord } from './layout.ts';
import { LOOKS, paintAround } from './looks.ts';
import { isBeside } from './moment.ts';
import type { Scene } from './paint.ts';

type Size = { width: number; height: number };

export function paintPage(scene: Scene, { width, height }: Size, look: CaptionTemplate): void {
  const { context, words, spoken, resting, arrived, t } = scene;
  context.textAlign = 'left';
  context.textBaseline = 'middle';
  if (arrived < 1) {
    const scale = 0.9 + 0.1 * easeOutCubic(arrived);
    context.globalAlpha = arrived;
    context.translate(width / 2, height / 2);
    context.scale(scale, scale);
    context.translate(-width / 2, -height / 2);
    const area = { x: 0, y: 0, w: width, h: height };
    const whole = { ...scene, arrived: 1, resting: [] };
    paintTogether(context, area, (layer) => paintPage({ ...whole, context: layer }, { width, height }, look));
    return;
  }
  if (spoken) LOOKS[look.id].behind?.(scene, spoken, t - spoken.start);
  if (resting.length > 0) layResting(scene, look);
  // The spoken word can grow over the others.
  const moving = words.filter((word) => word !== spoken && !resting.includes(word));
  paintWords(scene, look, spoken ? [...moving, spoken] : moving);
}

function paintWords(scene: Scene, look: CaptionTemplate, words: readonly PlacedWord[]): void {
  for (const word of words) {
    const age = scene.t - word.start;
    if (look.mode === 'reveal' && age < 0) continue;
    if (isBeside(look, word)) paintAround(scene, word, age);
    else LOOKS[look.id].word(scene, word, age);
  }
}

/** What was painted last of words at rest, and of which page. */
let kept: { context: CanvasRenderingContext2D; words: readonly PlacedWord[]; key: string } | undefined;

function layResting(scene: Scene, look: CaptionTemplate): void {
  const { context, words, spoken, resting } = scene;
  const { width, height } = context.canvas;
  const key = [width, height, spoken?.index, ...resting.map((word) => word.index)].join();
  if (kept?.words !== words || kept.key !== key) {
    const layer = kept?.context ?? document.createElement('canvas').getContext('2d')!;
    layer.canvas.width = width;
    layer.canvas.height = height;
    layer.setTransform(context.getTransform());
    layer.textAlign = 'left';
    layer.textBaseline = 'middle';
    paintWords({ ...scene, context: layer }, look, resting);
    kept = { context: layer, words, key };
  }
  context.save();
  context.resetTransform();
  context.drawImage(kept.context.canvas, 0, 0);
  context.restore();
}
