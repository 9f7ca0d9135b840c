/**
 * Copies the pixels of video frames. Without a GPU, the browser needs a tenth of a second to upload a frame, but only 2
 * ms to copy its pixels, which are then uploaded instead.
 */

import type { Compositor } from './Compositor.ts';

declare global {
  /** TypeScript doesn't have these properties yet. */
  interface VideoFrame {
    /** Degrees by which the pixels have to be turned, clockwise. */
    readonly rotation?: number;
    /** Whether they have to be mirrored after that. */
    readonly flip?: boolean;
  }
  interface VideoFrameInit {
    rotation?: number;
  }
}

/** Whether WebGL draws without a GPU, and copied pixels have the right colours. */
export async function canCopyFrames(comp: Compositor): Promise<boolean> {
  return comp.gpu.isSoftware && (await blueStrength()) !== null;
}

const BT709 = { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false } as const;

/** Four pixels of a strong blue in BT.709, and the same colour in RGB. */
const BLUE = { yuv: [60, 60, 60, 60, 200, 120], rgb: [37, 40, 203] };

/**
 * The factors that can correct the blue chroma for Chromium. BT.709 multiplies it by 2.1124, but on some processors
 * Chromium can't multiply by more than 2.
 */
const STRENGTHS = [1, 2.1124 / 2];

let knownStrength: Promise<number | null> | null = null;

/** Returns the factor that Chromium needs here; null if none gives the right blue. */
function blueStrength(): Promise<number | null> {
  knownStrength ??= findBlueStrength().catch(() => null);
  return knownStrength;
}

async function findBlueStrength(): Promise<number | null> {
  const size = { codedWidth: 2, codedHeight: 2 };
  const frame = new VideoFrame(Uint8Array.from(BLUE.yuv), { format: 'I420', ...size, timestamp: 0, colorSpace: BT709 });
  const planes = planesOf(frame)!;
  const pixels = new Uint8Array(16);
  try {
    for (const strength of STRENGTHS) {
      await convertToRgba(frame, planes, new Uint8Array(planes.bytes), strength, pixels);
      if (BLUE.rgb.every((value, i) => Math.abs(value - pixels[i]!) <= 2)) return strength;
    }
    return null;
  } finally {
    frame.close();
  }
}

/** The formats of decoded frames: how many pixels across and down share their chroma, and the bits of each value. */
const FORMATS: Record<string, { across: number; down: number; bits: number }> = {
  I420: { across: 2, down: 2, bits: 8 },
  I422: { across: 2, down: 1, bits: 8 },
  I444: { across: 1, down: 1, bits: 8 },
  I420P10: { across: 2, down: 2, bits: 10 },
  I422P10: { across: 2, down: 1, bits: 10 },
  I444P10: { across: 1, down: 1, bits: 10 },
};

/**
 * The number of luma values, of values in each chroma plane, and of those in a row. `bytes` is the memory for a frame
 * and a second blue plane.
 */
type Planes = { luma: number; chroma: number; row: number; bits: number; bytes: number };

function planesOf({ format, visibleRect }: VideoFrame): Planes | null {
  const kind = FORMATS[format ?? ''];
  if (!kind || !visibleRect) return null;
  const { width, height } = visibleRect;
  const row = Math.ceil(width / kind.across);
  const chroma = row * Math.ceil(height / kind.down);
  const luma = width * height;
  return { luma, chroma, row, bits: kind.bits, bytes: (luma + 3 * chroma) * Math.ceil(kind.bits / 8) };
}

/** Copies a frame in BT.709 into `memory` as it was decoded, and converts it to RGBA in `pixels`. */
async function convertToRgba(
  frame: VideoFrame,
  { luma, chroma, row, bits }: Planes,
  memory: Uint8Array,
  strength: number,
  pixels: Uint8Array,
): Promise<void> {
  await frame.copyTo(memory);
  const values = bits > 8 ? new Uint16Array(memory.buffer) : memory;
  const grey = 2 ** (bits - 1);
  const factor = Math.round(strength * 4096);
  const red = luma + chroma;
  const blue = red + chroma;
  for (let i = 0; i < chroma; i++) {
    const stronger = grey + ((factor * (values[luma + i]! - grey) + 2048) >> 12);
    values[blue + i] = Math.min(2 * grey - 1, Math.max(0, stronger));
  }
  const bytes = values.BYTES_PER_ELEMENT;
  const { width, height } = frame.visibleRect!;
  const changed = new VideoFrame(memory, {
    format: frame.format!,
    codedWidth: width,
    codedHeight: height,
    timestamp: 0,
    colorSpace: frame.colorSpace,
    layout: [
      { offset: 0, stride: width * bytes },
      { offset: blue * bytes, stride: row * bytes },
      { offset: red * bytes, stride: row * bytes },
    ],
  });
  try {
    await changed.copyTo(pixels, { format: 'RGBA' });
  } finally {
    changed.close();
  }
}

export type FrameCopy = {
  /** Identifies the frame within its video. */
  timestamp: number;
  width: number;
  height: number;
  /** RGBA, the bottom row first. */
  pixels: Uint8Array<ArrayBuffer>;
  /**
   * The same frame as an encoder needs it: YUV 4:2:0 in BT.709, the top row first. Null if it was decoded differently.
   */
  yuv: Uint8Array | null;
  /** The memory that both were made in, to be used again: RGBA and the decoded frame, the top row first. */
  colors: Uint8Array;
  decoded: Uint8Array;
};

/** Uploads a video frame under `key`, from its copy if there is one. */
export function uploadFrame(
  comp: Compositor,
  key: string,
  { image, width, height }: { image: VideoFrame | HTMLVideoElement; width: number; height: number },
  copy: FrameCopy | null,
): void {
  if (copy) comp.uploadPixels(key, copy.width, copy.height, copy.pixels);
  else comp.upload(key, image, width, height);
}

/**
 * Copies the current frame of a video, and reuses the memory of its `last` copy. Returns null when only the browser can
 * convert the frame correctly.
 */
export async function copyFrame(
  source: VideoFrame | HTMLVideoElement,
  last: FrameCopy | null,
): Promise<FrameCopy | null> {
  const frame = new VideoFrame(source);
  try {
    const { timestamp, format, visibleRect, flip, displayWidth: width, displayHeight: height } = frame;
    if (last?.timestamp === timestamp) return last;
    const { width: w = 0, height: h = 0 } = visibleRect ?? {};
    const way = pixelOrder(w, h, frame.rotation);
    if (flip || !way || way.width !== width || way.height !== height) return null;
    const { matrix, primaries, transfer, fullRange } = frame.colorSpace;
    const planes = matrix === 'bt709' && !fullRange ? planesOf(frame) : null;
    const strength = planes && (await blueStrength());
    if (format !== 'I420' && strength === null) return null;

    const length = w * h * 4;
    const pixels = last?.pixels.length === length ? last.pixels : new Uint8Array(length);
    const colors = last?.colors.length === length ? last.colors : new Uint8Array(length);
    const needed = planes?.bytes ?? 0;
    const decoded = last?.decoded.length === needed ? last.decoded : new Uint8Array(needed);
    if (planes && strength) await convertToRgba(frame, planes, decoded, strength, colors);
    else await frame.copyTo(colors, { format: 'RGBA' });
    rotatePixels(colors, way, pixels);

    const isStandard = strength && format === 'I420' && primaries === 'bt709' && transfer === 'bt709';
    const isEven = w % 2 === 0 && h % 2 === 0;
    const yuv = isStandard && isEven && frame.rotation === 0 ? decoded.subarray(0, w * h * 1.5) : null;
    return { timestamp, width, height, pixels, yuv, colors, decoded };
  } finally {
    frame.close();
  }
}

/**
 * The order in which decoded pixels have to be read for a turned picture, the bottom row first. Steps are in pixels.
 */
type PixelOrder = { width: number; height: number; start: number; toPixel: number; toRow: number };

function pixelOrder(w: number, h: number, rotation: number | undefined): PixelOrder | null {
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

function rotatePixels(decoded: Uint8Array, { width, start, toPixel, toRow }: PixelOrder, pixels: Uint8Array): void {
  const from = new Uint32Array(decoded.buffer);
  const to = new Uint32Array(pixels.buffer);
  for (let at = 0, row = start; at < to.length; at += width, row += toRow) {
    if (toPixel === 1) to.set(from.subarray(row, row + width), at);
    else for (let x = 0; x < width; x++) to[at + x] = from[row + x * toPixel]!;
  }
}
