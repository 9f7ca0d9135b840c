/** Describes what a title shows at a moment. As long as nothing moves, the description stays the same. */

import { animProgress } from '#shared/motion/anims.ts';
import { easeOut } from '#shared/motion/easing.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { arrivedAt, MARK_GAP, MARK_IN, markedWords } from '#shared/text/extras.ts';
import { splitWords } from '#shared/text/letters.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { DECORATIONS } from './decorations.ts';
import { PARTS_ANIMS, type PartsAnimId } from './parts.ts';

export type TitleMoment = {
  /** The animation of its words, and its progress. */
  parts: { id: PartsAnimId; p: number } | null;
  /** For each marked word, how much of its mark is drawn. Marks and decorations disappear before the words do. */
  marks: number[];
  /** The seconds since the decoration has appeared. They stop when its animation has ended. */
  deco: { since: number; opacity: number } | null;
  /** How many words are coloured by the karaoke effect. A fraction means that a word is just changing its colour. */
  spoken: number;
  /** The time of the wave effect: seconds of the clip's own clock. */
  wave: number;
};

/** The seconds that a word needs to change its colour. */
const TURN = 0.12;

/** Returns the animation of a clip's words at timeline second `t`, and whether the words are leaving. */
export function partsAnimAt(
  { anim, start, duration }: Clip,
  t: number,
): (TitleMoment['parts'] & { leaving: boolean }) | null {
  const now = anim ? animProgress(anim, t - start, duration) : null;
  const id = now?.slot.id ?? '';
  return now && isParts(id) ? { id, p: now.p, leaving: now.which === 'out' } : null;
}

function isParts(id: string): id is PartsAnimId {
  return Object.hasOwn(PARTS_ANIMS, id);
}

export function titleMoment(clip: Clip, style: TextStyle, t: number): TitleMoment {
  const parts = partsAnimAt(clip, t);
  const { anim, start, duration, offset } = clip;
  const arrived = arrivedAt(anim, duration);
  const since = t - start - arrived;
  const staying = parts?.leaving ? clamp(4 * parts.p - 3, 0, 1) : 1;
  const deco = style.deco && DECORATIONS[style.deco.kind];
  return {
    parts: parts && { id: parts.id, p: parts.p },
    marks: markedWords(style).map((_, i) => staying * easeOut(clamp((since - i * MARK_GAP) / MARK_IN, 0, 1))),
    deco: deco && since > 0 && staying > 0 ? { since: Math.min(since, deco.lasts), opacity: staying } : null,
    spoken: style.karaoke ? spokenWords(style, since, duration - arrived - (anim?.out?.duration ?? 0)) : 0,
    wave: style.wave ? offset + t - start : 0,
  };
}

/** The karaoke effect: each word gets the same share of `length` seconds. */
function spokenWords({ content }: TextStyle, since: number, length: number): number {
  const words = splitWords(content).length;
  if (since <= 0 || words === 0) return 0;
  const every = Math.max(0.001, (length - 0.15) / words);
  const turn = Math.min(Math.floor(since / every), words - 1);
  return turn + clamp((since - turn * every) / TURN, 0, 1);
}
