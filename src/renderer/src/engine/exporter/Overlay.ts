/**
 * The layers over the footage, such as a title, when there is no GPU. They are drawn once and blended into every frame
 * on the processor, until one of them changes. `FrameReadback` and `preview/SoftwareScreen.ts` use it.
 */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { areSameLayers, type PlainLayer } from '../gl/deferredFrame.ts';
import type { Target, TargetBox } from '../gl/Gpu.ts';
import { drawPlain } from '../gl/passes/plain.ts';
import { BLACK, sharedAlpha, toYuv } from './yuv.ts';

export class Overlay {
  /** The part of the frame that the layers can change. Its sides are even, as chroma has half the size. */
  readonly box: TargetBox;
  isDrawn = false;
  private readonly layers: PlainLayer[];
  /** The layers over black. */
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

  hasLayers(layers: PlainLayer[]): boolean {
    return areSameLayers(layers, this.layers);
  }

  /** Draws the layers into a new target, within `box`. The caller gives the target back. */
  draw(comp: Compositor): Target {
    const { gpu, targets, size } = comp;
    this.isDrawn = true;
    for (const { picture } of this.layers) comp.ensureUploaded(picture);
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

  /** Keeps the drawn pixels: RGBA, the bottom row first, multiplied by their alpha. */
  setPixels(pixels: Uint8Array): void {
    const { w, h } = this.box;
    this.yuv = new Uint8Array(w * h * 1.5);
    toYuv(pixels, this.box, this.yuv);
    this.sharedAlpha = sharedAlpha(pixels, this.box);
    this.alpha = new Uint8Array(w * h);
    for (let row = 0, to = 0; row < h; row++) {
      for (let x = 0, from = 4 * w * (h - 1 - row) + 3; x < w; x++, from += 4) this.alpha[to++] = pixels[from]!;
    }
  }

  /** Blends the layers into a "yuv420p" frame of w × h pixels. */
  blendInto({ buffer }: Uint8Array, { w, h }: Compositor['size']): void {
    const frame = new Uint8ClampedArray(buffer);
    const { box, yuv, alpha, sharedAlpha } = this;
    const half = { x: box.x / 2, y: box.y / 2, w: box.w / 2, h: box.h / 2 };
    const size = box.w * box.h;
    blendRows(yuv, alpha, frame.subarray(0, w * h), w, box, BLACK.luma);
    blendRows(yuv.subarray(size), sharedAlpha, frame.subarray(w * h, w * h * 1.25), w / 2, half, BLACK.chroma);
    blendRows(yuv.subarray(size * 1.25), sharedAlpha, frame.subarray(w * h * 1.25), w / 2, half, BLACK.chroma);
  }
}

/** How far chroma reaches beyond the pixels that it comes from, in pixels. */
const BLEED = 4;

/** Returns the range from the first to the last place, with `BLEED` around it, as even numbers from 0 to `length`. */
function evenRange(places: number[], length: number): [from: number, to: number] {
  const from = clamp(Math.min(...places) - BLEED, 0, length);
  const to = clamp(Math.max(...places) + BLEED, from, length);
  return [from - (from % 2), to + (to % 2)];
}

/** Blends rows of bytes into `under`, `x` from its left and `y` from its bottom. Its own rows are `width` long. */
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
