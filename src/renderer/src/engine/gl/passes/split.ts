/** Shows a frame before and after colour work, side by side: keeps the one while the other is drawn. */

import type { Compositor } from '../Compositor.ts';
import { drawPlain } from './plain.ts';

/** Keeps a copy of the scene. */
export function hold(comp: Compositor): void {
  const { targets } = comp;
  const scene = comp.drawScene();
  if (comp.held && (comp.held.w !== scene.w || comp.held.h !== scene.h)) {
    targets.giveBack(comp.held);
    comp.held = null;
  }
  comp.held ??= targets.take(scene.w, scene.h);
  comp.gpu.into(comp.held);
  drawPlain(comp.gpu, scene);
}

/** Draws the kept frame to the right of `at`, a share of the width. If it has another size, nothing happens. */
export function splitWithHeld(comp: Compositor, at: number): void {
  const { held } = comp;
  const scene = comp.drawScene();
  if (held?.w !== scene.w || held.h !== scene.h) return;
  const x = Math.min(scene.w, Math.max(0, Math.round(at * scene.w)));
  comp.gpu.into(scene, false, { x, y: 0, w: scene.w - x, h: scene.h });
  drawPlain(comp.gpu, held);
}
