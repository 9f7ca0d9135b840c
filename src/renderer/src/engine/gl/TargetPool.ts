/** Render targets that are borrowed for a pass or a frame: whoever asks next for a size gets the same ones again. */

import type { Gpu, Target } from './Gpu.ts';

/** What may lie unused. Two targets stay whatever their size: a chain of passes goes back and forth between them. */
const IDLE_BYTES = 512 * 2 ** 20;

export class TargetPool {
  private readonly gpu: Gpu;
  /** The one returned last is at the end. */
  private readonly idle: Target[] = [];
  private idleBytes = 0;

  constructor(gpu: Gpu) {
    this.gpu = gpu;
  }

  /** Its contents are whatever was drawn there last. `coarse` is for what needs no more than 8 bits a channel. */
  take(w: number, h: number, coarse = false): Target {
    const float = !coarse && this.gpu.floatTargets;
    for (let i = this.idle.length - 1; i >= 0; i--) {
      const target = this.idle[i]!;
      if (target.w !== w || target.h !== h || target.float !== float) continue;
      this.idle.splice(i, 1);
      this.idleBytes -= bytes(target);
      return target;
    }
    const { gl } = this.gpu;
    return this.gpu.newTarget(w, h, float ? gl.RGBA16F : gl.RGBA8);
  }

  give(target: Target): void {
    this.idle.push(target);
    this.idleBytes += bytes(target);
    while (this.idleBytes > IDLE_BYTES && this.idle.length > 2) this.drop(this.idle.shift()!);
  }

  /** For a new frame size: nothing of the old one is asked for again. */
  dropIdle(): void {
    for (const target of this.idle.splice(0)) this.drop(target);
  }

  private drop(target: Target): void {
    this.idleBytes -= bytes(target);
    this.gpu.deleteTarget(target);
  }
}

function bytes({ w, h, float }: Target): number {
  return w * h * (float ? 8 : 4);
}
