/** Applies a grade to everything drawn so far: for adjustment layers, and for the grade of the whole video. */

import { type Grade, isNeutral } from '#shared/color/grade.ts';
import { colorPasses } from '#shared/color/passes.ts';
import type { Compositor } from '../Compositor.ts';
import { drawNodes, releaseNodeSelections } from './nodes.ts';

/** `amount` is the strength of the grade, 0 to 1. `mask` is the texture key of the clip's own masks. */
export function adjust(comp: Compositor, grade: Grade | null, amount = 1, mask: string | null = null): void {
  if (!grade || isNeutral(grade) || amount <= 0) return;
  const run = { amount: Math.min(1, amount), mask, mattes: {}, keptSelections: new Map() };
  const graded = drawNodes(comp, run, colorPasses(grade), comp.drawScene());
  releaseNodeSelections(comp, run);
  if (graded) comp.replaceScene(graded);
}
