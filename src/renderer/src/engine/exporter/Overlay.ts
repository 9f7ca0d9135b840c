/** What lies over the footage of a film: drawn once for as long as it stays the same, and then laid over each frame. */

import type { Compositor } from '../gl/Compositor.ts';
import type { Box, Target } from '../gl/Gpu.ts';
import type { PlainLayer } from '../gl/ground.ts';
import { drawPlain } from '../gl/plain.ts';

export class Overlay {
  readonly box: Box;
  /** RGBA, the bottom row first, its colours multiplied by their alpha. None until it is drawn, and where it is empty. */
  pixels = new Uint8Array();
  private readonly layers: PlainLayer[];

  constructor(layers: PlainLayer[], { w, h }: Compositor['size']) {
    const x = Math.max(0, Math.min(...layers.map(({ box }) => box.x)));
    const y = Math.max(0, Math.min(...layers.map(({ box }) => box.y)));
    const right = Math.min(w, Math.max(...layers.map(({ box }) => box.x + box.w)));
    const top = Math.min(h, Math.max(...layers.map(({ box }) => box.y + box.h)));
    this.box = { x, y, w: Math.max(0, right - x), h: Math.max(0, top - y) };
    this.layers = layers;
  }

  isOf(layers: PlainLayer[]): boolean {
    return layers.length === this.layers.length && layers.every((layer, i) => isSame(layer, this.layers[i]!));
  }

  /** Draws what has to be read into `pixels`. The target is the caller's to give back. */
  draw({ gpu, targets, size }: Compositor): Target {
    this.pixels = new Uint8Array(this.box.w * this.box.h * 4);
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

  /** Lays it over a frame that is `width` pixels wide and has nothing transparent. */
  layOver(frame: Uint8Array, width: number): void {
    const { x, y, w, h } = this.box;
    const over = new Uint32Array(this.pixels.buffer);
    const under = new Uint32Array(frame.buffer);
    for (let row = 0; row < h; row++) {
      const to = (y + row) * width + x;
      const from = row * w;
      for (let i = 0; i < w; i++) {
        const pixel = over[from + i]!;
        if (pixel !== 0) under[to + i] = pixel + dimmed(under[to + i]!, 255 - (pixel >>> 24));
      }
    }
  }
}

function isSame(a: PlainLayer, b: PlainLayer): boolean {
  return (
    a.picture === b.picture &&
    a.version === b.version &&
    a.opacity === b.opacity &&
    a.place.every((value, i) => value === b.place[i])
  );
}

/** All four channels times `share` / 255, rounded, two of them at a time. */
function dimmed(pixel: number, share: number): number {
  const even = (pixel & 0xff00ff) * share + 0x800080;
  const odd = ((pixel >>> 8) & 0xff00ff) * share + 0x800080;
  const evenPart = ((even + ((even >>> 8) & 0xff00ff)) >>> 8) & 0xff00ff;
  return evenPart + ((odd + ((odd >>> 8) & 0xff00ff)) & 0xff00ff00);
}
