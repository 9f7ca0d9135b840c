/** Sets the font of a text style on a canvas, and breaks text into lines. */

import { wordsToWrap } from '#shared/text/bidi.ts';
import { isRtl } from '#shared/text/letters.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { familyList } from '../fonts.ts';

export function textFont({ italic, bold, fontSize, fontFamily }: TextStyle): string {
  return `${italic ? 'italic ' : ''}${bold ? 700 : 400} ${fontSize}px ${familyList(fontFamily)}`;
}

/** Returns the letter spacing in pixels. It is 0 in right-to-left text, whose letters must stay joined. */
export function letterSpacingPx({ spacing, fontSize, content }: TextStyle): number {
  return spacing && !isRtl(content) ? spacing * fontSize : 0;
}

/** The letter spacing that was set last, in pixels. After `save`, it can't be read from the context. */
const spacings = new WeakMap<CanvasRenderingContext2D, number>();

function setSpacing(context: CanvasRenderingContext2D, px: number): void {
  spacings.set(context, px);
  context.letterSpacing = `${px.toFixed(2)}px`;
}

export function copySpacing(from: CanvasRenderingContext2D, to: CanvasRenderingContext2D): void {
  setSpacing(to, spacings.get(from) ?? 0);
}

/** Sets the context's font to that of a style. Text is then placed by its left edge and the middle of its line. */
export function setTextFont(context: CanvasRenderingContext2D, style: TextStyle): void {
  context.font = textFont(style);
  setSpacing(context, letterSpacingPx(style));
  context.textAlign = 'left';
  context.textBaseline = 'middle';
}

/** Breaks a text into lines that are no wider than `maxWidth` in the context's font. Tabs become spaces. */
export function wrapText(context: CanvasRenderingContext2D, text: string, maxWidth: number): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => {
    // Measuring a line of thousands of letters word by word takes seconds.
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
