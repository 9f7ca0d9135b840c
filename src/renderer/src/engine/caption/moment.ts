/**
 * Finds the page that a caption shows at a moment, and describes its state in a text, which is the same as long as
 * nothing moves.
 */

import { clamp } from '#shared/numbers.ts';
import type { Caption } from '#shared/text/caption.ts';
import { hasPageBefore, pageAt, spokenWord } from '#shared/text/captionPages.ts';
import { type CaptionTemplate, captionTemplate } from '#shared/text/captionTemplates.ts';
import type { CaptionLayout, PageWord } from './layout.ts';

type Moment = {
  state: string;
  /** Null while no page is shown. */
  page: PageNow | null;
};

export type PageNow = {
  words: PageWord[];
  /** The word that is spoken, or was spoken last. */
  spoken: PageWord | null;
  /** For a page that appears as a whole: the progress of its growth. */
  arrived: number;
  /** A page that follows another one directly is opaque at once, so that captions don't blink. */
  opacity: number;
};

/** How long a page that is shown as a whole takes to appear, and a word beside a hero word, in seconds. */
export const PAGE_IN = 0.12;
const SMALL_IN = 0.3;
/** The state changes in steps of this part of a second. */
const STEPS = 960;
/** How often the cursor appears or disappears in a second. */
const BLINKS = 2.4;

/** `follows` is true when another caption was visible until this one began. */
export function captionMoment({ pages }: CaptionLayout, { template }: Caption, t: number, follows: boolean): Moment {
  const page = pages[pageAt(pages, t)];
  if (!page) return { state: '', page: null };
  const look = captionTemplate(template);
  const { words } = page;
  const spoken = words[spokenWord(words, { from: 0, to: words.length }, t)] ?? null;
  const arrived = look.mode === 'highlight' ? clamp((t - page.start) / PAGE_IN, 0, 1) : 1;
  const opacity = arrived === 1 || follows || hasPageBefore(pages, page.start) ? 1 : arrived;
  const ages = words.map((word) => {
    const age = t - word.start;
    return age < 0 ? 'n' : age >= wordDuration(look, word) ? 'd' : Math.round(age * STEPS);
  });
  const blink = look.id === 'type' ? blinkAt(t) : 0;
  const coming = [arrived, opacity].map((share) => Math.round(share * PAGE_IN * STEPS));
  const state = [page.from, spoken?.index, ...coming, ...ages, blink].join();
  return { state, page: { words, spoken, arrived, opacity } };
}

/** Returns how long a word takes to appear, in seconds. */
function wordDuration(look: CaptionTemplate, word: PageWord): number {
  if (look.id === 'type') return typingTime(word);
  return isBesideHero(look, word) ? SMALL_IN : look.anim;
}

/** Whether a word is one of those around the hero word. */
export function isBesideHero(look: CaptionTemplate, { hero }: PageWord): boolean {
  return !!look.hero && look.id !== 'stack' && !hero;
}

export function typingTime({ start, end }: PageWord): number {
  return clamp(0.8 * (end - start), 0.12, 0.4);
}

/** Returns 0 when the cursor is visible at caption time `t`, and 1 when it isn't. */
export function blinkAt(t: number): number {
  return Math.abs(Math.floor(t * BLINKS) % 2);
}
