/** Writes the words under an instant photo. */

import { clamp } from '#shared/numbers.ts';
import { withNumbersInOrder } from '#shared/text/bidi.ts';
import { isRtl } from '#shared/text/letters.ts';
import { familyList } from '../fonts.ts';
import { cutToFit, firstLines } from '../pieces/drawing.ts';
import { wrapText } from '../text/lines.ts';
import type { Context, Print } from './print.ts';

const HANDWRITTEN = ['Bradley Hand', 'Noteworthy'];
const INK = '#2b2a28';

/** Shares of the lower border and of the card's width. */
const SIZE = 0.34;
const WIDEST = 0.88;
/** Longer words shrink down to this, and then stand on two lines. */
const LEAST_SHRINK = 0.72;
const LINE = 1.15;

export function writeCaption(context: Context, { frame, picture, outer, borders }: Print): void {
  const rtl = isRtl(frame.caption);
  const max = WIDEST * outer.w;
  const setSize = (size: number) => {
    context.font = `${rtl ? 600 : 500} ${size}px ${familyList(...(rtl ? [] : HANDWRITTEN))}`;
  };
  context.direction = rtl ? 'rtl' : 'ltr';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = INK;

  let size = SIZE * borders.bottom;
  setSize(size);
  // Measured at full size, so this is the factor that would make the words fit on one line. At
  // 0.88 the type shrinks by that much; at 0.55 it stops at 0.72 and the words wrap. An empty
  // caption gives Infinity, which clamps to 1.
  const shrink = max / context.measureText(frame.caption).width;
  size *= clamp(shrink, LEAST_SHRINK, 1);
  setSize(size);
  // Wrapping measures with the context's font, so the final size must be set before this.
  const lines = shrink < LEAST_SHRINK ? firstLines(wrapText(context, frame.caption, max), 2) : [frame.caption];
  const middle = picture.y + picture.h + borders.bottom / 2;
  for (const [i, line] of lines.entries()) {
    // The 1% of slack keeps a line that was shrunk to fit exactly from being cut over rounding.
    const shown = context.measureText(line).width > 1.01 * max ? cutToFit(context, line, max) : line;
    // Centres the block on the lower border: two lines sit 0.575 of the type size above and below
    // the middle.
    const y = middle + (i - (lines.length - 1) / 2) * LINE * size;
    context.fillText(withNumbersInOrder(shown), outer.x + outer.w / 2, y);
  }
}
