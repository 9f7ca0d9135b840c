/** Frames as encoders take them: less than half as much to read and to hand on as RGBA, and nothing left to convert. */

import type { Size } from '#shared/geometry.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture, Target } from '../Gpu.ts';
import { NV12_CHROMA_SHADER, NV12_LUMA_SHADER } from '../shaders/nv12.ts';

/** A pixel of the result holds four bytes of a row, and every second row has no colours of its own. */
export function fitsNv12({ width, height }: Size): boolean {
  return width % 4 === 0 && height % 2 === 0;
}

/** The bytes of a picture that nothing shows through, with 8 bits a channel. The target is the caller's to give back. */
export function toNv12({ gpu, targets }: Compositor, { tex, w, h }: Picture): Target {
  const frame = targets.take(w / 4, h * 1.5, true);
  const { gl } = gpu;
  gpu.into(frame);
  gl.viewport(0, 0, w / 4, h);
  gpu.use(NV12_LUMA_SHADER);
  gpu.draw(tex);
  gl.viewport(0, h, w / 4, h / 2);
  gpu.use(NV12_CHROMA_SHADER);
  gpu.draw(tex);
  return frame;
}
