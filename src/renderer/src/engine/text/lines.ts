/** A text style's words on lines, and the font they are set in. */

import { wordsToWrap } from '#shared/text/bidi.ts';
import { isRtl } from '#shared/text/letters.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { familyList } from '../fonts.ts';

export function textFont({ italic, bold, fontSize, fontFamily }: TextStyle): string {
  return `${italic ? 'italic ' : ''}${bold ? 700 : 400} ${fontSize}px ${familyList(fontFamily)}`;
}

/** None in right-to-left text: its letters must stay joined. */
export function letterSpacingPx({ spacing, fontSize, content }: TextStyle): number {
  return spacing && !isRtl(content) ? spacing * fontSize : 0;
}

/** In pixels, as it was set last: after `save`, a context no longer tells its own. */
const spacings = new WeakMap<CanvasRenderingContext2D, number>();

export function setSpacing(context: CanvasRenderingContext2D, px: number): void {
  spacings.set(context, px);
  context.letterSpacing = `${px.toFixed(2)}px`;
}

export function copySpacing(from: CanvasRenderingContext2D, to: CanvasRenderingContext2D): void {
  setSpacing(to, spacings.get(from) ?? 0);
}

/** Readies the context for text in this style, placed by its left edge and the middle of its line. */
export function setTextFont(context: CanvasRenderingContext2D, style: TextStyle): void {
  context.font = textFont(style);
  setSpacing(context, letterSpacingPx(style));
  context.textAlign = 'left';
  context.textBaseline = 'middle';
}

/**
 * Breaks the text at its line breaks, and where a line in the context's font would be wider than `maxWidth`. Tabs are
 * spaces.
 */
export function wrapText(context: CanvasRenderingContext2D, text: string, maxWidth: number): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => {
    // Tried word by word, a line of thousands of letters takes seconds.
    if (context.measureText(paragraph).width <= maxWidth) return paragraph.replaceAll('\t', ' ');
    const lines: string[] = [];
    const fits = (word: string) => context.measureText(word).width <= maxWidth;
    const [first = '', ...words] = wordsToWrap(paragraph, fits);
    let line = first;
    for (const word of words) {
      const longer = `${line} ${word}`;
      if (line !== '' && context.measureText(longer).width > maxWidth) {
        lines.push(line);
        line = word;
      } else line = longer;
    }
    return [...lines, line];
  });
}
