/**
 * Making captions, and changing their template: what needs to know the installed fonts. Other changes are in
 * `state/text/captions.ts`.
 */

import { type Size, shorterSide } from '#shared/geometry.ts';
import { type Clip, DEFAULT_TRANSFORM, type Transform } from '#shared/project.ts';
import type { CaptionWord } from '#shared/text/caption.ts';
import { captionTemplate, defaultCaption } from '#shared/text/captionTemplates.ts';
import { splitWords } from '#shared/text/letters.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { spreadWords } from '#shared/text/wordTimes.ts';
import { defaultCaptionFont, heroFontFor } from '#window/engine/fonts.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get } from '#window/state/core.ts';
import type { CaptionPreset } from '#window/state/fields/text.ts';
import { lookFromPreset } from '#window/state/text/captions.ts';
import { addOverlay, spanOfPicked } from '#window/state/text/texts.ts';
import { editClip } from '#window/state/timeline/clips.ts';

/** Seconds that a new caption lasts. */
const NEW_LENGTH = 4;
/** Font size of a new caption, as a share of the frame's shorter side. */
const NEW_SIZE = 0.075;

/** Adds a caption over the footage, in a template's look or in one that the user saved; returns its id. */
export function addCaptionClip(template: string, content?: string, preset?: CaptionPreset): string {
  const typed = content ?? texts(get().lang)('captionSample');
  return addOverlay((frame) => {
    const duration = spanOfPicked()?.duration ?? NEW_LENGTH;
    const words = spreadWords(splitWords(typed), 0, duration);
    return { name: 'Caption', duration, ...newCaption(frame, typed, words, template, preset) };
  });
}

/** Where a new caption lies: below the centre of its frame. */
export function captionPlace({ width, height }: Size): Transform {
  return { ...DEFAULT_TRANSFORM, y: Math.round(height * (height > width ? 0.16 : 0.3)) };
}

/** The fields that make a new clip a caption. */
export function newCaption(
  { width, height }: Size,
  content: string,
  words: CaptionWord[],
  template: string,
  preset?: CaptionPreset,
) {
  const made = {
    text: { ...DEFAULT_TEXT, content, fontFamily: defaultCaptionFont() },
    caption: defaultCaption(template, words),
    transform: captionPlace({ width, height }),
  };
  styleForTemplate(made, template, Math.round(shorterSide({ width, height }) * NEW_SIZE));
  if (preset) lookFromPreset(made, preset, width, height);
  return made;
}

/** Puts the look of a template on a caption that is being made or changed. Its words, times and font stay. */
export function styleForTemplate(
  { text, caption }: Pick<Clip, 'text' | 'caption'>,
  id: string,
  fontSize: number,
): void {
  if (!text || !caption) return;
  const { color, shadow, stroke, hero } = captionTemplate(id);
  const outline = { strokeColor: '#000000', strokeWidth: Math.round(fontSize * stroke) };
  Object.assign(text, { fontSize, color, shadow, ...outline, bold: true, bgColor: null, align: 'center' });
  const { words: _, ...look } = defaultCaption(id, []);
  Object.assign(caption, { ...look, heroFont: heroFontFor(hero?.font ?? 'same') });
}

export function setCaptionTemplate(id: string, template: string): void {
  editClip(id, (clip) => clip.text && styleForTemplate(clip, template, clip.text.fontSize));
}
