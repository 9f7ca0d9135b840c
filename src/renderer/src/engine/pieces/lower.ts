/** Draws lower thirds: a person's name and role, which appear one after the other and disappear together. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { easeInOut, easeOut } from '#shared/motion/easing.ts';
import { type LowerStyle, uiSpec, uiStyle } from '#shared/pieces/kinds.ts';
import { uiState } from '#shared/pieces/state.ts';
import { lowerPhase, seg } from '#shared/pieces/timing.ts';
import { visualRuns } from '#shared/text/bidi.ts';
import { splitWords } from '#shared/text/letters.ts';
import { newSurface } from '../drawing/surface.ts';
import {
  acrossGradient,
  avatar,
  fillBox,
  fillDisc,
  fitLine,
  type MgKit,
  measure,
  mix,
  type PieceMoment,
  px,
  secondColor,
  shadowCard,
  sx,
  type WriteOptions,
  withOpacity,
  write,
} from './drawing.ts';
import { THEMES } from './themes.ts';

type Fill = string | CanvasGradient;

/** The shorter side of a frame in which words are measured. */
const SIDE = 1080;

type Card = Pick<MgKit, 'ctx' | 'piece' | 'rtl' | 'cw' | 'ch'>;

type Words = Card & {
  nameSize: number;
  roleSize: number;
  nameW: number;
  roleW: number;
  /** The width of the longer line. */
  wordsW: number;
  pad: number;
};

/** What all looks get to draw with. Horizontal places are measured from where reading starts. */
type Strap = MgKit &
  Words & {
    /** The width of the whole look. */
    width: number;
    top: number;
    /** The colours of a box, and of the letters on it. */
    box: string;
    boxInk: string;
    /** Returns the progress of a part that appears between these shares of the entrance. */
    come(from: number, to: number): number;
  };

type Look = { draw(s: Strap): void; width(words: Words): number };

const LOOKS: Record<LowerStyle, Look> = {
  bar: { draw: drawBar, width: ({ wordsW, pad }) => wordsW + 2.4 * pad },
  line: { draw: drawLine, width: ({ wordsW, pad }) => wordsW + pad },
  glass: { draw: drawGlass, width: ({ wordsW, pad }) => wordsW + 3.9 * pad },
  split: { draw: drawSplit, width: ({ nameW, roleW, pad }) => Math.max(nameW, roleW + pad) + 3 * pad },
  underline: { draw: drawUnderline, width: ({ wordsW, pad }) => wordsW + pad },
  tag: {
    draw: drawTag,
    width: ({ nameW, roleW, pad, ch }) => TAG * ch + 2.4 * pad + Math.max(0.86 * nameW, roleW),
  },
  corner: { draw: drawCorner, width: ({ wordsW, pad }) => wordsW + 3 * pad },
  ribbon: { draw: drawRibbon, width: ({ nameW, roleW, pad }) => Math.max(nameW, roleW + 1.2 * pad) + 3.2 * pad },
  news: { draw: drawNews, width: (words) => liveTag(words).w + words.wordsW + 2.4 * words.pad },
  minimal: { draw: drawMinimal, width: ({ wordsW, pad }) => wordsW + 2.1 * pad },
};

function lookOf(piece: UiPiece): Look {
  const style = uiStyle(piece) ?? '';
  return Object.hasOwn(LOOKS, style) ? LOOKS[style as LowerStyle] : LOOKS.minimal;
}

function wordsOf({ ctx, piece, rtl, cw, ch }: Card): Words {
  const [nameSize, roleSize] = [0.3 * ch, 0.17 * ch];
  const nameW = Math.min(0.86 * cw, measure(ctx, piece.title, nameSize, 800));
  const roleW = Math.min(0.86 * cw, measure(ctx, piece.text, roleSize, 600));
  return { ctx, piece, rtl, cw, ch, nameSize, roleSize, nameW, roleW, wordsW: Math.max(nameW, roleW), pad: 0.12 * ch };
}

let ruler: MgKit['ctx'] | undefined;

/** Where a lower third is on its card, without moves and shadows: shares of the card's width, from its middle. */
export function lowerPlace(piece: UiPiece): { x: number; width: number } {
  ruler ??= newSurface();
  const { w: cw, h: ch } = uiSpec(piece.kind);
  const { rtl } = uiState(piece, 0, 1);
  const words = wordsOf({ ctx: ruler, piece, rtl, cw: SIDE * cw, ch: SIDE * ch });
  const width = Math.min(1, lookOf(piece).width(words) / words.cw);
  return { x: ((rtl ? 1 : -1) * (1 - width)) / 2, width };
}

export function drawLower(k: MgKit): void {
  const { piece, local, duration, y0, ch } = k;
  const { inP, outP } = lowerPhase(piece, local, duration);
  if (inP === 0 || outP === 0 || !(piece.title || piece.text)) return;
  const out = easeInOut(outP);
  const [white, black] = ['#ffffff', '#111318'];
  const light = piece.theme === 'light';
  const [look, words] = [lookOf(piece), wordsOf(k)];
  look.draw({
    ...k,
    ...words,
    width: Math.min(k.cw, look.width(words)),
    top: y0 + 0.12 * ch,
    box: light ? white : black,
    boxInk: light ? black : white,
    come: (from, to) => Math.min(easeOut(seg(inP, from, to)), out),
  });
}

/** The picture changes during the entrance and the exit. In "news", its dot also blinks between them. */
export function lowerMoment({ piece, local, duration }: PieceMoment): unknown[] {
  const { inP, outP } = lowerPhase(piece, local, duration);
  return [inP, outP, uiStyle(piece) === 'news' && dotShines(local)];
}

type Box = { x?: number; y: number; w: number; h: number; r?: number };

function box(s: Strap, { x = 0, y, w, h, r = 0 }: Box, fill: Fill): void {
  fillBox(s.ctx, sx(s, x, w), y, w, h, r, fill);
}

/** Draws a box that grows from where reading starts. What `paint` draws ends where the box does. */
function wipe(s: Strap, place: Box, shown: number, fill: Fill, paint?: () => void): void {
  const w = place.w * shown;
  if (w < 0.5) return;
  box(s, { ...place, w }, fill);
  if (paint) showAcross(s, place.x ?? 0, w, paint);
}

/** Shows what `paint` draws from `x` on, over that width. Vowel marks can reach above the box behind their words. */
function showAcross(s: Strap, x: number, w: number, paint: () => void): void {
  const { ctx, H } = s;
  ctx.save();
  ctx.beginPath();
  ctx.rect(sx(s, x, w), 0, w, H);
  ctx.clip();
  paint();
  ctx.restore();
}

type Line = WriteOptions & { text: string; x: number; y: number; size: number; color: string };

function line(s: Strap, { text, x, y, size, color, ...options }: Line): number {
  return write(s, text, px(s, x), y, size, color, options);
}

/** Uncovers a line in the reading direction. It doesn't move. */
function reveal(s: Strap, shown: number, words: Line): void {
  const { text, x, size, weight, max = Number.POSITIVE_INFINITY } = words;
  if (shown <= 0) return;
  const w = (Math.min(max, measure(s.ctx, text, size, weight)) + size) * shown;
  showAcross(s, x - 0.2 * size, w, () => line(s, words));
}

/** Moves what `paint` draws towards the side where reading starts, by `away`. */
function slideIn(s: Strap, away: number, paint: () => void): void {
  const { ctx, rtl } = s;
  ctx.save();
  ctx.translate(rtl ? away : -away, 0);
  paint();
  ctx.restore();
}

/** Fades the edge of the layer while something slides in over it. */
function fadeStart(s: Strap, moving: number): void {
  const { ctx, rtl, x0, W, H } = s;
  if (moving <= 0) return;
  const edge = ctx.createLinearGradient(rtl ? W : 0, 0, rtl ? W - x0 : x0, 0);
  edge.addColorStop(0, `rgba(0, 0, 0, ${Math.min(1, 4 * moving)})`);
  edge.addColorStop(1, 'rgba(0, 0, 0, 0)');
  ctx.save();
  ctx.globalCompositeOperation = 'destination-out';
  ctx.fillStyle = edge;
  ctx.fillRect(rtl ? W - x0 : 0, 0, x0, H);
  ctx.restore();
}

function accentGradient(s: Strap): CanvasGradient {
  return acrossGradient(s, s.x0, s.cw, s.piece.accent, secondColor(s.piece));
}

function drawBar(s: Strap): void {
  const { piece, nameSize, roleSize, nameW, roleW, pad, top, cw, ch, come } = s;
  const [h1, h2] = [0.44 * ch, 0.28 * ch];
  const max = 0.86 * cw;
  const name = { text: piece.title, x: 1.2 * pad, y: top + h1 / 2, size: nameSize, color: '#ffffff' };
  wipe(s, { y: top, w: nameW + 2.4 * pad, h: h1, r: 0.04 * ch }, come(0, 0.45), piece.accent, () =>
    reveal(s, come(0.15, 0.6), { ...name, weight: 800, max }),
  );
  if (!piece.text) return;
  const role = { text: piece.text, x: 1.2 * pad, y: top + h1 + h2 / 2, size: roleSize, color: s.boxInk };
  wipe(s, { y: top + h1, w: roleW + 2.4 * pad, h: h2, r: 0.03 * ch }, come(0.3, 0.75), s.box, () =>
    reveal(s, come(0.45, 0.9), { ...role, weight: 600, max }),
  );
}

/** The words slide out from behind a vertical line. */
function drawLine(s: Strap): void {
  const { ctx, piece, th, y0, cw, ch, come } = s;
  const w = 0.045 * ch;
  const h = 0.8 * ch * come(0, 0.4);
  box(s, { y: y0 + 0.5 * ch - h / 2, w, h }, piece.accent);
  const slide = (text: string, y: number, size: number, color: string, weight: number, shown: number) => {
    if (shown <= 0) return;
    const x = 2.5 * w - (1 - shown) * 0.4 * cw;
    const words = { text, x, y, size, color, weight, max: 0.86 * cw, shadow: th.shade };
    showAcross(s, 1.5 * w, cw, () => withOpacity(ctx, 2 * shown, () => line(s, words)));
  };
  slide(piece.title, y0 + 0.36 * ch, s.nameSize, th.bare, 800, come(0.25, 0.7));
  slide(piece.text, y0 + 0.7 * ch, s.roleSize, mix(th.bare, piece.accent, 0.35), 600, come(0.4, 0.85));
}

function drawGlass(s: Strap): void {
  const { ctx, piece, nameSize, roleSize, width: w, pad, top, cw, ch, come } = s;
  const shown = come(0, 0.5);
  const fill = piece.theme === 'dark' ? 'rgba(20, 22, 30, 0.55)' : 'rgba(255, 255, 255, 0.22)';
  withOpacity(ctx, shown, () =>
    slideIn(s, (1 - shown) * 0.5 * ch, () => {
      shadowCard(s, sx(s, 0, w), top, w, 0.76 * ch, 0.2 * ch, fill);
      fillDisc(ctx, px(s, 1.25 * pad), top + 0.26 * ch, 0.05 * ch, piece.accent);
      const common = { x: 2.3 * pad, max: 0.8 * cw, shadow: THEMES.glass.shade };
      const name = { text: piece.title, y: top + 0.26 * ch, size: 0.92 * nameSize, weight: 800 };
      line(s, { ...common, ...name, color: '#ffffff' });
      const role = { text: piece.text, y: top + 0.55 * ch, size: roleSize };
      line(s, { ...common, ...role, color: 'rgba(255, 255, 255, 0.82)' });
    }),
  );
  fadeStart(s, 1 - shown);
}

function drawSplit(s: Strap): void {
  const { ctx, piece, th, nameSize, roleSize, nameW, roleW, pad, top, cw, ch, come } = s;
  const max = 0.86 * cw;
  const name = { y: top, w: nameW + 3 * pad, h: 0.42 * ch, r: 0.06 * ch };
  const shown = come(0, 0.5);
  withOpacity(ctx, shown, () =>
    slideIn(s, (1 - shown) * 0.3 * name.w, () => {
      box(s, name, accentGradient(s));
      const words = { text: piece.title, x: 1.5 * pad, y: top + name.h / 2, size: nameSize, color: '#ffffff' };
      line(s, { ...words, weight: 800, max });
    }),
  );
  const role = { x: pad, y: top + 0.46 * ch, w: roleW + 3 * pad, h: 0.3 * ch, r: 0.05 * ch };
  const followed = come(0.3, 0.8);
  if (piece.text) {
    withOpacity(ctx, followed, () =>
      slideIn(s, (1 - followed) * 0.3 * role.w, () => {
        box(s, role, th.card);
        const words = { text: piece.text, x: 2.5 * pad, y: role.y + role.h / 2, size: roleSize, color: th.ink };
        line(s, { ...words, weight: 600, max });
      }),
    );
  }
  fadeStart(s, 1 - Math.min(shown, followed));
}

function drawUnderline(s: Strap): void {
  const { ctx, piece, th, nameSize, roleSize, width: w, y0, cw, ch, come } = s;
  const common = { x: 0, max: 0.9 * cw, shadow: th.shade };
  const name = come(0, 0.45);
  withOpacity(ctx, name, () => {
    const y = y0 + (0.34 + (1 - name) * 0.12) * ch;
    line(s, { ...common, text: piece.title, y, size: 1.05 * nameSize, color: th.bare, weight: 800 });
  });
  wipe(s, { y: y0 + 0.56 * ch, w, h: 0.035 * ch, r: 0.02 * ch }, come(0.25, 0.7), piece.accent);
  const role = come(0.5, 0.95);
  withOpacity(ctx, role, () => {
    const y = y0 + (0.75 - (1 - role) * 0.08) * ch;
    line(s, { ...common, text: piece.text, y, size: roleSize, color: mix(th.bare, piece.accent, 0.25), weight: 600 });
  });
}

/** The height of "tag", as a share of the card's. */
const TAG = 0.62;

/** A pill grows out of the person's avatar. */
function drawTag(s: Strap): void {
  const { ctx, piece, th, nameSize, roleSize, width: full, pad, y0, ch, come } = s;
  const h = TAG * ch;
  const face = 0.8 * h;
  const grow = come(0.2, 0.65);
  const w = h + (full - h) * grow;
  const middle = y0 + ch / 2;
  withOpacity(ctx, come(0, 0.35), () => {
    shadowCard(s, sx(s, 0, w), middle - h / 2, w, h, h / 2, th.card);
    avatar(s, px(s, h / 2), middle, face / 2, piece.title, piece.accent);
    if (grow <= 0.2) return;
    const common = { x: h + 0.6 * pad, max: full - h - 1.8 * pad };
    const name = { text: piece.title, y: middle - 0.16 * h, size: 0.86 * nameSize, color: th.ink };
    showAcross(s, h, w - h, () => {
      line(s, { ...common, ...name, weight: 800 });
      line(s, { ...common, text: piece.text, y: middle + 0.2 * h, size: 0.95 * roleSize, color: th.sub });
    });
  });
}

/** A box between two corners. */
function drawCorner(s: Strap): void {
  const { ctx, piece, nameSize, roleSize, width: w, pad, top, cw, ch, come } = s;
  const light = piece.theme === 'light';
  const h = 0.76 * ch;
  withOpacity(ctx, come(0, 0.4), () =>
    box(s, { y: top, w, h }, light ? 'rgba(255, 255, 255, 0.88)' : 'rgba(12, 13, 18, 0.72)'),
  );
  const arm = 0.3 * ch * come(0.15, 0.6);
  const thick = 0.035 * ch;
  if (arm > 0.5) {
    box(s, { y: top - thick, w: arm, h: thick }, piece.accent);
    box(s, { x: -thick, y: top - thick, w: thick, h: arm }, piece.accent);
    box(s, { x: w - arm, y: top + h, w: arm, h: thick }, piece.accent);
    box(s, { x: w, y: top + h + thick - arm, w: thick, h: arm }, piece.accent);
  }
  withOpacity(ctx, come(0.35, 0.85), () => {
    const common = { x: 1.5 * pad, max: 0.86 * cw };
    const name = { text: piece.title, y: top + 0.36 * h, size: 0.95 * nameSize, weight: 800 };
    line(s, { ...common, ...name, color: light ? '#111318' : '#ffffff' });
    const role = { text: piece.text, y: top + 0.72 * h, size: roleSize, weight: 600 };
    line(s, { ...common, ...role, color: light ? piece.accent : mix(piece.accent, '#ffffff', 0.35) });
  });
}

function drawRibbon(s: Strap): void {
  const { ctx, piece, nameSize, roleSize, nameW, roleW, pad, top, cw, ch, come } = s;
  const h1 = 0.44 * ch;
  const slant = 0.35 * h1;
  const ribbon = (x: number, y: number, w: number, h: number, shown: number, fill: Fill, paint: () => void) => {
    const end = w * shown;
    if (end < 1) return;
    const above = Math.max(0, end - slant);
    ctx.beginPath();
    ctx.moveTo(px(s, x), y);
    ctx.lineTo(px(s, x + above), y);
    ctx.lineTo(px(s, x + end), y + h);
    ctx.lineTo(px(s, x), y + h);
    ctx.fillStyle = fill;
    ctx.fill();
    showAcross(s, x, above, paint);
  };
  const name = { text: piece.title, x: 1.2 * pad, y: top + h1 / 2, size: nameSize, color: '#ffffff' };
  ribbon(0, top, nameW + 3.2 * pad, h1, come(0, 0.5), accentGradient(s), () =>
    reveal(s, come(0.2, 0.6), { ...name, weight: 800, max: 0.86 * cw }),
  );
  if (!piece.text) return;
  const h2 = 0.27 * ch;
  const role = { text: piece.text, x: 2.4 * pad, y: top + h1 + h2 / 2, size: roleSize, color: s.boxInk };
  ribbon(1.4 * pad, top + h1, roleW + 3 * pad, h2, come(0.35, 0.8), s.box, () =>
    reveal(s, come(0.5, 0.95), { ...role, weight: 600, max: 0.8 * cw }),
  );
}

/** The dot of "news" blinks once a second, whatever the pace of the piece. */
function dotShines(local: number): boolean {
  return local % 1 < 0.5;
}

/** The words beside the dot of "news", and the box around both. */
function liveTag({ ctx, piece, rtl, roleSize, cw, ch }: Words): { tag: string; max: number; w: number } {
  const tag = piece.extra || (rtl ? 'مباشر' : 'LIVE');
  const max = 0.35 * cw;
  return { tag, max, w: Math.min(max, measure(ctx, tag, roleSize, 800)) + 0.32 * ch };
}

function drawNews(s: Strap): void {
  const { ctx, piece, local, nameSize, roleSize, nameW, roleW, pad, top, cw, ch, come } = s;
  const [h1, h2] = [0.44 * ch, 0.28 * ch];
  const { tag, max: tagMax, w: tagW } = liveTag(s);
  withOpacity(ctx, come(0, 0.35), () => {
    box(s, { y: top, w: tagW, h: h1, r: 0.03 * ch }, piece.accent);
    const dot = dotShines(local) ? '#ffffff' : 'rgba(255, 255, 255, 0.35)';
    fillDisc(ctx, px(s, 0.11 * ch), top + h1 / 2, 0.035 * ch, dot);
    const words = { text: tag, x: 0.19 * ch, y: top + h1 / 2, size: roleSize, color: '#ffffff' };
    line(s, { ...words, weight: 800, max: tagMax });
  });

  const max = cw - tagW - 2 * pad;
  const straps = { name: Math.min(cw - tagW, nameW + 2.4 * pad), role: Math.min(cw, tagW + roleW + 2.4 * pad) };
  const name = { text: piece.title, x: tagW + pad, y: top + h1 / 2, size: 0.9 * nameSize, color: '#111318' };
  wipe(s, { x: tagW, y: top, w: straps.name, h: h1 }, come(0.2, 0.6), '#ffffff', () =>
    reveal(s, come(0.3, 0.7), { ...name, weight: 800, max }),
  );
  if (!piece.text) return;
  const role = { text: piece.text, x: tagW + pad, y: top + h1 + h2 / 2, size: roleSize, color: '#ffffff' };
  wipe(s, { y: top + h1, w: straps.role, h: h2 }, come(0.4, 0.85), piece.accent2 || '#1b1d24', () =>
    reveal(s, come(0.55, 0.95), { ...role, weight: 600, max }),
  );
}

/** The words rise one by one beside a small square. */
function drawMinimal(s: Strap): void {
  const { ctx, piece, th, rtl, y0, cw, ch, come } = s;
  const side = 0.14 * ch;
  withOpacity(ctx, come(0, 0.3), () =>
    box(s, { y: y0 + 0.36 * ch - side / 2, w: side, h: side, r: 0.2 * side }, piece.accent),
  );
  const start = 1.8 * side;
  const rise = (text: string, y: number, wanted: number, weight: number, color: string, from: number, to: number) => {
    const { line, drawnSize: size } = fitLine(ctx, text, wanted, { weight, max: 0.94 * (cw - start) });
    const runs = visualRuns(line, rtl).map((run) => ({
      ...run,
      w: run.word === null ? 0.3 * size : measure(ctx, run.text, size, weight),
    }));
    const step = (to - from) / splitWords(line).length;
    let x = px(s, start) - (rtl ? runs.reduce((sum, { w }) => sum + w, 0) : 0);
    for (const { text, word, rtl, w } of runs) {
      const middle = x + w / 2;
      x += w;
      if (word === null) continue;
      const shown = come(from + step * word, from + step * (word + 1) + 0.15);
      const options = { rtl, weight, align: 'center', shadow: th.shade } as const;
      withOpacity(ctx, shown, () => write(s, text, middle, y + (1 - shown) * 0.5 * size, size, color, options));
    }
  };
  rise(piece.title, y0 + 0.36 * ch, s.nameSize, 800, th.bare, 0.1, 0.6);
  rise(piece.text, y0 + 0.7 * ch, s.roleSize, 600, mix(th.bare, piece.accent, 0.3), 0.4, 0.9);
}
