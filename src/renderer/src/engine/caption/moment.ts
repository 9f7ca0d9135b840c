/** What a caption shows at a moment, as a text that stays the same while nothing moves. */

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
  /** The one that is being said, or was said last. */
  spoken: PageWord | null;
  /** How far a page has grown that comes as a whole. */
  arrived: number;
  /** How much there is of it: one that takes another's place is there at once, or captions would blink. */
  opacity: number;
};

/** Seconds in which a page comes that is shown as a whole, and a word beside a hero. */
export const PAGE_IN = 0.12;
const SMALL_IN = 0.3;
/** Steps of a second that are told apart. */
const STEPS = 960;
/** How often the cursor changes, in a second. */
const BLINKS = 2.4;

/** `follows` tells that another caption was shown until this one began. */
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

/** Seconds that a word takes to come in. */
function wordDuration(look: CaptionTemplate, word: PageWord): number {
  if (look.id === 'type') return typingTime(word);
  return isBesideHero(look, word) ? SMALL_IN : look.anim;
}

/** Whether a word only stands around the hero. */
export function isBesideHero(look: CaptionTemplate, { hero }: PageWord): boolean {
  return !!look.hero && look.id !== 'stack' && !hero;
}

export function typingTime({ start, end }: PageWord): number {
  return clamp(0.8 * (end - start), 0.12, 0.4);
}

/** Whether the cursor is there at caption time `t`: 0 for yes, 1 for no. */
export function blinkAt(t: number): number {
  return Math.abs(Math.floor(t * BLINKS) % 2);
}
