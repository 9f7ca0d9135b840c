/** Cards: pictures and plain colours on four-cornered pieces that are seen in perspective. */

import type { Rgb } from '#shared/color/rgb.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import type { Compositor } from '../Compositor.ts';
import { CARD_SHADER } from '../shaders/card.ts';

/** Places and lengths are in project pixels, from the frame's centre, y downwards. */
export type CardDraw = {
  /** Texture key of the picture; one uploaded with smaller copies stays clean at a slant. Empty for a plain colour. */
  key: string;
  /** With divisors of 1 the card lies flat on the screen. */
  corners: CardCorners;
  /** The card's size in its own plane, in which radius, frame line and soft edge are measured. */
  width: number;
  height: number;
  radius: number;
  /** Width of the line inside the outline. */
  frame: number;
  frameColor: Rgb;
  /** The shares of the picture's width and height that show. */
  crop: [across: number, down: number];
  /** How far the middle of that part lies from the picture's own, in shares of the picture, y upwards. */
  shift?: [x: number, y: number];
  /** Brightness, 1 for the picture's own. */
  shade: number;
  opacity: number;
  /** A colour in place of the picture. */
  flat?: Rgb | null;
  /** The shape is smaller by this much on every side, and fades out over as much on both sides of its outline. */
  soft?: number;
  /** Which of the picture's smaller copies is read, for a glow: each has half the size of the one before. */
  blur?: number;
  /** Makes a reflection in a floor, of this strength at the picture's bottom edge. */
  mirror?: number;
  /** Shows the picture's shape carved into what is below. */
  carve?: boolean;
};

/** The step towards the light on a carved picture: up and to the left. */
const CARVE_STEP = 0.012;

const corners = new Float32Array(12);

/** Draws a card over the scene. Those farther away have to be drawn first. */
export function card(comp: Compositor, own: CardDraw): void {
  const { gpu, projectW, projectH } = comp;
  const { gl } = gpu;
  const { width, height, crop, shift = [0, 0], flat } = own;
  const picture = comp.picture(own.key);
  if (!(picture || flat) || own.opacity <= 0) return;

  own.corners.forEach(([x, y, w], i) => {
    corners.set([(2 * x) / projectW, (-2 * y) / projectH, w], 3 * i);
  });
  comp.layOver(picture);
  const at = gpu.use(CARD_SHADER);
  gl.uniform3fv(at('uCorner'), corners);
  gl.uniform2f(at('uSize'), width, height);
  const radius = Math.min(own.radius, Math.min(width, height) / 2);
  gl.uniform4f(at('uLook'), radius, own.frame, own.shade, Math.min(1, own.opacity));
  gl.uniform3f(at('uFrame'), ...own.frameColor);
  gl.uniform2f(at('uCrop'), ...crop);
  gl.uniform2f(at('uShift'), ...shift);
  if (flat) gl.uniform4f(at('uFlat'), ...flat, 1);
  else gl.uniform4f(at('uFlat'), 0, 0, 0, 0);
  gl.uniform1f(at('uSoft'), own.soft ?? 0);
  gl.uniform1f(at('uBlur'), own.blur ?? 0);
  gl.uniform1f(at('uMirror'), own.mirror ?? 0);
  gl.uniform3f(at('uCarve'), Number(!!own.carve), -CARVE_STEP * crop[0], CARVE_STEP * crop[1]);
  gpu.draw(picture?.tex ?? null);
}
