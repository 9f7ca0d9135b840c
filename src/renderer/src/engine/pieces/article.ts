/** Draws clippings of a newspaper, a web page or a notebook, with a highlighter that marks some of the lines. */

import { clamp, clamp01 } from '#shared/numbers.ts';
import { type ArticleStyle, uiItems, uiStyle } from '#shared/pieces/kinds.ts';
import { highlightRuns } from '#shared/pieces/timing.ts';
import { sineHash } from '#shared/random.ts';
import {
  alpha,
  FONT,
  fillDisc,
  firstLines,
  type MgKit,
  measure,
  type PieceMoment,
  px,
  rrect,
  SERIF,
  sx,
  wrap,
  write,
} from './drawing.ts';
import { drawBoxShadow } from './shadows.ts';

type Look = {
  paper: string;
  /** The rotation of the paper, in radians. */
  turn: number;
  family: string;
  source: string;
};

const INK = '#1d1b18';
/** The paper's margin, as a share of its width. */
const PAD = 0.075;

const LOOKS: Record<ArticleStyle, Look> = {
  paper: { paper: '#f3ecdf', turn: -0.025, family: SERIF, source: '#6d655a' },
  web: { paper: '#ffffff', turn: 0, family: FONT, source: '' },
  note: { paper: '#fffdf5', turn: 0.015, family: FONT, source: '#6d655a' },
};

function styleOf({ piece }: MgKit): ArticleStyle {
  const named = uiStyle(piece) ?? '';
  return Object.hasOwn(LOOKS, named) ? (named as ArticleStyle) : 'paper';
}

/** Rotates what `paint` draws as the sheet is rotated. */
function onSheet({ ctx, x0, y0, cw, ch }: MgKit, style: ArticleStyle, paint: () => void): void {
  ctx.save();
  ctx.translate(x0 + cw / 2, y0 + ch / 2);
  ctx.rotate(LOOKS[style].turn);
  ctx.translate(-x0 - cw / 2, -y0 - ch / 2);
  paint();
  ctx.restore();
}

export function drawArticle(k: MgKit): void {
  const style = styleOf(k);
  onSheet(k, style, () => {
    const page = pageOf(k, style);
    drawSheet(k, style);
    drawHead(k, style, page);
    drawBody(k, style, page.body);
  });
}

export function articleMoment({ piece, local }: PieceMoment): number[] {
  return [...highlightRuns(piece, local).values()];
}

function drawSheet(k: MgKit, style: ArticleStyle): void {
  const { ctx, x0, y0, cw, ch } = k;
  const torn = 0.018 * cw;
  const r = (style === 'web' ? 0.04 : 0.01) * cw;
  drawBoxShadow(ctx, [x0, y0, cw, ch, r], 'rgba(0, 0, 0, 0.35)', 0.04 * cw, 0.012 * cw);
  if (style === 'paper') {
    ctx.beginPath();
    ctx.moveTo(x0, y0 + torn);
    tornEdge(ctx, x0, y0 + torn, cw, torn, 3.1, false);
    ctx.lineTo(x0 + cw, y0 + ch - torn);
    tornEdge(ctx, x0 + cw, y0 + ch - torn, -cw, torn, 7.7, true);
    ctx.closePath();
  } else {
    rrect(ctx, x0, y0, cw, ch, r);
  }
  ctx.fillStyle = LOOKS[style].paper;
  ctx.fill();
  if (style === 'web') drawWindowBar(k);
}

/** Adds a torn edge to the path; a negative width runs from right to left. */
function tornEdge(
  ctx: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  depth: number,
  seed: number,
  down: boolean,
): void {
  const steps = Math.max(12, Math.round(Math.abs(w) / (1.6 * depth)));
  for (let i = 0; i <= steps; i++) {
    const chance = Math.abs(sineHash(12.9898 * seed + 78.233 * i)) % 1;
    ctx.lineTo(x + (w * i) / steps, y + (down ? chance : -chance) * depth);
  }
}

function drawWindowBar(k: MgKit): void {
  const { ctx, x0, y0, cw, ch } = k;
  const h = 0.075 * ch;
  const r = 0.04 * cw;
  ctx.beginPath();
  ctx.roundRect(x0, y0, cw, h, [r, r, 0, 0]);
  ctx.fillStyle = '#f1f2f5';
  ctx.fill();
  for (const [i, color] of ['#ff5f57', '#febc2e', '#28c840'].entries()) {
    fillDisc(ctx, px(k, (0.045 + 0.035 * i) * cw), y0 + h / 2, 0.011 * cw, color);
  }
}

/** The heights at which the parts of the sheet start. */
type Page = {
  source: number;
  title: readonly string[];
  titleTop: number;
  titleEnd: number;
  /** Where the body begins. */
  body: number;
};

const TITLE = 0.072;
const TITLE_STEP = 1.24 * TITLE;

function pageOf({ ctx, piece, y0, cw, ch }: MgKit, style: ArticleStyle): Page {
  const pad = PAD * cw;
  const source = y0 + (style === 'web' ? 0.075 * ch + 0.8 * pad : pad);
  const titleTop = source + (piece.extra ? (style === 'paper' ? 0.08 : 0.06) * cw : 0);
  const title = firstLines(wrap(ctx, piece.title, TITLE * cw, cw - 2 * pad, 800, LOOKS[style].family), 3);
  const titleEnd = titleTop + TITLE_STEP * cw * title.length;
  return { source, title, titleTop, titleEnd, body: titleEnd + (piece.extra || piece.title ? 0.055 * cw : 0) };
}

/** The source and the headline. */
function drawHead(k: MgKit, style: ArticleStyle, { source, title, titleTop, titleEnd }: Page): void {
  const { ctx, piece, x0, cw } = k;
  const { family, source: sourceInk } = LOOKS[style];
  const pad = PAD * cw;
  const max = cw - 2 * pad;
  const rule = (y: number, thick: number, color: string) => {
    ctx.fillStyle = color;
    ctx.fillRect(x0 + pad, y, max, thick);
  };
  if (piece.extra) {
    const color = sourceInk || piece.accent;
    write(k, piece.extra, px(k, pad), source + 0.018 * cw, 0.032 * cw, color, { weight: 700, family, max });
    if (style === 'paper') rule(source + 0.05 * cw, Math.max(1.5, 0.004 * cw), INK);
  }
  const size = TITLE * cw;
  for (const [i, line] of title.entries()) {
    const middle = titleTop + TITLE_STEP * cw * i + 0.62 * size;
    write(k, line, px(k, pad), middle, size, INK, { weight: 800, family, max });
  }
  if (!piece.extra && !piece.title) return;
  if (style !== 'note') rule(titleEnd + 0.02 * cw, Math.max(1, 0.0015 * cw), 'rgba(0, 0, 0, 0.18)');
}

type BodyRow = {
  text: string;
  width: number;
  middle: number;
  /** The index of the article's line that it belongs to, and the width of that line in the rows before. */
  line: number;
  before: number;
};

type Body = {
  /** The font size. */
  size: number;
  /** The distance from one row to the next. */
  step: number;
  rows: BodyRow[];
  /** The width of each of the article's lines. */
  widths: number[];
};

/** Font sizes as shares of the card's width. Lines that would need less than the second one are wrapped instead. */
const BODY_SIZES = [0.046, 0.036, 0.031, 0.026];
const ROW = 1.75;

/** Lays out the text of the article. Sets the context's font to that of the text. */
function bodyOf({ ctx, piece, y0, cw, ch }: MgKit, style: ArticleStyle, top: number): Body {
  const { family } = LOOKS[style];
  const pad = PAD * cw;
  const max = cw - 2 * pad;
  const room = y0 + ch - pad - top;
  const lines = uiItems(piece);
  const [full, least, ...smaller] = BODY_SIZES.map((size) => size * cw) as [number, number, ...number[]];
  const widest = Math.max(1, ...lines.map((line) => measure(ctx, line, full, 500, family)));
  const whole = full * Math.min(1, max / widest);

  const wrapAt = (size: number) => lines.map((line) => wrap(ctx, line, size, max, 500, family));
  const fits = (size: number) => wrapAt(size).flat().length * ROW * size <= room;
  const size = whole >= least ? whole : ([full, least, ...smaller].find(fits) ?? smaller.at(-1)!);
  const texts = whole >= least ? lines.map((line) => [line]) : wrapAt(size);

  const count = texts.flat().length;
  // The rows are spread over the page, within limits.
  const step = clamp(room / count, ROW * size, 2.2 * size);
  const shown = Math.max(1, Math.floor(room / step + 1e-6));
  const rows: BodyRow[] = [];
  const widths = texts.map((parts, line) => {
    let before = 0;
    for (const text of parts) {
      const width = Math.min(max, measure(ctx, text, size, 500, family));
      rows.push({ text, width, middle: top + step * (rows.length + 0.5), line, before });
      before += width;
    }
    return before;
  });
  const left = rows.slice(0, shown);
  const last = left.at(-1);
  const goesOn = last && rows[shown]?.line === last.line;
  return { size, step, rows: goesOn ? left.with(-1, { ...last, text: `${last.text}…` }) : left, widths };
}

function drawBody(k: MgKit, style: ArticleStyle, top: number): void {
  const { cw } = k;
  const { size, step, rows } = bodyOf(k, style, top);
  if (style === 'note') drawRules(k, top, step);
  const options = { family: LOOKS[style].family, max: cw - 2 * PAD * cw };
  for (const { text, middle } of rows) write(k, text, px(k, PAD * cw), middle, size, INK, options);
}

/** Draws the strokes of the highlighter, which darken the paper but not the ink. */
export function drawHighlights(k: MgKit): void {
  const { piece, local, cw } = k;
  const runs = highlightRuns(piece, local);
  if (![...runs.values()].some((run) => run > 0)) return;
  const style = styleOf(k);
  const pad = PAD * cw;
  const { size, rows, widths } = bodyOf(k, style, pageOf(k, style).body);
  onSheet(k, style, () => {
    for (const { line, width, before, middle } of rows) {
      // If a line is wrapped, its rows are highlighted one after another.
      const run = clamp01(((runs.get(line) ?? 0) * widths[line]! - before) / width);
      if (run > 0) highlight(k, pad, middle, (width + 0.5 * size) * run, size);
    }
  });
}

/** Draws the ruled lines of a notebook, and the line of its margin. */
function drawRules(k: MgKit, top: number, step: number): void {
  const { ctx, x0, y0, cw, ch } = k;
  const thick = Math.max(1, 0.0015 * cw);
  ctx.fillStyle = 'rgba(80, 130, 220, 0.35)';
  for (let y = top; y < y0 + ch - 0.3 * step; y += step) ctx.fillRect(x0, y, cw, thick);
  ctx.fillStyle = 'rgba(230, 70, 70, 0.45)';
  ctx.fillRect(sx(k, 0.6 * PAD * cw, thick), y0, thick, ch);
}

/** Draws one stroke of the highlighter, which is `w` long so far. */
function highlight(k: MgKit, pad: number, middle: number, w: number, size: number): void {
  const { ctx, piece } = k;
  const x = sx(k, pad - 0.25 * size, w);
  const [top, bottom] = [middle - 0.625 * size, middle + 0.625 * size];
  ctx.save();
  ctx.globalCompositeOperation = 'multiply';
  ctx.fillStyle = alpha(piece.accent2 || '#ffe14d', 0.85);
  ctx.beginPath();
  ctx.moveTo(x, top + 0.08 * size);
  ctx.lineTo(x + w, top);
  ctx.lineTo(x + w - 0.12 * size, bottom);
  ctx.lineTo(x + 0.1 * size, bottom - 0.06 * size);
  ctx.fill();
  ctx.restore();
}
