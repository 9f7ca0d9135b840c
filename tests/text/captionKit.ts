/** What the tests of captions use in the page. */

import { type Clip, createProject, newClip } from '#shared/project.ts';
import { CAPTION_TEMPLATES, defaultCaption } from '#shared/text/captionTemplates.ts';
import { splitWords } from '#shared/text/letters.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { CaptionCanvas } from '#window/engine/caption/CaptionCanvas.ts';
import { CaptionPicture } from '#window/engine/caption/CaptionPicture.ts';
import { Compositor } from '#window/engine/gl/Compositor.ts';
import { drawPlain } from '#window/engine/gl/passes/plain.ts';
import filmFonts from '#window/ui/filmFonts.css?inline';
import { beginFrame, readSmall, showProject } from '../gl/frameKit.ts';

export { layOutCaption } from '#window/engine/caption/layout.ts';
export { CAPTION_TEMPLATES, CaptionCanvas, CaptionPicture, Compositor };

/** Loads the fonts that ship with the program. */
export async function loadFilmFonts(): Promise<void> {
  document.head.append(Object.assign(document.createElement('style'), { textContent: filmFonts }));
  await Promise.all([...document.fonts].map((font) => font.load()));
}

/** How much each frame shows of captions that lie on one track. */
export function brightnessAt(captions: Clip[], times: number[]): number[] {
  const project = { ...createProject(), width: 320, height: 180 };
  const clips = Object.fromEntries(captions.map((clip) => [clip.id, { ...clip, trackId: project.tracks[0]!.id }]));
  const comp = beginFrame();
  return times.map((t) => {
    showProject(comp, { ...project, clips }, t);
    const pixels = readSmall(comp, 320, 180);
    return pixels.reduce((sum, red, i) => (i % 4 ? sum : sum + Math.max(red, pixels[i + 1]!, pixels[i + 2]!)), 0);
  });
}

/** Seconds that each word takes. */
export const WORD_TIME = 0.5;

/** A caption of words that follow one another, as its template wants it. */
export function captionOf(look: string, content: string, style: Partial<TextStyle> = {}): Clip {
  const template = CAPTION_TEMPLATES.find(({ id }) => id === look)!;
  const fontSize = style.fontSize ?? 81;
  const words = splitWords(content).map((text, i) => ({ text, start: i * WORD_TIME, end: (i + 1) * WORD_TIME }));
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
  new CaptionPicture().draw(comp, clip.id, clip, { t, frameWidth, detail: 1 });
  comp.gpu.into(comp.drawScene(), true);
  drawPlain(comp.gpu, comp.picture(clip.id)!);
  comp.end();
  return [still.canvas, comp.canvas].map((picture) => {
    const context = new OffscreenCanvas(width, height).getContext('2d')!;
    context.fillRect(0, 0, width, height);
    context.drawImage(picture, 0, 0);
    return context.getImageData(0, 0, width, height).data;
  });
}
