/**
 * The entrance animations that move a title's lines, words or letters one by one. Each returns what to paint at the
 * progress `p`. At the end of a clip they run backwards.
 */

import type { ANIM_PRESETS } from '#shared/motion/anims.ts';
import { easeOut, easeOutBack } from '#shared/motion/easing.ts';
import { clamp } from '#shared/numbers.ts';
import type { TextLine } from '../text/layout.ts';
import { lookPad } from '../text/look.ts';
import type { Group, GroupMotion } from './groups.ts';
import { letterCount, lettersOf, typedPart, type WordPiece } from './pieces.ts';

export type PartsAnimId = Extract<(typeof ANIM_PRESETS)[number], { kind: 'parts' }>['id'];

type Parts = (pieces: WordPiece[], p: number, context: CanvasRenderingContext2D) => Group[];

export const PARTS_ANIMS: Record<PartsAnimId, Parts> = {
  linesUp: byLine((q, { line }) => rise(q, line)),
  wordsUp: byWord((q, { line }) => rise(q, line)),
  lettersUp: risingLetters,
  wordsFade: byWord((q) => ({ opacity: q })),
  wordsPop: byWord(pop),
  typewriter: typeLetters,
  wipe: byLine(sweep),
  maskRise: byLine(riseBehind),
  blur: (pieces, p) => linesOf(pieces).map((group) => ({ ...group, ...focus(p, 0.35 * group.line.style.fontSize) })),
  wordsBlur: byWord((q, { line }) => focus(q, 0.3 * line.style.fontSize)),
};

export function linesOf(pieces: WordPiece[]): Group[] {
  const lines = [...new Set(pieces.map((piece) => piece.line))];
  return lines.map((line) => ({
    line,
    placed: pieces.filter((piece) => piece.line === line).map((piece) => ({ piece })),
  }));
}

/** Returns the progress of each of several parts. They start one after another, and overlap. */
function staggeredProgress(count: number, p: number): number[] {
  const stagger = count > 1 ? Math.min(0.12, 0.6 / (count - 1)) : 0;
  const span = Math.max(0.2, 1 - stagger * (count - 1));
  return Array.from({ length: count }, (_, i) => clamp((p - i * stagger) / span, 0, 1));
}

type PartMotion = (q: number, group: Group) => GroupMotion;

function byLine(motion: PartMotion): Parts {
  return (pieces, p) => {
    const lines = linesOf(pieces);
    const ways = staggeredProgress(lines.length, p);
    return lines.map((group, i) => ({ ...group, ...motion(ways[i]!, group) }));
  };
}

function byWord(motion: PartMotion): Parts {
  return (pieces, p) => {
    const ways = staggeredProgress((pieces.at(-1)?.word ?? 0) + 1, p);
    const isThere = ({ word }: WordPiece) => ways[word] === 1;
    const moving = pieces.filter((piece) => !isThere(piece)).flatMap((piece) => linesOf([piece]));
    return [
      ...linesOf(pieces.filter(isThere)),
      ...moving.map((group) => ({ ...group, ...motion(ways[group.placed[0]!.piece.word]!, group) })),
    ];
  };
}

function lineHeight({ style }: TextLine): number {
  return style.fontSize * style.lineHeight;
}

function rise(q: number, line: TextLine): GroupMotion {
  return { opacity: q, down: 0.6 * lineHeight(line) * (1 - easeOut(q)) };
}

/** Overshoots its size a little, but never so far that it touches the next word. */
function pop(q: number, { line, placed }: Group): GroupMotion {
  const scale = Math.max(0, easeOutBack(q));
  const width = placed[0]!.piece.w;
  return {
    opacity: clamp(3 * q, 0, 1),
    scale: Math.min(scale, 1 + (scale - 1) * Math.min(1, line.style.fontSize / width)),
  };
}

/** Rises from behind an edge under the line. At the end, the edge moves down, so that it doesn't cut off descenders. */
function riseBehind(q: number, { line }: Group): GroupMotion {
  if (q === 1) return {};
  const height = lineHeight(line);
  const hanging = lookPad(line.style).y + 0.3 * height;
  const open = clamp((q - 0.7) / 0.3, 0, 1);
  return { down: 1.15 * height * (1 - easeOut(q)), floor: 0.5 * height + open * hanging };
}

function focus(q: number, blur: number): GroupMotion {
  return { opacity: clamp(1.6 * q, 0, 1), blur: blur * (1 - easeOut(q)) };
}

/** Uncovers the line with a soft edge, in the reading direction. */
function sweep(q: number, { line }: Group): GroupMotion {
  const soft = line.style.fontSize;
  const far = line.w + 2 * soft;
  const edge = easeOut(q) * (far + soft);
  const from = line.x - soft;
  const veil = line.rtl
    ? [
        { x: from + far - edge, opacity: 0 },
        { x: from + far - edge + soft, opacity: 1 },
      ]
    : [
        { x: from + edge - soft, opacity: 1 },
        { x: from + edge, opacity: 0 },
      ];
  return { veil };
}

/** Letters rise one by one. They share one fade over the line, so that no letter casts a shadow on the one before. */
function risingLetters(pieces: WordPiece[], p: number, context: CanvasRenderingContext2D): Group[] {
  const letters = pieces.flatMap((piece) => lettersOf(context, piece));
  const ways = staggeredProgress(letters.length, p);
  const wayOf = new Map(letters.map((letter, i) => [letter, ways[i]!]));
  return linesOf(letters).map(({ line, placed }) => {
    const all = placed.map(({ piece }) => ({ piece, q: wayOf.get(piece)! }));
    return {
      line,
      placed: all.filter(({ q }) => q > 0).map(({ piece, q }) => ({ piece, down: rise(q, line).down })),
      veil: all
        .toSorted((a, b) => a.piece.x - b.piece.x)
        .flatMap(({ piece: { x, w }, q }) => [0.3, 0.7].map((share) => ({ x: x + share * w, opacity: q }))),
    };
  });
}

/** Letters appear one by one, each in the form that it has in the whole word. */
function typeLetters(pieces: WordPiece[], p: number, context: CanvasRenderingContext2D): Group[] {
  const counts = pieces.map(letterCount);
  let left = Math.floor(p * counts.reduce((sum, count) => sum + count, 0));
  const shown = pieces.flatMap((piece, i) => {
    const letters = left;
    left -= counts[i]!;
    if (letters <= 0) return [];
    return letters < counts[i]! ? typedPart(context, piece, letters) : piece;
  });
  return linesOf(shown);
}
