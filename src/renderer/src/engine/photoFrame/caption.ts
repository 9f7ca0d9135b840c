/** The words under an instant photo. */

import { isRtl, splitLetters } from '#shared/text/letters.ts';
import { familyList } from '../fonts.ts';
import type { Context, Print } from './print.ts';

const HANDWRITTEN = ['Bradley Hand', 'Noteworthy'];
const INK = '#2b2a28';

/** Shares of the lower border and of the card's width. */
const SIZE = 0.34;
const WIDEST = 0.88;

export function writeCaption(context: Context, { frame, picture, outer, borders }: Print): void {
  const rtl = isRtl(frame.caption);
  const letters = splitLetters(frame.caption);
  context.font = `${rtl ? 600 : 500} ${SIZE * borders.bottom}px ${familyList(...(rtl ? [] : HANDWRITTEN))}`;
  context.direction = rtl ? 'rtl' : 'ltr';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = INK;
  while (letters.length > 1 && context.measureText(letters.join('')).width > WIDEST * outer.w) letters.pop();
  context.fillText(letters.join(''), outer.x + outer.w / 2, picture.y + picture.h + borders.bottom / 2);
}
