/**
 * A pool of render targets. Passes take one, and give it back when they have finished, so that others can use it again.
 */

import type { Gpu, Target } from './Gpu.ts';

/** The memory for unused targets. Two of any size always stay, since a chain of passes alternates between two. */
const IDLE_BYTES = 512 * 2 ** 20;

export class TargetPool {
  private readonly gpu: Gpu;
  /** The one that was given back last is at the end. */
  private readonly idle: Target[] = [];
  private idleBytes = 0;

  constructor(gpu: Gpu) {
    this.gpu = gpu;
  }

  /** Returns a target with old contents: clear it, or draw over all of it. `coarse` gives it only 8 bits a channel. */
  take(w: number, h: number, coarse = false): Target {
    const format = coarse ? this.gpu.gl.RGBA8 : this.gpu.fineFormat;
    for (let i = this.idle.length - 1; i >= 0; i--) {
      const target = this.idle[i]!;
      if (target.w !== w || target.h !== h || target.format !== format) continue;
      this.idle.splice(i, 1);
      this.idleBytes -= bytes(target);
      return target;
    }
    return this.gpu.newTarget(w, h, format);
  }

  giveBack(target: Target): void {
    this.idle.push(target);
    this.idleBytes += bytes(target);
    while (this.idleBytes > IDLE_BYTES && this.idle.length > 2) this.drop(this.idle.shift()!);
  }

  /** Deletes all unused targets. For a new frame size, as they have the old one. */
  dropIdle(): void {
    for (const target of this.idle.splice(0)) this.drop(target);
  }

  private drop(target: Target): void {
    this.idleBytes -= bytes(target);
    this.gpu.deleteTarget(target);
  }
}

function bytes({ w, h, format }: Target): number {
  const { RGBA32F, RGBA16F } = WebGL2RenderingContext;
  return w * h * (format === RGBA32F ? 16 : format === RGBA16F ? 8 : 4);
}
