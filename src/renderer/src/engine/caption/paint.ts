/** What the looks of captions are made of: a word's letters, their colours, and how they come in. */

import { clamp } from '#shared/numbers.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { HOLLOW, paintLook } from '../text/look.ts';
import { around, grown, inkOf, type Lettering, paintTogether, pixelsPerUnit } from '../text/together.ts';
import type { PlacedWord } from './layout.ts';
import type { PageNow } from './moment.ts';

/** A page of a caption as it is at a moment, and what to paint it with. */
export type Scene = PageNow & {
  context: CanvasRenderingContext2D;
  style: TextStyle;
  accent: string;
  accent2: string;
  /** The look is made to have no shadow. */
  quiet: boolean;
  /** Caption time. */
  t: number;
};

/** The share of a movement that is done after `age` seconds. */
export function way(age: number, seconds: number): number {
  return clamp(age / seconds, 0, 1);
}

/** Passes 1 by a tenth and comes back. */
export function overshoot(p: number): number {
  return 1 + 2.9 * (p - 1) ** 3 + 1.9 * (p - 1) ** 2;
}

export function lettersOf({ context }: Scene, { runs, y, font }: PlacedWord): Lettering {
  const inDirection = (target: CanvasRenderingContext2D, { rtl }: { rtl: boolean }) => {
    target.direction = rtl ? 'rtl' : 'ltr';
  };
  return {
    y,
    ink: () => {
      context.font = font;
      return around(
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

/** Keeps white letters apart from a bright picture, and doesn't show on a dark one. */
const HALO = { color: 'rgba(0,0,0,0.45)', size: 0.25 };

/** Sizes are shares of the word's own. */
export type Colors = {
  color: string;
  /** What the colour turns into towards the foot of the letters. */
  foot?: string;
  /** What it turns into towards the right. */
  right?: string;
  glow?: { color: string; size: number };
  /** Without the shadow, or the shadow and the outline, of the caption. */
  plain?: 'flat' | 'bare';
  /** Nothing but an outline of this width. */
  hollow?: number;
};

export function paintWord(scene: Scene, word: PlacedWord, colors: Colors, letters = lettersOf(scene, word)): void {
  const { context, style } = scene;
  const { color, foot, right, glow, plain, hollow } = colors;
  const isQuiet = scene.quiet && !plain && !style.shadow && !style.strokeWidth;
  const outline = hollow
    ? { color: HOLLOW, strokeColor: color, strokeWidth: hollow * word.size }
    : { color, strokeWidth: plain === 'bare' ? 0 : (style.strokeWidth * word.size) / style.fontSize };
  const look: TextStyle = {
    ...style,
    ...{ content: word.text, fontSize: word.size, fill2: foot, glow: glow ?? (isQuiet ? HALO : undefined), ...outline },
    shadow: style.shadow && !plain,
    outline2: undefined,
    drop: undefined,
  };
  context.save();
  context.font = word.font;
  const fill = (target: CanvasRenderingContext2D) => {
    const across = target.createLinearGradient(word.x, 0, word.x + word.w, 0);
    across.addColorStop(0, color);
    across.addColorStop(1, right ?? color);
    target.fillStyle = across;
    letters.paint(target, 'fillText');
  };
  paintLook(context, look, right ? { ...letters, fill } : letters);
  context.restore();
}

/** Lengths are shares of the word's size, and turns in degrees clockwise. */
type Motion = { opacity?: number; scale?: number; right?: number; down?: number; turn?: number };

/** Paints what belongs to a word where that is on its way. */
export function paintMoved(
  { context }: Scene,
  { x, y, w, size }: PlacedWord,
  { opacity = 1, scale = 1, right = 0, down = 0, turn = 0 }: Motion,
  paint: () => void,
): void {
  if (opacity <= 0) return;
  context.save();
  context.globalAlpha *= opacity;
  context.translate(x + w / 2 + right * size, y + down * size);
  context.rotate((turn * Math.PI) / 180);
  context.scale(scale, scale);
  context.translate(-x - w / 2, -y);
  paint();
  context.restore();
}

/** Paints only what lies inside a box. */
export function paintInside({ context }: Scene, x: number, y: number, w: number, h: number, paint: () => void): void {
  context.save();
  context.beginPath();
  context.rect(x, y, w, h);
  context.clip();
  paint();
  context.restore();
}

/** Paints the first share of what belongs to a word, from where that is read up to a soft edge. */
export function paintUncovered(scene: Scene, word: PlacedWord, p: number, paint: (scene: Scene) => void): void {
  const { x, y, w, size, lineH, rtl } = word;
  if (p >= 1) paint(scene);
  if (p <= 0 || p >= 1) return;
  const soft = 0.3 * size;
  const glow = 0.6 * size;
  const area = grown({ x, y: y - lineH / 2, w, h: lineH }, glow);
  const done = glow + (area.w + soft - glow) * p;
  const [from, to] = rtl ? [area.x + area.w, -1] : [area.x, 1];
  paintTogether(scene.context, area, (layer) => {
    paint({ ...scene, context: layer });
    const edge = layer.createLinearGradient(from + to * (done - soft), 0, from + to * done, 0);
    edge.addColorStop(0, 'rgba(0,0,0,1)');
    edge.addColorStop(1, 'rgba(0,0,0,0)');
    layer.globalCompositeOperation = 'destination-in';
    layer.fillStyle = edge;
    layer.fillRect(area.x, area.y, area.w, area.h);
  });
}

/** Paints a word as a solid piece, whose side shows below it and to its right. */
export function paintSolid(scene: Scene, word: PlacedWord, face: Colors, side: string, depth: number): void {
  const { context } = scene;
  const letters = lettersOf(scene, word);
  const down = depth * word.size;
  const steps = Math.ceil(down * pixelsPerUnit(context));
  context.save();
  context.font = word.font;
  context.fillStyle = side;
  paintTogether(context, grown(letters.ink(), down), (layer) => {
    for (let k = steps; k > 0; k--) {
      const d = (down * k) / steps;
      layer.save();
      layer.translate(0.45 * d, d);
      letters.paint(layer, 'fillText');
      layer.restore();
    }
  });
  context.restore();
  paintWord(scene, word, face, letters);
}
