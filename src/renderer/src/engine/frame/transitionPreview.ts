/** Draws small previews of transitions, for pickers. */

import { type TransitionId, transitionFx } from '#shared/motion/transitions.ts';
import { Compositor } from '../gl/Compositor.ts';
import { frameFx } from '../gl/passes/frameFx.ts';
import { drawPlain } from '../gl/passes/plain.ts';

const PICTURE = 'picture';

let comp: Compositor | null = null;

/**
 * Draws a picture with the effect of a transition at `u`, from −1 at its beginning to 1 at its end. Only the glitch
 * depends on the time `t`. The next call draws on the same canvas. Returns null without WebGL.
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
