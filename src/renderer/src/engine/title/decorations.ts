/** Paints the decorations of a whole title, which appear after its words. */

import { easeOut, easeOutBack } from '#shared/motion/easing.ts';
import { clamp } from '#shared/numbers.ts';
import { DECO_IN } from '#shared/text/extras.ts';
import type { DecoKind } from '#shared/text/style.ts';
import type { Area } from '../text/paintTogether.ts';
import { fillDot, fillStar, hash, penLine, penRing, seeded, strokeTo } from './pen.ts';

type DecoratedTitle = {
  /** The area of all letters, and that of each line. */
  ink: Area;
  lines: (Area & { rtl: boolean })[];
  fontSize: number;
  color: string;
  seed: number;
};

type Decoration = {
  /** Seconds until its animation ends. */
  lasts: number;
  /** How far it extends beyond the letters, in font sizes. */
  room: number;
  /** It is painted behind the words, so that they stay readable. */
  behind?: true;
  /** It has the same shadow as the words, so that it is visible on a bright picture. */
  shaded?: true;
  /** Paints it `since` seconds after the words have appeared. The context has its colour already. */
  paint(context: CanvasRenderingContext2D, title: DecoratedTitle, since: number): void;
};

/** The glow around a particle of dust: rings by their size compared to the particle, and their opacity. */
const HALO = [
  [3.4, 0.1],
  [2.2, 0.25],
  [1, 1],
] as const;

export const DECORATIONS: Record<DecoKind, Decoration> = {
  underline: {
    lasts: DECO_IN,
    room: 0.4,
    shaded: true,
    paint(context, { lines, fontSize, seed }, since) {
      const drawn = drawnShare(since) * lines.length;
      const over = 0.05 * fontSize;
      lines.forEach(({ x, y, w, h, rtl }, i) => {
        const line = penLine(x - over, x + w + over, y + h + 0.14 * fontSize, fontSize, rtl, hash(`${seed} ${i}`));
        if (drawn > i) strokeTo(context, line, Math.min(1, drawn - i), 0.09 * fontSize);
      });
    },
  },
  circle: {
    lasts: DECO_IN,
    room: 0.9,
    shaded: true,
    paint(context, { ink: { x, y, w, h }, lines, fontSize, seed }, since) {
      const rx = 0.55 * w + 0.35 * fontSize;
      const ring = penRing(x + w / 2, y + h / 2, rx, h / 2 + 0.4 * fontSize, !!lines[0]?.rtl, seed);
      strokeTo(context, ring, drawnShare(since), 0.085 * fontSize);
    },
  },
  dust: {
    lasts: Number.POSITIVE_INFINITY,
    room: 0.9,
    paint(context, { ink, fontSize, color, seed }, since) {
      const random = seeded(seed);
      const strength = context.globalAlpha * clamp(since / 0.4, 0, 1);
      for (let i = 0; i < 46; i++) {
        const size = fontSize * (0.022 + 0.055 * random() ** 2);
        const age = (since / (2.4 + 1.5 * random()) + random()) % 1;
        const x = ink.x + ink.w * random() + fontSize * ((random() - 0.5) * 0.9 + 0.1 * Math.sin(5 * age + i));
        const y = ink.y + ink.h * random() + fontSize * (0.45 - 0.9 * age);
        const opacity = strength * Math.sin(Math.PI * age) ** 0.6 * (0.75 + 0.25 * Math.sin(9 * since + 2 * i));
        context.fillStyle = color;
        for (const [reach, part] of HALO) {
          context.globalAlpha = part * opacity;
          fillDot(context, x, y, reach * size);
        }
        context.globalAlpha = opacity;
        context.fillStyle = `color-mix(in oklab, ${color} 35%, white)`;
        fillDot(context, x, y, 0.6 * size);
      }
    },
  },
  stars: {
    lasts: Number.POSITIVE_INFINITY,
    room: 0.9,
    shaded: true,
    paint(context, { ink: { x, y, w, h }, fontSize, seed }, since) {
      const random = seeded(seed);
      const places = [
        { x: x - 0.35 * fontSize, y: y - 0.05 * fontSize, size: 1 },
        { x: x + w + 0.35 * fontSize, y: y - 0.1 * fontSize, size: 0.8 },
        { x: x - 0.25 * fontSize, y: y + h + 0.1 * fontSize, size: 0.6 },
        { x: x + w + 0.3 * fontSize, y: y + h, size: 1 },
        { x: x + 0.25 * w, y: y - 0.35 * fontSize, size: 0.55 },
        { x: x + 0.8 * w, y: y + h + 0.3 * fontSize, size: 0.7 },
        { x: x + 0.6 * w, y: y - 0.4 * fontSize, size: 0.8 },
      ];
      places.forEach((star, i) => {
        const pop = Math.max(0, easeOutBack(clamp((since - 0.06 * i) / 0.35, 0, 1)));
        const twinkle = 1 + 0.2 * Math.sin(2 * Math.PI * (0.6 * since + random()));
        fillStar(context, star.x, star.y, 0.3 * star.size * fontSize * pop * twinkle);
      });
    },
  },
  confetti: {
    lasts: 1.8,
    room: 2.2,
    behind: true,
    paint(context, { ink, fontSize, color, seed }, since) {
      const random = seeded(seed);
      const colors = [color, color, '#ffd400', '#3fd0ff', '#ff5fa2', '#7cff6b'];
      context.globalAlpha *= clamp((1.8 - since) / 0.5, 0, 1);
      for (let i = 0; i < 84; i++) {
        const angle = -Math.PI * (0.12 + 0.76 * random());
        const age = Math.max(0, since - 0.15 * random());
        // The air slows a piece down, and then it sinks.
        const flown = (fontSize * (2 + 7 * random()) * (1 - Math.exp(-3.4 * age))) / 3.4;
        const sunk = fontSize * (0.4 + 0.4 * random()) * age ** 2;
        const size = fontSize * (0.15 + 0.13 * random()) * Math.min(1, 8 * age);
        const x = ink.x + ink.w * random() + Math.cos(angle) * flown;
        const y = ink.y + ink.h * (0.3 + 0.6 * random()) + Math.sin(angle) * flown + sunk;
        context.fillStyle = colors[Math.floor(random() * colors.length)] ?? color;
        context.save();
        context.translate(x, y);
        context.rotate((random() - 0.5) * 14 * age + i);
        context.scale(1, Math.cos(7 * age + i));
        context.fillRect(-size / 2, -0.3 * size, size, 0.6 * size);
        context.restore();
      }
    },
  },
  sparks: {
    lasts: 0.8,
    room: 1.2,
    shaded: true,
    paint(context, { ink: { x, y, w, h }, fontSize, seed }, since) {
      const random = seeded(seed);
      const gone = easeOut(clamp(since / 0.8, 0, 1));
      const away = fontSize * (0.3 + 0.4 * gone);
      const size = Math.sin(Math.PI * (0.2 + 0.8 * gone));
      for (let i = 0; i < 14; i++) {
        const angle = (2 * Math.PI * (i + 0.4 * random())) / 14;
        const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
        // An ellipse with fuller corners, which has room for those of the text.
        const from = {
          x: x + w / 2 + Math.sign(cos) * Math.sqrt(Math.abs(cos)) * (w / 2 + away),
          y: y + h / 2 + Math.sign(sin) * Math.sqrt(Math.abs(sin)) * (h / 2 + away),
        };
        const length = fontSize * (i % 2 ? 0.32 : 0.5) * size;
        const ray = [0, 0.25, 0.5, 0.75, 1].map((u) => ({
          x: from.x + u * length * cos,
          y: from.y + u * length * sin,
        }));
        strokeTo(context, ray, 1, 0.1 * fontSize * size);
      }
    },
  },
};

function drawnShare(since: number): number {
  return easeOut(clamp(since / DECO_IN, 0, 1));
}
