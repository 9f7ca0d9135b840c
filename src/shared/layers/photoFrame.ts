/** Photo frames around pictures and videos: their styles, how far they reach, and how the framed picture comes in. */

import type { Size } from '../geometry.ts';
import { ease, easeOut } from '../motion/easing.ts';
import { clamp } from '../numbers.ts';

export const FRAME_STYLES = ['polaroid', 'tape', 'pin', 'clip', 'film', 'phone', 'torn', 'sticker'] as const;
export type FrameStyle = (typeof FRAME_STYLES)[number];

export const FRAME_ENTERS = ['drop', 'slide', 'none'] as const;
export type FrameEnter = (typeof FRAME_ENTERS)[number];

export type PhotoFrame = {
  style: FrameStyle;
  /** Written under an instant photo. */
  caption: string;
  /** Degrees, added to the clip's own rotation. */
  tilt: number;
  color: string;
  enter: FrameEnter;
};

export const FRAME_COLORS: Record<FrameStyle, string> = {
  polaroid: '#fbfaf6',
  tape: '#ffffff',
  pin: '#ffffff',
  clip: '#ffffff',
  film: '#111111',
  phone: '#16171c',
  torn: '#f6f1e6',
  sticker: '#ffffff',
};

const TILTS: Record<FrameStyle, number> = {
  polaroid: -4,
  tape: 3,
  pin: -2,
  clip: 2,
  film: 0,
  phone: 0,
  torn: -3,
  sticker: 4,
};

export function defaultFrame(style: FrameStyle): PhotoFrame {
  const enter = style === 'phone' || style === 'film' ? 'slide' : 'drop';
  return { style, caption: '', tilt: TILTS[style], color: FRAME_COLORS[style], enter };
}

export type Borders = { left: number; right: number; top: number; bottom: number };

function equalBorders(side: number): Borders {
  return { left: side, right: side, top: side, bottom: side };
}

/** A film strip has its holes along the longer sides. */
const FILM_WIDE: Borders = { left: 0.04, right: 0.04, top: 0.14, bottom: 0.14 };
const FILM_HIGH: Borders = { left: 0.14, right: 0.14, top: 0.04, bottom: 0.04 };

/** As shares of the picture's shorter side. */
const BORDERS: Record<FrameStyle, Borders> = {
  polaroid: { ...equalBorders(0.06), bottom: 0.24 },
  tape: equalBorders(0.03),
  pin: equalBorders(0.03),
  clip: equalBorders(0.03),
  film: FILM_WIDE,
  phone: equalBorders(0.045),
  torn: equalBorders(0.07),
  sticker: equalBorders(0.05),
};

/** How far the frame reaches beyond each side of a picture of w × h pixels. */
export function frameBorders({ style }: Pick<PhotoFrame, 'style'>, w: number, h: number): Borders {
  const shares = style === 'film' && w < h ? FILM_HIGH : (BORDERS[style] ?? equalBorders(0.03));
  const m = Math.min(w, h);
  return { left: shares.left * m, right: shares.right * m, top: shares.top * m, bottom: shares.bottom * m };
}

/** Room for the shadow, the pin and the tape, as a share of the picture's shorter side. */
const ROOM = 0.12;

/** The size of the frame's layer around a picture of w × h pixels, which lies in its middle. */
export function frameLayerSize(frame: Pick<PhotoFrame, 'style'>, w: number, h: number): Size {
  const pad = Math.max(...Object.values(frameBorders(frame, w, h))) + ROOM * Math.min(w, h);
  return { width: w + 2 * pad, height: h + 2 * pad };
}

/** How long the entrance takes, in seconds. */
export const FRAME_IN = 0.5;

type FrameMotion = {
  /** A factor. */
  scale: number;
  /** Degrees, with the tilt. */
  rotation: number;
  /** Downwards, as a share of the layer's height. */
  dy: number;
  alpha: number;
};

/** Where the framed picture is `local` seconds after its clip began. */
export function frameMotion({ tilt, enter }: Pick<PhotoFrame, 'tilt' | 'enter'>, local: number): FrameMotion {
  const p = clamp(local / FRAME_IN, 0, 1);
  if (enter === 'drop') {
    const e = ease('overshoot', p);
    return { scale: 1.35 - 0.35 * e, rotation: tilt + (1 - e) * 9, dy: 0, alpha: clamp(3 * p, 0, 1) };
  }
  if (enter === 'slide') return { scale: 1, rotation: tilt, dy: 0.6 * (1 - easeOut(p)), alpha: clamp(2.5 * p, 0, 1) };
  return { scale: 1, rotation: tilt, dy: 0, alpha: 1 };
}
