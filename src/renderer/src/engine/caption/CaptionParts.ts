/** The caption of one clip: laid out once, and taken apart again only when something has moved. */

import { easeOut } from '#shared/motion/easing.ts';
import type { Clip } from '#shared/project.ts';
import { type Caption, captionSpan } from '#shared/text/caption.ts';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { LastLook } from '../LastLook.ts';
import { type CaptionLayout, layOutCaption, type PageWord } from './layout.ts';
import { captionMoment, type PageNow } from './moment.ts';
import { pageParts } from './page.ts';
import type { CaptionPart } from './paint.ts';

const LONGEST_SIDE = 8192;
const MOST_PIXELS = 2 ** 24;
/** Seconds after which everything that comes in is there. */
const SETTLED = 60;
/** Seconds after which all that a word is made of has begun to show. */
const BEGUN = 0.1;

const NO_CAPTION = defaultCaption('', []);

/** How a caption is looked at. */
export type CaptionView = {
  /** Caption time. */
  t: number;
  frameWidth: number;
  /** Pixels for each of the project's. */
  detail: number;
  /** Another caption was shown until this one began. */
  follows?: boolean;
  /** All words of the page are there, also those that are still to be said. */
  whole?: boolean;
};

/** What a layout is made from. */
type LayoutInput = { style: TextStyle; caption: Caption; from: number; to: number; frameWidth: number };

/** A page of a caption at one moment. */
export type ShownPage = {
  /** The same as long as its parts keep their names. */
  words: readonly PageWord[];
  parts: CaptionPart[];
  /** The parts as they will be when nothing moves any more. */
  settled: () => CaptionPart[];
  /** How much there is of the page as a whole, and how large it is about its middle. */
  opacity: number;
  scale: number;
};

/** Its size in pixels, of which there are `detail` for each of the project's. Without a page it is a single one. */
export type ShownCaption = { width: number; height: number; detail: number; page: ShownPage | null };

export class CaptionParts {
  /** The picture's size at scale 1. */
  width = 2;
  height = 2;
  private known: { given: LayoutInput; layout: CaptionLayout } | null = null;
  private readonly look = new LastLook();

  /** Lays the words out, which also tells the size. */
  measure(clip: Clip, frameWidth: number): CaptionLayout {
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const [from, to] = captionSpan(clip);
    const given: LayoutInput = { style, caption, from, to, frameWidth };
    if (!this.known || !isSame(this.known.given, given)) {
      this.known = { given, layout: layOutCaption(clip, style, caption, frameWidth) };
      this.look.forget();
    }
    this.known.given = given;
    const { layout } = this.known;
    this.width = layout.width;
    this.height = layout.height;
    return layout;
  }

  /** Lets the next picture be drawn, whether it has changed or not. */
  forget(): void {
    this.look.forget();
  }

  /** What there is to see; null when that is the same as last time. */
  change(clip: Clip, { t, frameWidth, detail, follows = false, whole = false }: CaptionView): ShownCaption | null {
    const layout = this.measure(clip, frameWidth);
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const { page, state: shown } = captionMoment(layout, caption, t, follows);
    if (!this.look.changes(detail, shown, whole)) return null;

    if (!page) return { width: 1, height: 1, detail, page };
    const { width, height } = layout;
    const most = Math.min(LONGEST_SIDE / Math.max(width, height), Math.sqrt(MOST_PIXELS / (width * height)));
    const pixels = Math.min(detail, most);
    return {
      width: Math.max(1, Math.floor(width * pixels)),
      height: Math.max(1, Math.floor(height * pixels)),
      detail: pixels,
      page: whole
        ? shownPage({ ...page, arrived: 1, opacity: 1 }, style, caption, t + SETTLED)
        : shownPage(page, style, caption, t),
    };
  }

  /** The page as it is when the next word after caption time `t` has begun. */
  coming({ text: style = DEFAULT_TEXT, caption = NO_CAPTION }: Clip, t: number): ShownPage | null {
    const { layout } = this.known ?? {};
    const nearest = layout?.pages.filter(({ end }) => end > t).slice(0, 2);
    const next = nearest?.flatMap(({ words }) => words).find(({ start }) => start > t);
    if (!layout || !next) return null;
    const then = next.start + BEGUN;
    const { page } = captionMoment(layout, caption, then, true);
    return page && shownPage(page, style, caption, then);
  }
}

function shownPage(page: PageNow, style: TextStyle, caption: Caption, t: number): ShownPage {
  const { words, arrived, opacity } = page;
  return {
    words,
    parts: pageParts(page, style, caption, t),
    settled: () => pageParts(page, style, caption, t + SETTLED),
    opacity,
    scale: 0.9 + 0.1 * easeOut(arrived),
  };
}

/** A keyed size is a new record at every frame, and a clip that lies still the same one. */
function isSame(a: LayoutInput, b: LayoutInput): boolean {
  if (a.from !== b.from || a.to !== b.to || a.frameWidth !== b.frameWidth) return false;
  return isEqual(a.style, b.style) && isEqual(a.caption, b.caption);
}

function isEqual(a: object, b: object): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}
