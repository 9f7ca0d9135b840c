/** What the compositor's tests draw with, in the page. */

import type { Rgb } from '#shared/color/rgb.ts';
import { FrameReadback } from '#window/engine/exporter/FrameReadback.ts';
import { Compositor } from '#window/engine/gl/Compositor.ts';
import type { LayerDraw } from '#window/engine/gl/passes/layer.ts';

export { chromaParams } from '#shared/color/chroma.ts';
export { copyFrame } from '#window/engine/gl/frameCopies.ts';
export { adjust } from '#window/engine/gl/passes/adjust.ts';
export { bakeLut } from '#window/engine/gl/passes/bake.ts';
export { type CardDraw, card } from '#window/engine/gl/passes/card.ts';
export { frameFx } from '#window/engine/gl/passes/frameFx.ts';
export { type GlassDraw, glass } from '#window/engine/gl/passes/glass.ts';
export { draw } from '#window/engine/gl/passes/layer.ts';
export { retouch } from '#window/engine/gl/passes/retouch.ts';
export { hold, splitWithHeld } from '#window/engine/gl/passes/split.ts';
export { type Text3DDraw, text3d } from '#window/engine/gl/passes/text3d.ts';
export { readPoint, readSmall } from '#window/engine/gl/readback.ts';
export { Compositor, type LayerDraw };

export const WIDTH = 320;
export const HEIGHT = 180;

let shared: Compositor | undefined;

/**
 * Begins an empty frame, in which a project pixel is a pixel. All tests share one compositor, since making one takes
 * long.
 */
export function beginFrame(): Compositor {
  shared ??= new Compositor(document.createElement('canvas'));
  shared.releaseExcept(new Set());
  shared.seeThrough = false;
  shared.lutProvider = () => null;
  shared.setSize(WIDTH, HEIGHT, WIDTH, HEIGHT);
  shared.begin();
  return shared;
}

/** Uploads a picture that is painted from its top left corner, and returns the layer that fills the frame with it. */
export function picture(
  comp: Compositor,
  key: string,
  paint: string | ((context: CanvasRenderingContext2D) => void),
  w = WIDTH,
  h = HEIGHT,
): LayerDraw {
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  const context = canvas.getContext('2d')!;
  if (typeof paint === 'string') {
    context.fillStyle = paint;
    context.fillRect(0, 0, w, h);
  } else paint(context);
  comp.upload(key, canvas, w, h);
  return { key, width: WIDTH, height: HEIGHT, x: 0, y: 0, scale: 1, rotation: 0, opacity: 1 };
}

/** Ends the frame and reads its colours, 0 to 255, at points from the top left corner. */
export function frameColors(comp: Compositor, ...points: [x: number, y: number][]): Rgb[] {
  comp.end();
  const pixels = new Uint8Array(WIDTH * HEIGHT * 4);
  comp.gpu.into(null);
  comp.gpu.read(0, 0, WIDTH, HEIGHT, pixels);
  return points.map(([x, y]) => {
    const at = ((HEIGHT - 1 - y) * WIDTH + x) * 4;
    return [pixels[at]!, pixels[at + 1]!, pixels[at + 2]!];
  });
}

/** Returns the frame with its transparency, as an export gets it. */
export async function transparentFrame(comp: Compositor): Promise<Uint8Array> {
  const reader = new FrameReadback(comp);
  reader.begin(new Uint8Array(WIDTH * HEIGHT * 4));
  return reader.finish();
}
