/** The chain of colour nodes: adding, arranging, switching and resetting them. Node 1 is `BASE_NODE`. */

import {
  addNode,
  addOutside,
  duplicateNode,
  joinNodes,
  type NewNode,
  placeNode,
  removeNode,
  resetNode,
  stepNode,
  takeSelection,
  ungroupNodes,
  withLut,
} from '#shared/color/changeNodes.ts';
import { defaultGrade, type Grade, type LutRef, type NodeGroup } from '#shared/color/grade.ts';
import { BASE_NODE, colorNodes } from '#shared/color/nodes.ts';
import { clamp01 } from '#shared/numbers.ts';
import { fill, texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { inOneStep } from '../history.ts';
import { editWhole } from '../timeline/clips.ts';
import {
  canGradeId,
  colorOf,
  dropColorKeys,
  editColorLayer,
  putColor,
  updateColor,
  updateColorLayer,
} from './grade.ts';

export function layerIdOf(nodeId: string | null): string | null {
  return nodeId && nodeId !== BASE_NODE ? nodeId : null;
}

/** Changes a copy of a target's grade, and puts the copy in its place if `change` returns something. */
function rearrange<T>(target: string, change: (grade: Grade) => T): T | null {
  if (!canGradeId(target)) return null;
  const grade = structuredClone(colorOf(target)) ?? defaultGrade();
  const done = change(grade);
  if (done) putColor(target, grade);
  return done;
}

/** The same for changes that return the id of a new node, which is edited from then on. */
function makeNode(target: string, change: (grade: Grade) => string | null): string | null {
  const id = rearrange(target, change);
  if (id !== null) editColorLayer(id);
  return id;
}

/** Adds a node at the end of the chain. */
export function addColorLayer(target: string): string | null {
  return makeNode(target, (grade) => addNode(grade, grade.layers?.at(-1)?.id ?? null, {}));
}

export function addColorNode(target: string, afterId: string | null, init: NewNode = {}): string | null {
  return makeNode(target, (grade) => addNode(grade, afterId, init));
}

export function duplicateColorNode(target: string, nodeId: string): string | null {
  return makeNode(target, (grade) => duplicateNode(grade, nodeId));
}

/** Adds a node for all that this one doesn't select. */
export function addOutsideNode(target: string, nodeId: string): string | null {
  const t = texts(get().lang);
  const node = colorNodes(colorOf(target)).find(({ id }) => id === nodeId);
  const label = node?.name || `${t('node')} ${node?.number}`;
  return makeNode(target, (grade) => addOutside(grade, nodeId, fill(t('nodeOutsideName'), label)));
}

export function removeColorLayer(target: string, layerId: string): void {
  if (rearrange(target, (grade) => removeNode(grade, layerId)) && get().colorLayerId === layerId) editColorLayer(null);
}

/** When the node was being edited, the one before it is from then on. */
export function removeColorNode(target: string, nodeId: string): void {
  const { layers = [] } = colorOf(target) ?? {};
  const before = layers[layers.findIndex(({ id }) => id === nodeId) - 1];
  const wasEdited = get().colorLayerId === nodeId;
  removeColorLayer(target, nodeId);
  if (wasEdited && before) editColorLayer(before.id);
}

/** Moves a node to an earlier (-1) or later (1) place in the chain. */
export function moveColorLayer(target: string, layerId: string, by: -1 | 1): void {
  rearrange(target, (grade) => stepNode(grade, layerId, by));
}

/** Takes a node out of its group, to a place among the others; 0 is right after node 1. */
export function moveColorNode(target: string, nodeId: string, to: number): void {
  rearrange(target, (grade) => placeNode(grade, nodeId, to));
}

/** Puts a node beside another, in its group or in a new one of that kind; false when one of them can't be joined. */
export function joinColorNodes(
  target: string,
  nodeId: string,
  targetId: string,
  where: 'before' | 'after' = 'after',
  kind: 'parallel' | 'layer' = 'parallel',
): boolean {
  return !!rearrange(target, (grade) => joinNodes(grade, nodeId, targetId, where, kind));
}

export function setColorGroup(target: string, groupId: string, { kind, blend }: Partial<NodeGroup>): void {
  if (!colorOf(target)?.groups?.[groupId]) return;
  updateColor(target, ({ groups }) => Object.assign(groups![groupId]!, kind && { kind }, blend && { blend }));
}

export function ungroupColorNodes(target: string, groupId: string): void {
  rearrange(target, (grade) => ungroupNodes(grade, groupId));
}

/**
 * Makes a node use the selection of another; null ends that. Without `invert`, it stays inverted if it was. False when
 * the other one can't provide it.
 */
export function setNodeKeyFrom(target: string, nodeId: string, sourceId: string | null, invert?: boolean): boolean {
  return !!rearrange(target, (grade) => takeSelection(grade, nodeId, sourceId, invert));
}

/** Renames a node. Without a name, node 1 gets its usual one back. */
export function renameColorNode(target: string, nodeId: string, name: string): void {
  const trimmed = name.trim();
  if (nodeId !== BASE_NODE)
    updateColorLayer(target, nodeId, (layer) => {
      layer.name = trimmed;
    });
  else
    updateColor(target, (grade) => {
      if (trimmed) grade.baseName = trimmed;
      else delete grade.baseName;
    });
}

export function setColorNodeOn(target: string, nodeId: string, on: boolean): void {
  if (nodeId !== BASE_NODE)
    updateColorLayer(target, nodeId, (layer) => {
      layer.enabled = on;
    });
  else
    updateColor(target, (grade) => {
      if (on) delete grade.baseOff;
      else grade.baseOff = true;
    });
}

export function setColorNodeAmount(target: string, nodeId: string, amount: number, history = true): void {
  const share = clamp01(amount);
  if (nodeId !== BASE_NODE)
    updateColorLayer(
      target,
      nodeId,
      (layer) => {
        layer.amount = share;
      },
      history,
    );
  else
    updateColor(
      target,
      (grade) => {
        grade.baseAmount = share;
      },
      history,
    );
}

/** Removes a node's own correction, with its keyframes. Its selection, name and place stay. */
export function resetColorNode(target: string, nodeId: string): void {
  if (!colorOf(target)) return;
  inOneStep(() => {
    rearrange(target, (grade) => resetNode(grade, nodeId));
    if (nodeId === BASE_NODE) editWhole(target, dropColorKeys);
  });
}

/** Puts a LUT on a node in place of the one it has, at the same strength, and switches it on. */
export function setColorNodeLut(target: string, nodeId: string | null, lut: LutRef): void {
  const layerId = layerIdOf(nodeId);
  const grade = colorOf(target);
  if (layerId === null || grade?.layers?.some(({ id }) => id === layerId))
    putColor(target, withLut(grade, lut, layerId));
}
