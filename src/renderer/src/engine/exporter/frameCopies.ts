/**
 * Without a GPU the browser takes some 40 ms to upload a decoded frame, and 1 ms to copy its pixels, which then come
 * out the same. So there frames are copied, and their pixels uploaded.
 */

import type { Compositor } from '../gl/Compositor.ts';
import { drawPlain } from '../gl/plain.ts';
import type { SourceFrame } from './frameSource.ts';

/** Four pixels of a blue that a GPU shows as it is, and the browser's own code a little stronger. */
const BLUE = Uint8Array.of(180, 180, 180, 180, 80, 100);

/** Whether copied pixels look as uploaded frames do, which means that no GPU turns the colours of these. */
export async function canCopyFrames(comp: Compositor): Promise<boolean> {
  const frame = new VideoFrame(BLUE, {
    format: 'I420',
    codedWidth: 2,
    codedHeight: 2,
    timestamp: 0,
    colorSpace: { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false },
  });
  const copied = new Uint8Array(16);
  await frame.copyTo(copied, { format: 'RGBA' });
  const key = 'blue';
  comp.upload(key, frame, 2, 2);
  frame.close();
  const uploaded = new Uint8Array(16);
  const target = comp.targets.take(2, 2, true);
  comp.gpu.into(target);
  drawPlain(comp.gpu, comp.picture(key)!);
  comp.gpu.read(0, 0, 2, 2, uploaded);
  comp.targets.give(target);
  comp.release(key);
  return copied.every((value, i) => value === uploaded[i]);
}

/** The frame's pixels, the bottom row first; null when they don't lie in memory as they are shown. */
export async function copyFrame(
  { image, width, height }: SourceFrame,
  into: Uint8Array | null,
): Promise<Uint8Array | null> {
  if (!(image instanceof VideoFrame) || image.format !== 'I420') return null;
  if (image.visibleRect?.width !== width || image.visibleRect.height !== height) return null;
  const length = width * height * 4;
  const pixels = into?.length === length ? into : new Uint8Array(length);
  await image.copyTo(pixels, { format: 'RGBA' });
  turnOver(pixels, width * 4);
  return pixels;
}

function turnOver(pixels: Uint8Array, row: number): void {
  const kept = new Uint8Array(row);
  for (let top = 0, bottom = pixels.length - row; top < bottom; top += row, bottom -= row) {
    kept.set(pixels.subarray(top, top + row));
    pixels.copyWithin(top, bottom, bottom + row);
    pixels.set(kept, bottom);
  }
}

/** Puts copied pixels under `key`. */
export function uploadCopy(comp: Compositor, key: string, pixels: Uint8Array, w: number, h: number): void {
  const { gpu } = comp;
  const { gl } = gpu;
  if (!comp.hasTexture(key)) comp.upload(key, document.createElement('canvas'), w, h);
  gpu.bind(0, comp.picture(key)!.tex);
  gpu.uploadNumbers(() => gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, w, h, 0, gl.RGBA, gl.UNSIGNED_BYTE, pixels));
}
