/** Draws 3D titles. The distance field of their letters is made again only when the words or their font change. */

import { wholeOf } from '#shared/layers/whole.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import type { ClipLayer } from '../frame/frame.ts';
import { drawPersonOver } from '../frame/person.ts';
import { text3d } from '../gl/passes/text3d.ts';
import { fieldSignature, plainLetters, type TextField, textField } from '../text/distanceField.ts';
import { layOutText } from '../text/layout.ts';
import type { LayerPainter } from './kind.ts';
import { maxLineWidth } from './text.ts';

type SolidLayer = ClipLayer & { fieldScale: number };

/** Keeps the distance field of a clip's letters. */
class Letters {
  field: TextField | null = null;

  /** Returns the distance field of the words: the same one until they change. */
  measure(style: TextStyle, maxWidth: number): TextField {
    const isNew = this.field?.signature !== fieldSignature(style, maxWidth);
    if (isNew || !this.field) this.field = textField(style, maxWidth);
    return this.field;
  }
}

export const TEXT3D_PAINTER: LayerPainter<SolidLayer> = {
  size: (_, view, { text = DEFAULT_TEXT }) => layOutText(plainLetters(text), maxLineWidth(view)),
  layer: ({ comp, cache, keep }, view, { id: key, text = DEFAULT_TEXT }) => {
    const known = cache.get(key);
    const letters = known instanceof Letters ? known : new Letters();
    cache.set(key, letters);
    const before = letters.field;
    const field = letters.measure(text, maxLineWidth(view));
    if (field !== before || !comp.hasTexture(key)) comp.uploadField(key, field.w, field.h, field.data);
    keep.add(key);
    return { key, width: field.width, height: field.height, fieldScale: field.scale };
  },
  draw: (frame, clip, layer) => {
    const { comp, project, t } = frame;
    const { text3d: look, text = DEFAULT_TEXT } = clip;
    if (!layer || !look) return false;
    const { x, y, scale, rotation, opacity } = placed(project, clip, t);
    const { start, offset } = wholeOf(project, clip);
    const time = Math.max(0, t - start + offset);
    text3d(comp, { ...layer, x, y, scale, rotation, opacity, time, look, fontSize: text.fontSize });
    drawPersonOver(frame, clip);
    return true;
  },
};
