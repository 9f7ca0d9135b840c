/**
 * The functions that caption looks are made of. They don't paint directly, but add parts to a page: a part is painted
 * once, and then only moved, faded and uncovered.
 */

import { clamp } from '#shared/numbers.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { castEdge, castShadow, HOLLOW, lookReach, paintLook } from '../text/look.ts';
import {
  type Area,
  areaAround,
  expandArea,
  inkOf,
  type Lettering,
  paintBlurred,
  paintTogether,
  pixelsPerUnit,
} from '../text/paintTogether.ts';
import { type Affine, multiply } from './affine.ts';
import type { PageWord } from './layout.ts';
import type { PageNow } from './moment.ts';

type Point = readonly [x: number, y: number];

/**
 * A linear fade: a part is opaque before `from`, and transparent after `to`. With `band`, only a band between them is
 * visible.
 */
type Fade = { from: Point; to: Point; band?: number };

/** Lengths are in project pixels. */
export type CaptionPart = {
  /** Parts of one page with the same name look the same. Null for a part that changes all the time. */
  name: string | null;
  /** The area that it covers, before `matrix` moves it. */
  area: () => Area;
  paint: (context: CanvasRenderingContext2D) => void;
  matrix: Affine;
  opacity: number;
  /** It is clipped to this area of the page. */
  inside: Area | null;
  fade: Fade | null;
};

/** A page of a caption at a moment, its settings, and the parts that were added so far. */
export type CaptionScene = PageNow & {
  /** Only measures letters. */
  context: CanvasRenderingContext2D;
  /** The movement and opacity of the next parts. */
  matrix: Affine;
  opacity: number;
  /** The parts so far, from back to front. */
  parts: CaptionPart[];
  style: TextStyle;
  accent: string;
  accent2: string;
  /** Caption time. */
  t: number;
};

function layPart(
  scene: CaptionScene,
  name: CaptionPart['name'],
  area: CaptionPart['area'],
  paint: CaptionPart['paint'],
): void {
  const { parts, matrix, opacity } = scene;
  parts.push({ name, area, paint, matrix, opacity, inside: null, fade: null });
}

/** Returns the progress of a movement after `age` seconds, 0 to 1. */
export function progress(age: number, seconds: number): number {
  return clamp(age / seconds, 0, 1);
}

function lettersOf({ context }: CaptionScene, { runs, y, font }: PageWord): Lettering {
  const inDirection = (target: CanvasRenderingContext2D, { rtl }: { rtl: boolean }) => {
    target.direction = rtl ? 'rtl' : 'ltr';
  };
  return {
    y,
    ink: () => {
      context.font = font;
      return areaAround(
        runs.map((run) => {
          inDirection(context, run);
          return inkOf(context, run.text, run.x, y);
        }),
      );
    },
    paint: (target, how) => {
      for (const run of runs) {
        inDirection(target, run);
        target[how](run.text, run.x, y);
      }
    },
  };
}

/** Sizes are shares of the word's own. */
type WordColors = {
  color: string;
  /** The colour at the bottom of the letters, for a gradient. */
  foot?: string;
  /** The colour at the right of the word, for a gradient. */
  right?: string;
  glow?: { color: string; size: number };
  /** "flat" is without the caption's shadow, "edged" without its outline, and "bare" without both. */
  plain?: 'flat' | 'bare' | 'edged';
  /** Only an outline of this width. */
  hollow?: number;
};

/** Letters that replace a word's own. `still` is false while they change. */
export type Letters = Lettering & { still: boolean };

/** `blur` is a share of the word's size. */
export function paintWord(scene: CaptionScene, word: PageWord, colors: WordColors, letters?: Letters, blur = 0): void {
  const { area, paint } = wordPicture(scene, word, colors, letters ?? lettersOf(scene, word));
  const isStill = blur === 0 && (letters?.still ?? true);
  const paintSoft = (context: CanvasRenderingContext2D) => paintBlurred(context, area(), blur * word.size, paint);
  layPart(scene, isStill ? nameOf(word, colors) : null, area, blur > 0 ? paintSoft : paint);
}

/** The shadow of boxes is the dark edge of letters of this share of the font size. */
const BOX_EDGE = 0.5;

export function paintCaptionBox(scene: CaptionScene, box: Area, radius: number, color: string): void {
  const size = BOX_EDGE * scene.style.fontSize;
  layPart(
    scene,
    null,
    () => expandArea(box, 0.25 * size),
    (context) => {
      if (scene.style.shadow) castEdge(context, size);
      context.fillStyle = color;
      context.beginPath();
      context.roundRect(box.x, box.y, box.w, box.h, radius);
      context.fill();
    },
  );
}

function nameOf({ index, runs }: PageWord, looks: object): string {
  return JSON.stringify([index, runs.map(({ text }) => text), looks]);
}

function wordPicture(
  scene: CaptionScene,
  word: PageWord,
  colors: WordColors,
  letters: Lettering,
): Pick<CaptionPart, 'area' | 'paint'> {
  const { style } = scene;
  const { color, foot, right, glow, plain, hollow } = colors;
  const outline = hollow
    ? { color: HOLLOW, strokeColor: color, strokeWidth: hollow * word.size }
    : { color, strokeWidth: plain && plain !== 'flat' ? 0 : (style.strokeWidth * word.size) / style.fontSize };
  const look: TextStyle = {
    ...style,
    ...{ content: word.text, fontSize: word.size, fill2: foot, glow, ...outline },
    shadow: style.shadow && (!plain || plain === 'edged'),
    outline2: undefined,
    drop: undefined,
  };
  const fill = (target: CanvasRenderingContext2D) => {
    const across = target.createLinearGradient(word.x, 0, word.x + word.w, 0);
    across.addColorStop(0, color);
    across.addColorStop(1, right ?? color);
    target.fillStyle = across;
    letters.paint(target, 'fillText');
  };
  return {
    area: () => expandArea(letters.ink(), lookReach(look)),
    paint: (context) => {
      context.font = word.font;
      const cast = style.strokeWidth && !plain ? castShadow : castEdge;
      paintLook(context, look, right ? { ...letters, fill } : letters, cast);
    },
  };
}

/** Lengths are shares of the word's size, and `turn` is in degrees, clockwise. */
type Motion = { opacity?: number; scale?: number; right?: number; down?: number; turn?: number };

/** Moves and fades the parts that `paint` adds, relative to the word. */
export function paintMoved(
  scene: CaptionScene,
  { x, y, w, size }: PageWord,
  { opacity = 1, scale = 1, right = 0, down = 0, turn = 0 }: Motion,
  paint: () => void,
): void {
  if (opacity <= 0) return;
  const { matrix, opacity: before } = scene;
  scene.opacity *= opacity;
  const turned = (turn * Math.PI) / 180;
  const cos = scale * Math.cos(turned);
  const sin = scale * Math.sin(turned);
  const middle = x + w / 2;
  const toX = middle + right * size - cos * middle + sin * y;
  const toY = y + down * size - sin * middle - cos * y;
  scene.matrix = multiply(matrix, [cos, sin, -sin, cos, toX, toY]);
  paint();
  scene.matrix = matrix;
  scene.opacity = before;
}

/** Clips the parts that `paint` adds to a box. */
export function paintInside({ parts }: CaptionScene, inside: Area, paint: () => void): void {
  const from = parts.length;
  paint();
  for (const part of parts.slice(from)) part.inside = inside;
}

function paintFaded({ parts }: CaptionScene, fade: Fade, paint: () => void): void {
  const from = parts.length;
  paint();
  for (const part of parts.slice(from)) part.fade = fade;
}

/** Shows the parts that `paint` adds only up to a soft edge, which moves over the word in its reading direction. */
export function paintUncovered(scene: CaptionScene, word: PageWord, p: number, paint: () => void): void {
  const { x, y, w, size, rtl } = word;
  if (p >= 1) paint();
  if (p <= 0 || p >= 1) return;
  const soft = 0.3 * size;
  const glow = 0.6 * size;
  const done = glow + (w + glow + soft) * p;
  const [start, to] = rtl ? [x + w + glow, -1] : [x - glow, 1];
  paintFaded(scene, { from: [start + to * (done - soft), y], to: [start + to * done, y] }, paint);
}

/** Adds a band of light that moves over the letters. */
export function paintLight(scene: CaptionScene, word: PageWord, p: number): void {
  if (p === 0 || p === 1) return;
  const { x, y, w, size, font } = word;
  const half = 0.45 * size;
  const middle = x - half + (w + 2 * half) * p;
  const band: Fade = { from: [middle - half, y + 0.3 * size], to: [middle + half, y - 0.3 * size], band: 0.95 };
  const letters = lettersOf(scene, word);
  paintFaded(scene, band, () =>
    layPart(
      scene,
      nameOf(word, ['light']),
      () => expandArea(letters.ink(), 1),
      (context) => {
        context.font = font;
        context.fillStyle = '#ffffff';
        letters.paint(context, 'fillText');
      },
    ),
  );
}

/** Adds a word with thickness: its side is visible below it and to its right. */
export function paintSolid(scene: CaptionScene, word: PageWord, colors: WordColors, side: string, depth: number): void {
  const letters = lettersOf(scene, word);
  const face = wordPicture(scene, word, colors, letters);
  const down = depth * word.size;
  layPart(
    scene,
    nameOf(word, [colors, side]),
    () => expandArea(face.area(), down),
    (context) => {
      const steps = Math.ceil(down * pixelsPerUnit(context));
      context.font = word.font;
      context.fillStyle = side;
      paintTogether(context, expandArea(letters.ink(), down), (layer) => {
        for (let k = steps; k > 0; k--) {
          const d = (down * k) / steps;
          layer.save();
          layer.translate(0.45 * d, d);
          letters.paint(layer, 'fillText');
          layer.restore();
        }
      });
      face.paint(context);
    },
  );
}
