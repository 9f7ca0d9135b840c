/**
 * Keeps the finished strokes of a drawing as one picture. It also keeps a few earlier states of it, so that a drawing
 * that is played backwards isn't painted from its first stroke every time.
 */

import type { Size } from '#shared/geometry.ts';
import type { Stroke } from '#shared/layers/drawing.ts';
import { clearSurface, newSurface, type Surface } from './surface.ts';

const MOST_STATES = 6;
/** No state is kept for fewer points than this, since painting them again is faster. */
const WORTH_KEEPING = 2000;

export class DoneStrokes {
  private readonly surface = newSurface();
  private strokes: Stroke[] = [];
  private states: { count: number; surface: Surface }[] = [];

  get canvas(): HTMLCanvasElement {
    return this.surface.canvas;
  }

  /** Removes all strokes, and sets the size. */
  clear(size: Size): void {
    clearSurface(this.surface, size);
    this.strokes = [];
    this.states = [];
  }

  /** Shows exactly these strokes. `all` are the strokes that the whole drawing has. */
  show(strokes: Stroke[], all: Stroke[], paint: (on: Surface, stroke: Stroke) => void): void {
    const kept = this.strokes.findIndex((stroke, i) => stroke !== strokes[i]);
    if (kept >= 0) this.goBack(kept);
    const goal = pointsOf(kept >= 0 ? strokes : all);
    for (const stroke of strokes.slice(this.strokes.length)) {
      paint(this.surface, stroke);
      this.strokes.push(stroke);
      this.keepState(goal);
    }
  }

  /** Goes back to the last kept state with no more than `count` strokes. */
  private goBack(count: number): void {
    this.states = this.states.filter((state) => state.count <= count);
    const state = this.states.at(-1);
    this.strokes.length = state?.count ?? 0;
    clearSurface(this.surface, this.canvas);
    if (state) this.surface.drawImage(state.surface.canvas, 0, 0);
  }

  /** Keeps the current state if it is time for one. States are spread evenly up to `goal` points. */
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
