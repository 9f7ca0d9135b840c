/**
 * Converts frames to NV12 on the GPU. Encoders need that format, and it has less than half the size of RGBA. Without a
 * GPU, `exporter/yuv.ts` converts them.
 */

import type { Size } from '#shared/geometry.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture, Target } from '../Gpu.ts';
import { NV12_CHROMA_SHADER, NV12_LUMA_SHADER } from '../shaders/nv12.ts';

/** Each pixel of the result holds four bytes of a row, and two rows share their chroma. */
export function fitsNv12({ width, height }: Size): boolean {
  return width % 4 === 0 && height % 2 === 0;
}

/** Converts an opaque picture with 8 bits a channel. The caller gives the target back to the pool. */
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
