/** Draws a search bar in which words are typed. */

import { startOfText } from '#shared/text/letters.ts';
import { fillBox, type MgKit, type PieceMoment, sx } from '../drawing.ts';
import { cardWidth, drawBox, drawCardBox, drawIcon, drawWords } from './parts.ts';

export function drawSearch(k: MgKit): void {
  const { ctx, piece, st, th, rtl, y0, ch } = k;
  const letters = [...piece.title];
  const done = st.typed >= letters.length;
  // `typed` counts the code points of the title, but `startOfText` is given a length in UTF-16
  // units. An emoji can be one of the first and two of the second, so the length is taken from the
  // joined letters.
  const typed = startOfText(piece.title, letters.slice(0, st.typed).join('').length);
  drawCardBox(k, { r: 0.5 });
  drawIcon(k, 'search', 0.32, 0.29, 0.42, th.sub, { width: 2.4 });
  const start = 0.94;
  const width = drawWords(k, typed, start, 0.5, 0.32, th.ink, { max: cardWidth(k) - start - 1.1 });
  // The caret stays visible during typing and blinks only afterwards. It follows the returned
  // width of the words, so it stays beside them when they are cut.
  if (!done || isCaretShown(k)) {
    const caret = Math.max(1.5, 0.03 * ch);
    fillBox(ctx, sx(k, (start + width + 0.05) * ch, caret), y0 + 0.28 * ch, caret, 0.44 * ch, 0, piece.accent);
  }

  const go = 0.64;
  const x = cardWidth(k) - 0.18 - go;
  drawBox(k, { x, y: 0.18, w: go, h: go, r: go / 2, fill: done ? piece.accent : th.soft });
  const color = done ? '#ffffff' : th.sub;
  const arrow = rtl ? 'arrow-left' : 'arrow-right';
  drawIcon(k, arrow, x + 0.22 * go, 0.18 + 0.22 * go, 0.56 * go, color, { width: 2.6 });
}

/** Whether the blinking caret is visible. It blinks only when everything is typed. */
export function isCaretShown({ local }: PieceMoment): boolean {
  // Visible and hidden for about 0.45 seconds in turn: at 0.4 seconds the floor is 0 and it shows,
  // at 0.5 it is 1 and it does not.
  return Math.floor(2.2 * local) % 2 === 0;
}
