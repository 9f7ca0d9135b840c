/** Captions as pictures: laid out once, and drawn again only when something has moved. */

import type { Clip } from '#shared/project.ts';
import { type Caption, captionSpan } from '#shared/text/caption.ts';
import { captionTemplate, defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { type CaptionLayout, layOutCaption } from './layout.ts';
import { momentOf } from './moment.ts';
import { paintPage } from './page.ts';

const LONGEST_SIDE = 8192;
const MOST_PIXELS = 2 ** 24;

const NO_CAPTION = defaultCaption('', []);

let shared: CanvasRenderingContext2D | undefined;

/** What a layout is made from. */
type Given = { style: TextStyle; caption: Caption; end: number; frameWidth: number };

/**
 * The caption of one clip. A film has hundreds, so they share one canvas: the picture has to be taken from it before
 * another caption is drawn.
 */
export class CaptionCanvas {
  /** The picture's size at scale 1. */
  width = 2;
  height = 2;
  private known: { given: Given; layout: CaptionLayout } | null = null;
  private state = '';

  get canvas(): HTMLCanvasElement {
    // Not for reading: on its way to the GPU, such a canvas costs ten times what drawing it does.
    shared ??= document.createElement('canvas').getContext('2d')!;
    return shared.canvas;
  }

  /** Lays the words out, which also tells the size. */
  measure(clip: Clip, frameWidth: number): CaptionLayout {
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const given: Given = { style, caption, end: captionSpan(clip)[1], frameWidth };
    if (!this.known || !isSame(this.known.given, given)) {
      this.known = { given, layout: layOutCaption(clip, style, caption, frameWidth) };
      this.state = '';
    }
    this.known.given = given;
    const { layout } = this.known;
    this.width = layout.width;
    this.height = layout.height;
    return layout;
  }

  /** Lets the next picture be drawn, whether it has changed or not. */
  forget(): void {
    this.state = '';
  }

  /** Draws the caption as it is at caption time `t`, and answers whether that changed the picture. */
  render(clip: Clip, t: number, frameWidth: number, detail = 1): boolean {
    const layout = this.measure(clip, frameWidth);
    const { text: style = DEFAULT_TEXT, caption = NO_CAPTION } = clip;
    const { page, state: shown } = momentOf(layout, caption, t);
    const state = `${detail}|${shown}`;
    if (state === this.state) return false;
    this.state = state;

    const { width, height } = layout;
    const most = Math.min(LONGEST_SIDE / Math.max(width, height), Math.sqrt(MOST_PIXELS / (width * height)));
    const pixels = page ? Math.min(detail, most) : 0;
    const { canvas } = this;
    canvas.width = Math.max(1, Math.floor(width * pixels));
    canvas.height = Math.max(1, Math.floor(height * pixels));
    const context = canvas.getContext('2d')!;
    context.scale(canvas.width / width, canvas.height / height);
    if (page) {
      const { accent, accent2, template } = caption;
      const look = captionTemplate(template);
      paintPage({ context, style, accent, accent2, quiet: !look.shadow, t, ...page }, layout, look);
    }
    return true;
  }
}

/** A keyed size is a new record at every frame, and a clip that lies still the same one. */
function isSame(a: Given, b: Given): boolean {
  if (a.end !== b.end || a.frameWidth !== b.frameWidth) return false;
  return isEqual(a.style, b.style) && isEqual(a.caption, b.caption);
}

function isEqual(a: object, b: object): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}
