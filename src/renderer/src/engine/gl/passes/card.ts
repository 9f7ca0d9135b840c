/**
 * Draws cards: pictures or plain colours on rectangles in perspective, for carousels, split screens and pinned clips.
 */

import type { Rgb } from '#shared/color/rgb.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import type { Compositor } from '../Compositor.ts';
import { CARD_SHADER } from '../shaders/card.ts';

/** Places and lengths are in project pixels, from the frame's centre, y downwards. */
export type CardDraw = {
  /** Texture key of the picture, which needs mipmaps if it is seen at an angle. Empty for a plain colour. */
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
  /** The shares of the picture's width and height that are visible. */
  crop: [across: number, down: number];
  /** How far the centre of that part is from the centre of the picture, in shares of the picture, y upwards. */
  shift?: [x: number, y: number];
  /** Brightness, 1 for the picture's own. */
  shade: number;
  opacity: number;
  /** A colour in place of the picture. */
  flat?: Rgb | null;
  /** The width of a soft edge. The shape is smaller by this much on every side, and fades out around its outline. */
  soft?: number;
  /** The mipmap level that is drawn, for a glow. */
  blur?: number;
  /** Draws a reflection on the floor. This is its strength at the picture's bottom edge. */
  mirror?: number;
  /** Draws the picture's shape as if it were engraved in what is below. */
  carve?: boolean;
};

/** The step towards the light on a carved picture: up and to the left. */
const CARVE_STEP = 0.012;

const corners = new Float32Array(12);

/** Draws a card over the scene. Draw the farthest cards first. */
export function card(comp: Compositor, own: CardDraw): void {
  const { gpu, projectW, projectH } = comp;
  const { gl } = gpu;
  const { width, height, crop, shift = [0, 0], flat } = own;
  const picture = comp.picture(own.key);
  if (!(picture || flat) || own.opacity <= 0) return;

  own.corners.forEach(([x, y, w], i) => {
    corners.set([(2 * x) / projectW, (-2 * y) / projectH, w], 3 * i);
  });
  comp.beginLayer(picture);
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
