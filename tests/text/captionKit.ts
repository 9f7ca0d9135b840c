/** What the tests of captions use in the page. */

import { type Clip, newClip } from '#shared/project.ts';
import { CAPTION_TEMPLATES, defaultCaption } from '#shared/text/captionTemplates.ts';
import { splitWords } from '#shared/text/letters.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { CaptionCanvas } from '#window/engine/caption/CaptionCanvas.ts';
import { CaptionPicture } from '#window/engine/caption/CaptionPicture.ts';
import { Compositor } from '#window/engine/gl/Compositor.ts';
import { drawPlain } from '#window/engine/gl/plain.ts';

export { layOutCaption } from '#window/engine/caption/layout.ts';
export { CAPTION_TEMPLATES, CaptionCanvas, CaptionPicture, Compositor };

/** Seconds that each word takes. */
export const EVERY = 0.5;

/** A caption of words that follow one another, as its template wants it. */
export function captionOf(look: string, content: string, style: Partial<TextStyle> = {}): Clip {
  const template = CAPTION_TEMPLATES.find(({ id }) => id === look)!;
  const fontSize = style.fontSize ?? 81;
  const words = splitWords(content).map((text, i) => ({ text, start: i * EVERY, end: (i + 1) * EVERY }));
  const { color, shadow, stroke } = template;
  const text = {
    ...DEFAULT_TEXT,
    content,
    fontSize,
    color,
    shadow,
    strokeWidth: Math.round(fontSize * stroke),
    ...style,
  };
  const caption = { ...defaultCaption(look, words), maxWords: words.length };
  return newClip({ id: look, name: look, kind: 'text', trackId: 'v', start: 0, duration: 4, text, caption });
}

/** The caption's pixels over black: as a still, and as a film shows it. */
export function stillAndFilm(comp: Compositor, clip: Clip, t: number, frameWidth: number): Uint8ClampedArray[] {
  const still = new CaptionCanvas();
  still.render(clip, t, frameWidth);
  const { width, height } = still.canvas;
  comp.setSize(width, height, width, height);
  comp.begin();
  new CaptionPicture().draw(comp, clip.id, clip, t, frameWidth, 1);
  comp.gpu.into(comp.scene, true);
  drawPlain(comp.gpu, comp.picture(clip.id)!);
  comp.end();
  return [still.canvas, comp.canvas].map((picture) => {
    const context = new OffscreenCanvas(width, height).getContext('2d')!;
    context.fillRect(0, 0, width, height);
    context.drawImage(picture, 0, 0);
    return context.getImageData(0, 0, width, height).data;
  });
}
