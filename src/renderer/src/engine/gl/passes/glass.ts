/** Draws panels of glass. Everything drawn so far shows through them, blurred and refracted. */

import { hexRgb } from '#shared/color/rgb.ts';
import { type Glass, glassCamera, glassTilted, shapeNumber, tiltPoint } from '#shared/layers/glass.ts';
import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture } from '../Gpu.ts';
import { GLASS_SHADER } from '../shaders/glass.ts';
import { blurredScene } from './blur.ts';
import { type ProjectedPoint, redrawRegion } from './redraw.ts';

/** Places and lengths are in project pixels, from the frame's centre, y downwards. */
export type GlassDraw = {
  x: number;
  y: number;
  width: number;
  height: number;
  /** The corner radius of a rounded box. */
  radius: number;
  /** Degrees, clockwise. */
  rotation: number;
  opacity: number;
  look: Glass;
  /** The luma of the words on the panel, 0 to 1. Behind light words, the view is darkened where it is bright. */
  words: number;
};

/** How much the brightest view is darkened behind white words. */
const CALM = 0.3;

/** How far the shadow and the side reach beyond the panel, as a share of the frame's shorter side. */
const AROUND = 0.1;

export function glass(comp: Compositor, panel: GlassDraw): void {
  const { projectW, projectH } = comp;
  if (!(panel.opacity > 0 && panel.width > 0 && panel.height > 0)) return;
  const short = Math.min(projectW, projectH);
  const sigma = (0.042 * panel.look.blur ** 2 * short * comp.size.w) / projectW;
  const blurred = sigma >= 0.5 ? blurredScene(comp, sigma) : null;
  const [x, y] = [panel.width / 2, panel.height / 2];
  const corners = [
    pointOnPanel(comp, panel, -x, -y),
    pointOnPanel(comp, panel, x, -y),
    pointOnPanel(comp, panel, -x, y),
    pointOnPanel(comp, panel, x, y),
  ];
  redrawRegion(comp, corners, AROUND * short, (before) => drawPanel(comp, panel, before, blurred ?? before));
  if (blurred) comp.targets.giveBack(blurred);
}

/**
 * Projects a point of the panel to the frame. (x, y) is its place from the centre of the panel before that is tilted.
 */
export function pointOnPanel(
  { projectW, projectH }: Compositor,
  panel: GlassDraw,
  x: number,
  y: number,
): ProjectedPoint {
  const { tiltX = 0, tiltY = 0 } = panel.look;
  const [across, down, w] = tiltPoint(x, y, tiltX, tiltY, glassCamera(projectW, projectH));
  const turn = radians(panel.rotation);
  return [
    panel.x + across * Math.cos(turn) - down * Math.sin(turn),
    panel.y + across * Math.sin(turn) + down * Math.cos(turn),
    w,
  ];
}

function drawPanel(comp: Compositor, { look, ...panel }: GlassDraw, scene: Picture, behind: Picture): void {
  const { gpu, projectW, projectH } = comp;
  const { gl } = gpu;
  const at = gpu.use(GLASS_SHADER);
  const short = Math.min(projectW, projectH);
  const pixel = projectW / scene.w;
  const half = Math.min(panel.width, panel.height) / 2;
  const turn = radians(panel.rotation);
  gl.uniform3f(at('uFrame'), projectW, projectH, pixel);
  gl.uniform4f(at('uBox'), panel.x, panel.y, panel.width / 2, panel.height / 2);
  gl.uniform4f(at('uPlace'), Math.min(panel.radius, half), Math.cos(turn), Math.sin(turn), Math.min(1, panel.opacity));
  gl.uniform1i(at('uShape'), shapeNumber(look.shape));

  const rim = Math.min(0.9 * half, short * (0.03 + 0.035 * look.refract));
  const thickness = clamp(look.depth ?? 0, 0, 1);
  gl.uniform3f(at('uRim'), rim, 1.1 * look.refract * rim, Math.max(1.5 * pixel, 0.0035 * short));
  gl.uniform4f(at('uLook'), look.edge, look.light, look.grain, thickness);
  gl.uniform4f(at('uTint'), ...hexRgb(look.tint), look.tintAmount);
  gl.uniform1f(at('uCalm'), CALM * panel.words);
  gl.uniform3f(at('uShadow'), look.shadow, 0.012 * short, 0.03 * short);

  const across = radians(look.tiltY ?? 0);
  const back = radians(look.tiltX ?? 0);
  gl.uniform4f(at('uTilt'), Math.sin(across), Math.cos(across), Math.sin(back), Math.cos(back));
  if (glassTilted(look)) gl.uniform2f(at('uSpace'), glassCamera(projectW, projectH), 0.05 * thickness * short);
  else gl.uniform2f(at('uSpace'), 0, 0);

  gpu.bind(1, behind.tex);
  gpu.draw(scene.tex);
}

function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}
