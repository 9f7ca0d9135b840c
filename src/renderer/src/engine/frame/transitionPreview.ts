/** A transition in small, for pickers: the moment of a film in which two pictures meet. */

import { type TransitionId, transitionFx } from '#shared/motion/transitions.ts';
import { Compositor } from '../gl/Compositor.ts';
import { frameFx } from '../gl/passes/frameFx.ts';
import { drawPlain } from '../gl/passes/plain.ts';

const PICTURE = 'picture';

let comp: Compositor | null = null;

/**
 * Draws a picture as a transition moves it at `u`, from −1 where it begins to 1 where it ends; only the glitch looks at
 * the time `t`. What it gives is drawn on again next time. Null without graphics.
 */
export function drawTransitionPreview(
  picture: HTMLCanvasElement,
  id: TransitionId,
  u: number,
  t: number,
): Compositor['canvas'] | null {
  const { width, height } = picture;
  try {
    if (!comp || comp.lost) comp = new Compositor(document.createElement('canvas'));
  } catch {
    return null;
  }
  comp.setSize(width, height, width, height);
  comp.begin();
  comp.upload(PICTURE, picture, width, height);
  comp.gpu.into(comp.drawScene());
  drawPlain(comp.gpu, comp.picture(PICTURE)!);
  frameFx(comp, transitionFx(id, u, t));
  comp.end();
  return comp.canvas;
}
