/**
 * Lays out the caption of one clip, and divides its current page into parts. `CaptionPicture` draws them on the GPU,
 * `CaptionCanvas` on a canvas.
 */

import { isSame } from '#shared/isSame.ts';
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
/** After this many seconds, all animations have ended. */
const SETTLED = 60;
/** After this many seconds, all parts of a new word are visible. */
const BEGUN = 0.1;

const NO_CAPTION = defaultCaption('', []);

/** The moment and the size at which a caption is drawn. */
export type CaptionView = {
  /** Caption time. */
  t: number;
  frameWidth: number;
  /** Pixels for each of the project's. */
  detail: number;
  /** Another caption was shown until this one began. */
  follows?: boolean;
  /** All words of the page are shown, also those that aren't spoken yet. */
  whole?: boolean;
};

/** Everything that a layout depends on. */
type LayoutInput = { style: TextStyle; caption: Caption; from: number; to: number; frameWidth: number };

/** A page of a caption at one moment. */
export type ShownPage = {
  /** As long as this is the same list, parts with the same name look the same. */
  words: readonly PageWord[];
  parts: CaptionPart[];
  /** Returns the parts as they will be when all animations have ended. */
  settled: () => CaptionPart[];
  /** The opacity and the scale of the whole page, while it appears. */
  opacity: number;
  scale: number;
};

/** The size is in pixels, with `detail` of them for each project pixel. Without a page it is 1 × 1. */
export type ShownCaption = { width: number; height: number; detail: number; page: ShownPage | null };

export class CaptionParts {
  /** The picture's size at scale 1. */
  width = 2;
  height = 2;
  private known: { given: LayoutInput; layout: CaptionLayout } | null = null;
  private readonly look = new LastLook();

  /** Lays out the words, and updates `width` and `height`. */
  measure(clip: Clip, frameWidth: number): CaptionLayout {
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const [from, to] = captionSpan(clip);
    const given: LayoutInput = { style, caption, from, to, frameWidth };
    // A style with keyframes is a new record for every frame.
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

  /** Makes the next `change` return the caption, even if it hasn't changed. */
  forget(): void {
    this.look.forget();
  }

  /** Returns what is visible; null when that hasn't changed since the last call. */
  change(clip: Clip, { t, frameWidth, detail, follows = false, whole = false }: CaptionView): ShownCaption | null {
    const layout = this.measure(clip, frameWidth);
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const { page, state } = captionMoment(layout, caption, t, follows);
    if (!this.look.changes(detail, state, whole)) return null;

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

  /** Returns the page at the moment when the next word after caption time `t` has begun. */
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
