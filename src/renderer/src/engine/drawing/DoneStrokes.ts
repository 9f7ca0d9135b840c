/**
 * The strokes of a drawing that are done, as one picture. Earlier states of it are kept here and there, so that a drawing
 * that runs backwards isn't painted from its first stroke on each time.
 */

import type { Size } from '#shared/geometry.ts';
import type { Stroke } from '#shared/layers/drawing.ts';
import { clearSurface, newSurface, type Surface } from './surface.ts';

const MOST_STATES = 6;
/** Fewer points are painted again sooner than a state is kept. */
const WORTH_KEEPING = 2000;

export class DoneStrokes {
  private readonly surface = newSurface();
  private strokes: Stroke[] = [];
  private states: { count: number; surface: Surface }[] = [];

  get canvas(): HTMLCanvasElement {
    return this.surface.canvas;
  }

  /** Begins anew in this size. */
  clear(size: Size): void {
    clearSurface(this.surface, size);
    this.strokes = [];
    this.states = [];
  }

  /** Shows these strokes and no others; `coming` are all that there may be in the end. */
  show(strokes: Stroke[], coming: Stroke[], paint: (on: Surface, stroke: Stroke) => void): void {
    const kept = this.strokes.findIndex((stroke, i) => stroke !== strokes[i]);
    if (kept >= 0) this.goBack(kept);
    const goal = pointsOf(kept >= 0 ? strokes : coming);
    for (const stroke of strokes.slice(this.strokes.length)) {
      paint(this.surface, stroke);
      this.strokes.push(stroke);
      this.keepState(goal);
    }
  }

  /** To the last kept state with no more than `count` strokes. */
  private goBack(count: number): void {
    this.states = this.states.filter((state) => state.count <= count);
    const state = this.states.at(-1);
    this.strokes.length = state?.count ?? 0;
    clearSurface(this.surface, this.canvas);
    if (state) this.surface.drawImage(state.surface.canvas, 0, 0);
  }

  /** Spreads what states are left over the way to `goal`, in points. */
  private keepState(goal: number): void {
    const { strokes, states, canvas } = this;
    const count = states.at(-1)?.count ?? 0;
    const left = MOST_STATES - states.length;
    const apart = Math.max(WORTH_KEEPING, (goal - pointsOf(strokes.slice(0, count))) / (left + 1));
    if (left === 0 || pointsOf(strokes.slice(count)) < apart) return;
    const surface = newSurface();
    clearSurface(surface, canvas);
    surface.drawImage(canvas, 0, 0);
    states.push({ count: strokes.length, surface });
  }
}

function pointsOf(strokes: Stroke[]): number {
  return strokes.reduce((sum, { points }) => sum + points.length, 0);
}
