/**
 * Captions: their words and when each is spoken, and the looks that the user has saved. `jobs/text/captions.ts` makes
 * new ones.
 */

import { nanoid } from 'nanoid';
import { shorterSide } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { type Caption, type CaptionWord, captionSpan, captionText } from '#shared/text/caption.ts';
import { captionTemplate } from '#shared/text/captionTemplates.ts';
import { retime } from '#shared/text/wordTimes.ts';
import { get, set } from '../core.ts';
import type { CaptionPreset } from '../fields/text.ts';
import { beforeGesture } from '../history.ts';
import { retype } from '../speech/corrections.ts';
import { editClip } from '../timeline/clips.ts';

const SMALLEST_SIZE = 12;

function editCaption(id: string, change: (caption: Caption, clip: Clip) => void, history = true): void {
  editClip(id, (clip) => clip.caption && change(clip.caption, clip), history);
}

export function updateCaption(id: string, patch: Partial<Caption>, history = true): void {
  editCaption(id, (caption) => Object.assign(caption, patch), history);
}

/**
 * Changes the text of a caption. Words that are only spelled another way keep their times, also while one is being
 * typed.
 */
export function setCaptionText(id: string, text: string, history = true): void {
  const change = (caption: Caption, clip: Clip) => {
    const { words } = beforeGesture().clips[id]?.caption ?? caption;
    caption.words = retime(words, text, ...captionSpan(clip));
    if (clip.text) clip.text.content = text;
  };
  retype(id, () => editCaption(id, change, history), history);
}

/** Replaces a caption's words. Their times are kept inside the stretch that its clip shows. */
export function setCaptionWords(id: string, words: CaptionWord[], history = true): void {
  const change = (caption: Caption, clip: Clip) => {
    const [from, to] = captionSpan(clip);
    caption.words = words.map(({ text, start, end, hero }) => ({
      text,
      start: clamp(start, from, to),
      end: clamp(end, from, to),
      ...(hero && { hero }),
    }));
    if (clip.text) clip.text.content = captionText(words);
  };
  editCaption(id, change, history);
}

/** Makes a word the big one of its page, or an ordinary one again. */
export function toggleHeroWord(id: string, index: number): void {
  editCaption(id, ({ words }) => {
    const word = words[index];
    if (word?.hero) delete word.hero;
    else if (word) word.hero = true;
  });
}

/** Saves the look of a caption for others, in frames of any size; null when the clip is no caption. */
export function saveCaptionPreset(clipId: string, name: string): CaptionPreset | null {
  const { project, captionPresets } = get();
  const { text, caption } = project.clips[clipId] ?? {};
  if (!text || !caption) return null;
  const { fontFamily, fontSize, strokeWidth, strokeColor, color, bold, italic, shadow } = text;
  const { words: _, ...look } = caption;
  const preset: CaptionPreset = {
    ...{ fontFamily, strokeColor, color, bold, italic, shadow },
    ...look,
    heroScale: look.heroScale || (captionTemplate(look.template).hero?.scale ?? 1),
    id: nanoid(8),
    name: name.trim() || 'My caption',
    size: fontSize / shorterSide(project),
    stroke: strokeWidth / fontSize,
  };
  set({ captionPresets: [...captionPresets, preset] });
  return preset;
}

export function deleteCaptionPreset(id: string): void {
  set({ captionPresets: get().captionPresets.filter((preset) => preset.id !== id) });
}

/** Puts a saved look on a clip that is being changed. Its words and their times stay. */
export function lookFromPreset(
  { text, caption }: Pick<Clip, 'text' | 'caption'>,
  preset: CaptionPreset,
  width: number,
  height: number,
): void {
  if (!text || !caption) return;
  const { id: _, name: __, size, stroke, fontFamily, strokeColor, color, bold, italic, shadow, ...look } = preset;
  const fontSize = Math.max(SMALLEST_SIZE, Math.round(shorterSide({ width, height }) * size));
  const strokeWidth = Math.round(fontSize * stroke);
  Object.assign(text, { fontFamily, strokeColor, color, bold, italic, shadow, fontSize, strokeWidth, bgColor: null });
  Object.assign(caption, look);
}

export function applyCaptionPreset(clipId: string, presetId: string): void {
  const { captionPresets, project } = get();
  const preset = captionPresets.find(({ id }) => id === presetId);
  if (preset) editClip(clipId, (clip) => lookFromPreset(clip, preset, project.width, project.height));
}
