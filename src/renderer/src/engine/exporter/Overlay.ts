/** What lies over the footage of a film: drawn once for as long as it stays the same, and then laid over each frame. */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { areSameLayers, type PlainLayer } from '../gl/deferredFrame.ts';
import type { Target, TargetBox } from '../gl/Gpu.ts';
import { drawPlain } from '../gl/passes/plain.ts';
import { BLACK, sharedAlpha, toYuv } from './yuv.ts';

export class Overlay {
  /** Its sides are even, as those of frames. */
  readonly box: TargetBox;
  isDrawn = false;
  private readonly layers: PlainLayer[];
  /** How it looks over black. */
  private yuv = new Uint8Array();
  private alpha = new Uint8Array();
  private sharedAlpha = new Uint8Array();

  constructor(layers: PlainLayer[], { w, h }: Compositor['size']) {
    const boxes = layers.map(({ box }) => box);
    const [x, right] = evenRange(
      boxes.flatMap((box) => [box.x, box.x + box.w]),
      w,
    );
    const [y, top] = evenRange(
      boxes.flatMap((box) => [box.y, box.y + box.h]),
      h,
    );
    this.box = { x, y, w: right - x, h: top - y };
    this.layers = layers;
  }

  isOf(layers: PlainLayer[]): boolean {
    return areSameLayers(layers, this.layers);
  }

  /** Draws its `box` of the frame. The target is the caller's to give back. */
  draw(comp: Compositor): Target {
    const { gpu, targets, size } = comp;
    this.isDrawn = true;
    for (const { picture } of this.layers) comp.uploaded(picture);
    const target = targets.take(size.w, size.h, true);
    gpu.into(target, false, this.box);
    gpu.gl.clearColor(0, 0, 0, 0);
    gpu.gl.clear(gpu.gl.COLOR_BUFFER_BIT);
    for (const { picture, place, opacity, box } of this.layers) {
      gpu.into(target, true, box);
      drawPlain(gpu, picture, place, opacity);
    }
    return target;
  }

  /** Takes what was drawn: RGBA, the bottom row first, multiplied by its alpha. */
  take(pixels: Uint8Array): void {
    const { w, h } = this.box;
    this.yuv = new Uint8Array(w * h * 1.5);
    toYuv(pixels, this.box, this.yuv);
    this.sharedAlpha = sharedAlpha(pixels, this.box);
    this.alpha = new Uint8Array(w * h);
    for (let row = 0, to = 0; row < h; row++) {
      for (let x = 0, from = 4 * w * (h - 1 - row) + 3; x < w; x++, from += 4) this.alpha[to++] = pixels[from]!;
    }
  }

  /** Lays it over a frame of w × h pixels. */
  layOver({ buffer }: Uint8Array, { w, h }: Compositor['size']): void {
    const frame = new Uint8ClampedArray(buffer);
    const { box, yuv, alpha, sharedAlpha } = this;
    const half = { x: box.x / 2, y: box.y / 2, w: box.w / 2, h: box.h / 2 };
    const size = box.w * box.h;
    blendRows(yuv, alpha, frame.subarray(0, w * h), w, box, BLACK.brightness);
    blendRows(yuv.subarray(size), sharedAlpha, frame.subarray(w * h, w * h * 1.25), w / 2, half, BLACK.color);
    blendRows(yuv.subarray(size * 1.25), sharedAlpha, frame.subarray(w * h * 1.25), w / 2, half, BLACK.color);
  }
}

/** So far colours go beyond what has them, in pixels. */
const BLEED = 4;

/** From the first to the last place, in even numbers inside of `length`. */
function evenRange(places: number[], length: number): [from: number, to: number] {
  const from = clamp(Math.min(...places) - BLEED, 0, length);
  const to = clamp(Math.max(...places) + BLEED, from, length);
  return [from - (from % 2), to + (to % 2)];
}

/** Lays rows of bytes over `under`, whose rows are `width` long: `x` from its left, `y` from its bottom. */
function blendRows(
  over: Uint8Array,
  alpha: Uint8Array,
  under: Uint8ClampedArray,
  width: number,
  { x, y, w, h }: TargetBox,
  black: number,
): void {
  const top = under.length / width - y - h;
  for (let row = 0, from = 0; row < h; row++) {
    for (let to = (top + row) * width + x, end = to + w; to < end; to++, from++) {
      const share = alpha[from]!;
      if (share === 0) continue;
      const left = (under[to]! - black) * (255 - share) + 128;
      under[to] = over[from]! + ((left + (left >> 8)) >> 8);
    }
  }
}
