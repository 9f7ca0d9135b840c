/**
 * Making texts in the look of a template: what needs to know the installed fonts. The templates themselves are in
 * `state/text/templates.ts`.
 */

import { DEFAULT_TRANSFORM } from '#shared/project.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { type TextTemplate, templateFont, templateStyle } from '#shared/text/templates.ts';
import { installed } from '#window/engine/fonts.ts';
import { get } from '#window/state/core.ts';
import { inOneStep } from '#window/state/history.ts';
import { findTemplate, used, wordsFor } from '#window/state/text/templates.ts';
import { addOverlay, sizeInFrame } from '#window/state/text/texts.ts';
import { editWhole } from '#window/state/timeline/clips.ts';
import { setClipAnim } from '#window/state/timeline/motion.ts';

/** A text style in the template's look; the rest is as in `base`. */
export function styleFromTemplate(
  template: TextTemplate,
  frameHeight: number,
  content: string,
  base: TextStyle = DEFAULT_TEXT,
): TextStyle {
  return templateStyle(template, frameHeight, templateFont(template, installed), content, base);
}

/** Adds a text over the footage in a template's look; returns its id, or null when there is no such template. */
export function addTemplateText(id: string, words?: string): string | null {
  const template = findTemplate(id);
  if (!template) return null;
  const { lang } = get();
  const { name, y, anim, duration } = template;
  const clipId = addOverlay(({ height }) => ({
    name: name[lang],
    text: styleFromTemplate(template, height, words ?? wordsFor(template, lang)),
    transform: { ...DEFAULT_TRANSFORM, y: Math.round(y * height) },
    ...(anim && { anim }),
    ...(duration && { duration }),
  }));
  used(id);
  return clipId;
}

/** Puts a template's look and motion on a text. Its words, its place and its time stay. */
export function applyTemplateTo(clipId: string, id: string): void {
  const template = findTemplate(id);
  const { project } = get();
  if (!template || !project.clips[clipId]?.text) return;
  inOneStep(() => {
    editWhole(clipId, (clip) => {
      if (!clip.text) return;
      const text = styleFromTemplate(template, project.height, clip.text.content, clip.text);
      clip.text = { ...text, fontSize: sizeInFrame(text, project) };
    });
    if (!template.anim) return;
    for (const side of ['in', 'out'] as const) setClipAnim(clipId, side, template.anim[side] ?? null);
  });
  used(id);
}
