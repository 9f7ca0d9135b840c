/** What a text can have besides its words: marked words, a decoration, and speech styles such as karaoke and echo. */

import { autoMarkWords, markedWords } from '#shared/text/extras.ts';
import type { DecoKind, TextMarks } from '#shared/text/style.ts';
import { get } from '../core.ts';
import { type TextPatch, updateText } from './texts.ts';

/** The colour of every extra until another one is picked. */
export const EXTRA_COLOR = '#ffd400';
/** The echo and the wave of a text until they are changed. */
export const ECHO = { color: '#ff5fa2', count: 3, x: 0.04, y: 0.04 };
export const WAVE = { height: 0.12, speed: 0.8 };

/** Changes which words are marked, and how; null removes the marks. */
export function setMarks(id: string, patch: Partial<TextMarks> | null): void {
  const text = get().project.clips[id]?.text;
  if (!text) return;
  if (!patch) {
    updateText(id, { marks: null });
    return;
  }
  const marks: TextMarks = { words: [], kind: 'marker', color: EXTRA_COLOR, ...text.marks, ...patch };
  updateText(id, { marks: { ...marks, words: markedWords({ ...text, marks }) } });
}

/** Marks a word by its place in the text, or removes its mark. */
export function toggleMark(id: string, word: number): void {
  const words = get().project.clips[id]?.text?.marks?.words ?? [];
  setMarks(id, { words: words.includes(word) ? words.filter((other) => other !== word) : [...words, word] });
}

/** Marks the most important words; returns their places. */
export function autoMarks(id: string, kind?: TextMarks['kind']): number[] {
  const text = get().project.clips[id]?.text;
  if (!text) return [];
  const words = autoMarkWords(text.content);
  setMarks(id, { words, ...(kind && { kind }) });
  return words;
}

/** Adds a decoration to the text, in its last colour unless another is given; null removes it. */
export function setDeco(id: string, kind: DecoKind | null, color?: string): void {
  const before = get().project.clips[id]?.text?.deco;
  updateText(id, { deco: kind && { kind, color: color ?? before?.color ?? EXTRA_COLOR } });
}

type SpeechStyle = Pick<TextPatch, 'karaoke' | 'echo' | 'wave' | 'stack' | 'accent'>;

/** Changes the speech styles of a text; null removes one. */
export function setSpeechStyle(id: string, patch: SpeechStyle): void {
  updateText(id, patch);
}
