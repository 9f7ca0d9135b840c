/**
 * Without a GPU the browser takes a tenth of a second to upload a picture of a video, and 2 ms to copy its pixels, which
 * then come out the same. So there pictures are copied, and their pixels uploaded.
 */

import type { Compositor } from './Compositor.ts';
import { drawPlain } from './plain.ts';

declare global {
  /** What TypeScript doesn't know yet. */
  interface VideoFrame {
    /** Degrees, clockwise, by which the pixels have to be turned to be shown. */
    readonly rotation?: number;
    /** Whether they have to be mirrored then. */
    readonly flip?: boolean;
  }
  interface VideoFrameInit {
    rotation?: number;
  }
}

/** Whether WebGL draws without a GPU, and copied pixels look as uploaded ones do. */
export async function canCopyFrames(comp: Compositor): Promise<boolean> {
  return comp.gpu.isSoftware && copiesLookRight(comp).catch(() => false);
}

/** Four pixels of a blue that not every way of turning video into colours shows the same. */
const BLUE = Uint8Array.of(180, 180, 180, 180, 80, 100);

async function copiesLookRight(comp: Compositor): Promise<boolean> {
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

export type FrameCopy = {
  /** Tells the pictures of a video apart. */
  timestamp: number;
  width: number;
  height: number;
  /** RGBA, the bottom row first. */
  pixels: Uint8Array;
  /** As they come from the decoder. */
  decoded: Uint8Array;
};

/** Puts a video's picture under `key`: from its copy, when there is one. */
export function uploadFrame(
  comp: Compositor,
  key: string,
  { image, width, height }: { image: VideoFrame | HTMLVideoElement; width: number; height: number },
  copy: FrameCopy | null,
): void {
  if (copy) comp.uploadPixels(key, copy.width, copy.height, copy.pixels);
  else comp.upload(key, image, width, height);
}

/** Copies what a video shows now into the memory of its `last` copy. Null for what only the browser can show right. */
export async function copyFrame(
  source: VideoFrame | HTMLVideoElement,
  last: FrameCopy | null,
): Promise<FrameCopy | null> {
  const frame = new VideoFrame(source);
  try {
    const { timestamp, format, visibleRect, flip, displayWidth: width, displayHeight: height } = frame;
    if (last?.timestamp === timestamp) return last;
    const { width: w = 0, height: h = 0 } = visibleRect ?? {};
    const way = wayThrough(w, h, frame.rotation);
    if (format !== 'I420' || flip || !way || way.width !== width || way.height !== height) return null;

    const length = w * h * 4;
    const fits = last?.pixels.length === length;
    const { pixels, decoded } = fits ? last : { pixels: new Uint8Array(length), decoded: new Uint8Array(length) };
    await frame.copyTo(decoded, { format: 'RGBA' });
    turn(decoded, way, pixels);
    return { timestamp, width, height, pixels, decoded };
  } finally {
    frame.close();
  }
}

/** Where the rows of the shown picture lie among decoded pixels, the bottom row first; steps are in pixels. */
type Way = { width: number; height: number; start: number; toPixel: number; toRow: number };

function wayThrough(w: number, h: number, rotation: number | undefined): Way | null {
  switch (rotation) {
    case 0:
      return { width: w, height: h, start: w * (h - 1), toPixel: 1, toRow: -w };
    case 90:
      return { width: h, height: w, start: w * h - 1, toPixel: -w, toRow: -1 };
    case 180:
      return { width: w, height: h, start: w - 1, toPixel: -1, toRow: w };
    case 270:
      return { width: h, height: w, start: 0, toPixel: w, toRow: 1 };
    default:
      return null;
  }
}

function turn(decoded: Uint8Array, { width, start, toPixel, toRow }: Way, pixels: Uint8Array): void {
  const from = new Uint32Array(decoded.buffer);
  const to = new Uint32Array(pixels.buffer);
  for (let at = 0, row = start; at < to.length; at += width, row += toRow) {
    if (toPixel === 1) to.set(from.subarray(row, row + width), at);
    else for (let x = 0; x < width; x++) to[at + x] = from[row + x * toPixel]!;
  }
}
