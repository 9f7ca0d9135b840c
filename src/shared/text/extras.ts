/**
 * What a text can have beside its words: marked words, a decoration, and the sounds of its movement. Marks and the
 * decoration come in once the words have arrived.
 */

import { type AnimId, type AnimSlot, animPreset, type ClipAnim } from '../motion/anims.ts';
import { splitWords } from './letters.ts';
import type { DecoKind, MarkKind, TextStyle } from './style.ts';

/** Seconds. */
export const DECO_IN = 0.55;
/** Seconds that a mark takes, and after which the next one begins. */
export const MARK_IN = 0.4;
export const MARK_GAP = 0.18;
/** Seconds after which words that don't come in one by one count as there. */
const WORDS_IN = 0.15;

/** Seconds from a clip's start until its words are there. */
export function arrivedAt(anim: ClipAnim | undefined, duration: number): number {
  return anim?.in ? Math.min(anim.in.duration, 0.6 * duration) : Math.min(WORDS_IN, 0.2 * duration);
}

/** The places of a text's marked words, in its order. Words that have been typed away since count no more. */
export function markedWords({ marks, content }: TextStyle): number[] {
  if (!marks) return [];
  const { length } = splitWords(content);
  return [...new Set(marks.words)].filter((index) => index >= 0 && index < length).sort((a, b) => a - b);
}

/** Whether a text has anything that only a title shows. */
export function hasLive(style: TextStyle): boolean {
  const { deco, karaoke, echo, wave, stack, accent } = style;
  return !!(deco || karaoke || echo || wave || stack || accent) || markedWords(style).length > 0;
}

/** Words that carry a sentence without saying anything: never worth a mark. As `normalizedWord` returns them. */
const STOP_WORDS = new Set(
  [
    'في من علي الي عن مع عند بعد قبل بين زي لحد عشان علشان',
    'انا انت انتي هو هي احنا انتو هم نحن هما',
    'ده دي دول هذا هذه ذلك تلك كده هنا',
    'اللي الذي التي ما مش لا لم لن ليس غير',
    'او ثم بس لكن لو اذا ان لان يعني بقي طب كان كل قد',
    'the a an and or but of to in on at for with from by as',
    'is are was were be been am it its this that these those i you he she we they my your his her our their',
    'not no so if then than',
  ].flatMap(splitWords),
);

/** A word in small letters without vowel marks and punctuation. Arabic letters that people mix up become one. */
export function normalizedWord(word: string): string {
  const letters = word.toLowerCase().replace(/[^\p{L}\p{N}]|ـ/gu, '');
  return letters.replace(/[أإآ]/g, 'ا').replace(/ى/g, 'ي');
}

function markScore(word: string): number {
  const letters = normalizedWord(word);
  const hasDigit = /\p{N}/u.test(letters);
  if (STOP_WORDS.has(letters) || (letters.length < 2 && !hasDigit)) return -1;
  return letters.length + (hasDigit ? 100 : 0);
}

/** The places of the words worth marking: one in five, numbers before long words. */
export function autoMarkWords(content: string): number[] {
  const words = splitWords(content).map((word, index) => ({ index, worth: markScore(word) }));
  return words
    .filter((word) => word.worth > 0)
    .sort((a, b) => b.worth - a.worth || a.index - b.index)
    .slice(0, Math.max(1, Math.round(words.length / 5)))
    .map((word) => word.index)
    .sort((a, b) => a - b);
}

/** Seconds from the clip's start; the sound lasts `max` at most. */
export type PlannedSound = { sfx: string; at: number; max: number };

/** Sounds of arriving, for an animation of `d` seconds. */
const ARRIVAL_SOUNDS: Partial<Record<AnimId, (d: number) => PlannedSound>> = {
  typewriter: (d) => ({ sfx: 'typing-3s', at: 0, max: d }),
  pixels: (d) => ({ sfx: 'glitch-short', at: 0, max: d }),
  pixelate: (d) => ({ sfx: 'glitch-short', at: 0, max: d }),
  drop: (d) => ({ sfx: 'hit-thud', at: 0.7 * d, max: 0.6 }),
  pop: () => ({ sfx: 'pop-bubble', at: 0, max: 0.4 }),
  wordsPop: () => ({ sfx: 'pop-bubble', at: 0, max: 0.4 }),
  fade: softWhoosh,
  blur: softWhoosh,
  wordsBlur: softWhoosh,
  wordsFade: softWhoosh,
};

function softWhoosh(d: number): PlannedSound {
  return { sfx: 'whoosh-soft', at: 0, max: Math.max(0.5, d) };
}

const MARK_SOUNDS: Record<MarkKind, string> = {
  marker: 'marker-stroke',
  circle: 'pen-scribble',
  underline: 'pen-scribble',
  color: 'pop-tiny',
};

const DECO_SOUNDS: Record<DecoKind, string> = {
  underline: 'pen-scribble',
  circle: 'pen-scribble',
  dust: 'sparkle',
  stars: 'sparkle',
  confetti: 'pop-cork',
  sparks: 'swipe-quick',
};

/** What a text's movement sounds like, in the order in which it is heard. */
export function motionSounds(style: TextStyle, anim: ClipAnim | undefined, duration: number): PlannedSound[] {
  const { marks, deco } = style;
  const arrived = arrivedAt(anim, duration);
  const sounds = [
    ...(anim?.in ? [arrivalSound(anim.in, duration)] : []),
    ...(anim?.out ? [exitSound(anim.out, duration)] : []),
    ...markedWords(style).map((_, i) => ({ sfx: MARK_SOUNDS[marks!.kind], at: arrived + i * MARK_GAP, max: 0.5 })),
    ...(deco ? [{ sfx: DECO_SOUNDS[deco.kind], at: arrived, max: 0.75 }] : []),
  ];
  // A later version may know more kinds of marks and decorations.
  return sounds.filter(({ sfx, at }) => sfx && at < duration - 0.05).sort((a, b) => a.at - b.at);
}

function arrivalSound(slot: AnimSlot, duration: number): PlannedSound {
  const preset = animPreset(slot.id);
  const own = preset && ARRIVAL_SOUNDS[preset.id];
  if (own) return own(Math.min(slot.duration, duration));
  return preset?.kind === 'parts' ? { sfx: 'swipe-up', at: 0, max: 0.4 } : { sfx: 'whoosh-short', at: 0, max: 0.6 };
}

function exitSound(slot: AnimSlot, duration: number): PlannedSound {
  const d = Math.min(slot.duration, duration);
  return { sfx: slot.id === 'typewriter' ? 'typing-1s' : 'swipe-quick', at: duration - d, max: Math.max(0.3, d) };
}
