/** The looks that a caption can take. */

import type { Caption, CaptionWord } from './caption.ts';

type Look = {
  /** A page comes as a whole and its spoken word is lit, or each word comes as it is spoken. */
  mode: 'highlight' | 'reveal';
  accent: string;
  accent2: string;
  /** Whether only the first of its colours is seen. */
  oneColor?: boolean;
  maxWords: number;
  /** Width of the outline, as a share of the font size. */
  stroke?: number;
  shadow?: boolean;
  uppercase?: boolean;
  /**
   * Seconds in which a word comes in; where there are heroes, such a word. After that, nothing is drawn again: a longer
   * movement would stop halfway.
   */
  anim: number;
  /** For looks that are built around one big word, which has a line of its own. */
  hero?: {
    /** Sizes are shares of the font size: of the big word, and of the words around it. */
    scale: number;
    small: number;
    /** "script" is written by hand, "display" heavy and narrow. */
    font: 'same' | 'script' | 'display';
    /** Height of its line, as a share of what its size would take. */
    gap: number;
    /** Degrees clockwise. */
    turn?: number;
  };
};

const LOOKS = {
  pop: {
    mode: 'highlight',
    accent: '#ffe14d',
    accent2: '#000000',
    oneColor: true,
    maxWords: 3,
    stroke: 0.09,
    shadow: true,
    uppercase: true,
    anim: 0.22,
  },
  box: { mode: 'highlight', accent: '#8b5cf6', accent2: '#ffffff', maxWords: 3, shadow: true, anim: 0.14 },
  type: {
    mode: 'reveal',
    accent: '#ffd400',
    accent2: '#000000',
    oneColor: true,
    maxWords: 4,
    shadow: true,
    anim: 0.4,
  },
  blur: { mode: 'reveal', accent: '#ffc23d', accent2: '#ff7a00', maxWords: 3, shadow: true, anim: 0.36 },
  punch: { mode: 'reveal', accent: '#ffcb2e', accent2: '#ff8a00', maxWords: 3, shadow: true, anim: 0.34 },
  rise: { mode: 'reveal', accent: '#ff3340', accent2: '#6e0010', maxWords: 3, uppercase: true, anim: 0.3 },
  wipe: { mode: 'reveal', accent: '#ff2bd6', accent2: '#2b6bff', maxWords: 3, shadow: true, anim: 0.5 },
  select: { mode: 'highlight', accent: '#1f6bff', accent2: '#ffffff', maxWords: 3, shadow: true, anim: 0.2 },
  gold: {
    mode: 'reveal',
    accent: '#ffe27a',
    accent2: '#f59a00',
    maxWords: 4,
    shadow: true,
    anim: 0.4,
    hero: { scale: 1.9, small: 0.58, font: 'same', gap: 0.92 },
  },
  shine: {
    mode: 'reveal',
    accent: '#fff1c2',
    accent2: '#e8a21a',
    maxWords: 4,
    shadow: true,
    anim: 1.05,
    hero: { scale: 1.75, small: 0.6, font: 'same', gap: 0.94 },
  },
  neon: {
    mode: 'reveal',
    accent: '#ff3bd4',
    accent2: '#8a3bff',
    maxWords: 4,
    shadow: true,
    anim: 0.6,
    hero: { scale: 1.7, small: 0.6, font: 'same', gap: 0.96 },
  },
  stretch: {
    mode: 'reveal',
    accent: '#ff3ec8',
    accent2: '#7a4cff',
    maxWords: 4,
    shadow: true,
    anim: 0.85,
    hero: { scale: 1.7, small: 0.6, font: 'same', gap: 0.94 },
  },
  mix: {
    mode: 'reveal',
    accent: '#ffe08a',
    accent2: '#ff9a1f',
    maxWords: 4,
    shadow: true,
    anim: 0.5,
    hero: { scale: 2.1, small: 0.62, font: 'script', gap: 0.8 },
  },
  duo: {
    mode: 'reveal',
    accent: '#ff3b3b',
    accent2: '#ffffff',
    oneColor: true,
    maxWords: 4,
    shadow: true,
    uppercase: true,
    anim: 0.5,
    hero: { scale: 1.9, small: 0.8, font: 'script', gap: 0.72, turn: -5 },
  },
  modern: {
    mode: 'reveal',
    accent: '#ffd21f',
    accent2: '#ff9d00',
    maxWords: 4,
    shadow: true,
    uppercase: true,
    anim: 0.36,
    hero: { scale: 2.2, small: 0.52, font: 'display', gap: 0.9 },
  },
  glitch: {
    mode: 'reveal',
    accent: '#ff2b4d',
    accent2: '#22e0ff',
    maxWords: 4,
    shadow: true,
    uppercase: true,
    anim: 0.45,
    hero: { scale: 1.7, small: 0.6, font: 'same', gap: 0.94 },
  },
  stack: {
    mode: 'reveal',
    accent: '#3aa0ff',
    accent2: '#0b2a6b',
    maxWords: 3,
    shadow: true,
    uppercase: true,
    anim: 0.38,
    hero: { scale: 1.4, small: 1, font: 'same', gap: 0.95 },
  },
  outline: {
    mode: 'highlight',
    accent: '#b6ff3a',
    accent2: '#000000',
    oneColor: true,
    maxWords: 3,
    shadow: true,
    uppercase: true,
    anim: 0.18,
  },
} as const satisfies Record<string, Look>;

export type CaptionLook = keyof typeof LOOKS;
export type CaptionTemplate = Required<Omit<Look, 'hero'>> & Pick<Look, 'hero'> & { id: CaptionLook; color: string };

/** In the order of the galleries. */
export const CAPTION_TEMPLATES: readonly CaptionTemplate[] = Object.entries<Look>(LOOKS).map(([id, look]) => ({
  color: '#ffffff',
  oneColor: false,
  stroke: 0,
  shadow: false,
  uppercase: false,
  ...look,
  id: id as CaptionLook,
}));

/** A look that only a later version knows is drawn as the first one. */
export function captionTemplate(id: string): CaptionTemplate {
  return CAPTION_TEMPLATES.find((template) => template.id === id) ?? CAPTION_TEMPLATES[0]!;
}

export function defaultCaption(template: string, words: CaptionWord[]): Caption {
  const { accent, accent2, maxWords, uppercase, hero } = captionTemplate(template);
  const look = { template, accent, accent2, maxWords, uppercase, heroScale: hero?.scale ?? 1, heroFont: '' };
  return { ...look, words, shadowAsSet: true };
}

const ONCE_ALWAYS_SHADED: readonly string[] = [
  'blur',
  'rise',
  'wipe',
  'neon',
  'stretch',
  'glitch',
  'outline',
] satisfies CaptionLook[];

/** Whether a stored caption, with an outline of that width, was drawn with a shadow though that was off. */
export function wasShaded({ template, shadowAsSet }: Omit<Caption, 'words'>, outline = 0): boolean {
  return !shadowAsSet && !outline && ONCE_ALWAYS_SHADED.includes(template);
}
