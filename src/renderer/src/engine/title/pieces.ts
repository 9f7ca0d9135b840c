/**
 * Divides a title into words or letters that can move separately. Each keeps its place in the line and its form: joined
 * letters are never separated.
 */

import { visualRuns } from '#shared/text/bidi.ts';
import { splitLetters } from '#shared/text/letters.ts';
import type { TextLayout, TextLine } from '../text/layout.ts';
import { setTextFont } from '../text/lines.ts';
import { type Area, areaAround, inkOf, type Lettering } from '../text/paintTogether.ts';
import { type CutLine, cutLine, JOINER, type StretchWord, stretchedLettering } from '../text/stretching.ts';

/** Letters with one reading direction. */
type Run = { cut: CutLine; right: number; rtl: boolean };

export type WordPiece = {
  line: TextLine;
  /** The index of its word in the whole text. */
  word: number;
  /** In reading order. */
  runs: Run[];
  x: number;
  w: number;
};

/**
 * Returns the words of a text in reading order. If a word has letters of both directions, other words can be drawn
 * between its parts. Then each part is a piece of its own.
 */
export function titlePieces(context: CanvasRenderingContext2D, { lines }: TextLayout): WordPiece[] {
  const pieces: WordPiece[] = [];
  for (const line of lines) pieces.push(...piecesOfLine(context, line, (pieces.at(-1)?.word ?? -1) + 1));
  return pieces;
}

function piecesOfLine(context: CanvasRenderingContext2D, line: TextLine, firstWord: number): WordPiece[] {
  const parts: { word: number; runs: (Run & { start: number })[] }[] = [];
  setTextFont(context, line.style);
  let x = line.x;
  let last: number | null = null;
  for (const { text, start, rtl, word } of visualRuns(line.text, line.rtl)) {
    context.direction = rtl ? 'rtl' : 'ltr';
    const cut = cutLine(context, text, stretchOf(line, start, text));
    x += cut.width;
    if (word !== null && word !== last) parts.push({ word, runs: [] });
    if (word !== null) parts.at(-1)?.runs.push({ cut, right: x, rtl, start });
    last = word;
  }
  for (const { runs } of parts) runs.sort((a, b) => a.start - b.start);
  parts.sort((a, b) => a.runs[0]!.start - b.runs[0]!.start);
  return parts.map(({ word, runs }) => pieceOf(line, firstWord + word, runs));
}

function pieceOf(line: TextLine, word: number, runs: Run[]): WordPiece {
  const x = Math.min(...runs.map(({ right, cut }) => right - cut.width));
  return { line, word, runs, x, w: Math.max(...runs.map((run) => run.right)) - x };
}

/** Returns the stretch of the word that a run belongs to, counted from the run's start. */
function stretchOf({ text: line, stretch }: TextLine, start: number, text: string): StretchWord[] {
  let from = 0;
  for (const word of stretch) {
    const end = from + word.text.length;
    if (start < end) return [{ ...word, text, at: word.at - [...line.slice(from, start)].length }];
    from = end + 1;
  }
  return [];
}

/** Returns the letters of a word. A right-to-left part counts as one letter, since its letters are joined. */
export function lettersOf(context: CanvasRenderingContext2D, { line, word, runs }: WordPiece): WordPiece[] {
  setTextFont(context, line.style);
  context.direction = 'ltr';
  return runs.flatMap((run) => {
    if (run.rtl) return pieceOf(line, word, [run]);
    const whole = run.cut.pieces.map((piece) => piece.text).join('');
    const left = run.right - run.cut.width;
    let shown = '';
    return splitLetters(whole).map((letter) => {
      shown += letter;
      const right = left + context.measureText(shown).width;
      return pieceOf(line, word, [{ cut: cutLine(context, letter, []), right, rtl: false }]);
    });
  });
}

/** Returns the first letters of a word, for the typewriter. */
export function typedPart(context: CanvasRenderingContext2D, piece: WordPiece, letters: number): WordPiece {
  const runs: Run[] = [];
  let left = letters;
  setTextFont(context, piece.line.style);
  for (const { cut, right, rtl } of piece.runs) {
    context.direction = rtl ? 'rtl' : 'ltr';
    const pieces: CutLine['pieces'] = [];
    for (const part of cut.pieces) {
      const all = splitLetters(part.text);
      if (left >= all.length) pieces.push(part);
      else if (left > 0) {
        const text = all.slice(0, left).join('') + (rtl ? JOINER : '');
        // Left-to-right text keeps its left end, right-to-left text its right end.
        const to = rtl ? part.to - context.measureText(part.text).width + context.measureText(text).width : part.to;
        pieces.push({ text, to, stroke: 0 });
      }
      left -= all.length;
    }
    if (pieces.length > 0) runs.push({ cut: { ...cut, pieces }, right, rtl });
  }
  return { ...piece, runs };
}

export function letterCount({ runs }: WordPiece): number {
  return runs.flatMap((run) => run.cut.pieces).reduce((sum, piece) => sum + splitLetters(piece.text).length, 0);
}

/** A piece that is moved down by some pixels, or has another colour than its line. */
export type PlacedPiece = { piece: WordPiece; down?: number; color?: string };

/** Returns pieces of one line as letters that are painted together. Sets the context's font to that of the line. */
export function letteringOf(
  context: CanvasRenderingContext2D,
  line: TextLine,
  placed: readonly PlacedPiece[],
): Lettering {
  setTextFont(context, line.style);
  const all = placed.flatMap(({ piece, down = 0, color }) =>
    piece.runs.map(({ cut, right, rtl }) => {
      context.direction = rtl ? 'rtl' : 'ltr';
      const lettering = stretchedLettering(context, cut, right, line.y);
      const ink = lettering.ink();
      return { lettering, down, color, rtl, ink: { ...ink, y: ink.y + down } };
    }),
  );
  const paint = (target: CanvasRenderingContext2D, how: 'fillText' | 'strokeText', coloured: boolean) => {
    const { fillStyle } = target;
    for (const { lettering, down, color, rtl } of all) {
      target.direction = rtl ? 'rtl' : 'ltr';
      if (coloured) target.fillStyle = color ?? fillStyle;
      if (down !== 0) target.translate(0, down);
      lettering.paint(target, how);
      if (down !== 0) target.translate(0, -down);
    }
  };
  return {
    y: line.y,
    ink: () => areaAround(all.map((each) => each.ink)),
    paint: (target, how) => paint(target, how, false),
    ...(placed.some((each) => each.color) && { fill: (target) => paint(target, 'fillText', true) }),
  };
}

/** Returns the area of a capital letter, or of an alef, at the start of a line. */
export function capitalOf(context: CanvasRenderingContext2D, { style, x, y, rtl }: TextLine): Area {
  setTextFont(context, style);
  return inkOf(context, rtl ? 'ا' : 'H', x, y);
}
