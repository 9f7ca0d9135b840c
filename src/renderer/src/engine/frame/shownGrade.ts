/**
 * Chooses the grade that a frame is drawn with: the stored one, a part of it for the colour tools, or one with a LUT on
 * trial.
 */

import { withLut } from '#shared/color/changeNodes.ts';
import { type ColorLayer, type Grade, type LutRef, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { keyHolders, layersBefore, sourceChain } from '#shared/color/nodes.ts';
import { gradeAtNode } from '#shared/color/passes.ts';
import type { Clip } from '#shared/project.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import type { Mattes } from '../gl/selection.ts';
import { withTrackedShapes } from '../masks/trackedMasks.ts';
import type { Frame } from './frame.ts';

/** What is shown of a node: its input, its selection ("mask"), this node alone ("solo"), or its output ("upto"). */
export type NodeView = 'input' | 'mask' | 'solo' | 'upto';

/** `clipId` and `clipIds` can be `WHOLE_VIDEO`. */
export type ColorTools = {
  /** No colour work at all. */
  bypassColor?: boolean;
  inspect?: { clipId: string; layerId: string; mode: NodeView } | null;
  /** Shows a LUT on trial in these clips. Without any, it is applied to the whole frame. */
  tryLut?: { lut: LutRef; clipIds: string[]; nodeId?: string | null } | null;
};

export function clipGrade({ bypassColor, inspect, tryLut }: ColorTools, { id, color }: Clip): Grade | undefined {
  if (bypassColor) return undefined;
  if (inspect?.clipId === id) return inspected(color, inspect.layerId, inspect.mode);
  if (!tryLut?.clipIds.includes(id)) return color;
  // With several clips, the node can't be in all of them: the LUT then goes into the first node of each.
  return withLut(color, tryLut.lut, tryLut.clipIds.length === 1 ? tryLut.nodeId : null);
}

/** Returns the clip's grade at the frame's time: with tracked shapes, and without nodes that wait for a matte. */
export function gradeNow({ project, t, options }: Frame, clip: Clip, mattes?: Mattes): Grade | undefined {
  return withReadyMattes(withTrackedShapes(project, clip, clipGrade(options, clip), t), mattes);
}

/** Removes the nodes whose matte isn't loaded yet. Without it, they would change the whole picture. */
export function withReadyMattes(grade: Grade | undefined, ready: Mattes = {}): Grade | undefined {
  const layers = grade?.layers ?? [];
  const isWaiting = ({ mask: { matte } }: ColorLayer) => !!matte && !(matteId(matte) in ready);
  if (!grade || !layers.some(isWaiting)) return grade;
  return { ...grade, layers: layers.filter((layer) => ![layer, ...sourceChain(layers, layer)].some(isWaiting)) };
}

/** Returns the grades that are applied to the whole frame, in their order. */
export function videoGrades({ bypassColor, inspect, tryLut }: ColorTools, own: Grade | undefined): Grade[] {
  if (bypassColor) return [];
  let grade = own;
  if (inspect?.clipId === WHOLE_VIDEO) grade = inspected(own, inspect.layerId, inspect.mode);
  if (tryLut?.clipIds.includes(WHOLE_VIDEO)) grade = withLut(grade, tryLut.lut, tryLut.nodeId);
  const grades = grade ? [grade] : [];
  if (tryLut?.clipIds.length === 0) grades.push(withLut(undefined, tryLut.lut));
  return grades;
}

/** Returns the part of a grade that shows one of its nodes. */
export function inspected(grade: Grade | undefined, nodeId: string, mode: NodeView): Grade | undefined {
  if (mode === 'upto' || mode === 'solo') return gradeAtNode(grade, nodeId, mode);
  const layers = grade?.layers ?? [];
  const index = layers.findIndex(({ id }) => id === nodeId);
  const node = layers[index];
  if (!grade || !node) return grade;
  const before = [...layersBefore(layers, index), ...keyHolders(layers, index)];
  if (mode === 'input') return { ...grade, layers: before };
  return { ...grade, layers: [...before, { ...node, enabled: true, view: true, group: undefined }] };
}
