/**
 * Stretches Arabic words by drawing out the stroke between two letters: plans which words grow, and cuts lines there.
 */

import { withNumbersInOrder } from '#shared/text/bidi.ts';
import { stretchAt, stretchPoints, type TextStretch, wordStretch } from '#shared/text/stretch.ts';
import { areaAround, inkOf, type Lettering } from './paintTogether.ts';

export type StretchWord = {
  text: string;
  /** Its place among all words of the text. */
  index: number;
  /** The place where it stretches, in code points; -1 if it can't. */
  at: number;
  chosen: boolean;
  /** The pixels by which it is longer. */
  extra: number;
};

type StretchLine = {
  words: StretchWord[];
  /** The most by which the line grows during the animation. */
  growth: number;
};

/** A place where a word can be stretched, in the picture's pixels. */
export type StretchSpot = { word: number; at: number; x: number; y: number; chosen: boolean };

/** A word that grows by less than this many pixels isn't cut. */
const UNSEEN = 0.5;
const TATWEEL = 'ـ';
/** Keeps the joined form of a letter at a cut. */
export const JOINER = '\u200d';
/** Pixels by which the drawn stroke reaches into the letters on either side. */
const OVERLAP = 0.6;

/** Plans the stretch of each word. The context has to have the text's font. */
export function planStretch(
  context: CanvasRenderingContext2D,
  lines: readonly string[],
  stretch: TextStretch,
  fontSize: number,
): StretchLine[] {
  let index = 0;
  const words = lines.map((line) =>
    line.split(' ').map((text): StretchWord => {
      const at = stretchAt(text, stretch.picks?.[index]);
      return { text, index: index++, at, chosen: false, extra: 0 };
    }),
  );

  const able = words.flat().filter((word) => word.at > 0);
  const growing = stretch.words === 'longest' ? widestWord(context, able) : able;
  // Some handwritten fonts have no such stroke, and their words would fall apart.
  const full = context.measureText(TATWEEL).width > 0 ? fontSize * stretch.amount : 0;
  growing.forEach((word, rank) => {
    word.chosen = true;
    word.extra = Math.max(0, full * wordStretch(stretch, rank, growing.length));
  });

  const overshoot = stretch.ease === 'bounce' ? 0.45 * stretch.bounce : 0;
  return words.map((line) => ({
    words: line,
    growth: line.filter((word) => word.chosen).length * full * (1 + overshoot),
  }));
}

function widestWord(context: CanvasRenderingContext2D, words: StretchWord[]): StretchWord[] {
  const widths = words.map((word) => context.measureText(word.text).width);
  return words.slice(widths.indexOf(Math.max(...widths))).slice(0, 1);
}

type Piece = {
  text: string;
  /** The distance from the line's right edge to the left end of the piece. */
  to: number;
  /** The length of the stroke to the next piece. */
  stroke: number;
};

export type CutLine = { pieces: Piece[]; spots: Omit<StretchSpot, 'y'>[]; width: number };

/**
 * Cuts a right-to-left line where its words stretch. Each cut is between two joined letters, so the pieces always
 * follow each other from right to left. The context has to have the text's font, and the line's direction: without
 * that, the joiners at the ends have no effect.
 */
export function cutLine(context: CanvasRenderingContext2D, line: string, words: readonly StretchWord[]): CutLine {
  const pieces: Piece[] = [];
  const spots: CutLine['spots'] = [];
  let start = 0;
  let from = 0;
  const pieceTo = (end: number, stroke: number): Piece => {
    const own = withNumbersInOrder(line.slice(start, end));
    const text = (start > 0 ? JOINER : '') + own + (end < line.length ? JOINER : '');
    return { text, to: from + context.measureText(text).width, stroke };
  };

  let wordStart = 0;
  for (const { text, index, at, chosen, extra } of words) {
    for (const point of stretchPoints(text)) {
      const joint = wordStart + [...text].slice(0, point).join('').length;
      const piece = pieceTo(joint, extra);
      const here = chosen && at === point;
      spots.push({ word: index, at: point, x: piece.to, chosen: here });
      if (!here || extra <= UNSEEN) continue;
      pieces.push(piece);
      start = joint;
      from = piece.to + extra;
    }
    wordStart += text.length + 1;
  }
  const last = pieceTo(line.length, 0);
  return { pieces: [...pieces, last], spots, width: last.to };
}

/** Returns the letters of a cut line whose right edge is at `right`. The context has to be set by `setTextFont`. */
export function stretchedLettering(
  context: CanvasRenderingContext2D,
  { pieces }: CutLine,
  right: number,
  y: number,
): Lettering {
  const tatweel = context.measureText(TATWEEL).width;
  const paintPieces: Lettering['paint'] = (target, how) => {
    for (const { text, to, stroke } of pieces) {
      target[how](text, right - to, y);
      if (stroke === 0) continue;
      // Enlarging a single tatweel would also enlarge its outline, so several are drawn and compressed a little.
      const count = Math.ceil(stroke / tatweel);
      target.save();
      target.translate(right - to - stroke - OVERLAP, 0);
      target.scale((stroke + 2 * OVERLAP) / (count * tatweel), 1);
      target[how](TATWEEL.repeat(count), 0, y);
      target.restore();
    }
  };
  return {
    y,
    ink: () => areaAround(pieces.map((piece) => inkOf(context, piece.text, right - piece.to, y))),
    paint(target, how) {
      paintPieces(target, how);
      if (target.shadowBlur === 0 || pieces.length === 1) return;
      // Each piece has cast a shadow on the one before, so all are painted again without.
      target.save();
      target.shadowColor = 'transparent';
      paintPieces(target, how);
      target.restore();
    },
  };
}
