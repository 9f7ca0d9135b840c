/**
 * Reads pixels of the composed frame, for the colour tools and scopes: RGBA, the bottom row first. Each read waits for
 * the GPU, and throws when its context is lost. Exports read with `exporter/FrameReadback.ts`, which doesn't block.
 */

import type { Rgb } from '#shared/color/rgb.ts';
import type { Compositor } from './Compositor.ts';
import { drawPlain } from './passes/plain.ts';

/** Returns the scene, scaled to w × h pixels. */
export function readSmall(comp: Compositor, w: number, h: number): Uint8Array<ArrayBuffer> {
  const scene = comp.drawScene();
  const pixels = new Uint8Array(w * h * 4);
  const copy = comp.targets.take(w, h, true);
  comp.gpu.into(copy);
  drawPlain(comp.gpu, scene);
  comp.gpu.read(0, 0, w, h, pixels);
  comp.targets.giveBack(copy);
  return pixels;
}

/** Returns the mean colour of 5 × 5 pixels around a point, which is given in shares of the frame, y downwards. */
export function readPoint(comp: Compositor, u: number, v: number): Rgb {
  const { gpu } = comp;
  const scene = comp.drawScene();
  const side = Math.min(5, scene.w, scene.h);
  const isFloat = scene.format !== gpu.gl.RGBA8;
  const pixels = isFloat ? new Float32Array(side * side * 4) : new Uint8Array(side * side * 4);
  gpu.into(scene);
  gpu.read(startAround(u * scene.w, side, scene.w), startAround((1 - v) * scene.h, side, scene.h), side, side, pixels);
  const mean = (channel: number) => {
    let sum = 0;
    for (let i = channel; i < pixels.length; i += 4) sum += pixels[i]!;
    return sum / (side * side) / (isFloat ? 1 : 255);
  };
  return [mean(0), mean(1), mean(2)];
}

function startAround(middle: number, side: number, length: number): number {
  return Math.min(Math.max(0, Math.round(middle - side / 2)), length - side);
}
