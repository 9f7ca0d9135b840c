/**
 * Changes the colour nodes of a grade: adds, copies, moves, joins and resets them; `nodes.ts` reads them. Unless said
 * otherwise, a function changes the grade in place, and returns null or false when there was nothing to change.
 */

import { nanoid } from 'nanoid';
import { type ColorLayer, defaultGrade, type Grade, hasSelection, type LutRef, newColorLayer } from './grade.ts';
import { BASE_NODE, keySources, tidyGroups } from './nodes.ts';

export type NewNode = {
  name?: string;
  lut?: LutRef;
  /** Puts it into the group of the node that it is added to. If that has none, a new group of this kind is made. */
  beside?: 'parallel' | 'layer';
};

const newId = () => nanoid(8);

function indexOfNode({ layers = [] }: Grade, id: string | null): number {
  return layers.findIndex((layer) => layer.id === id);
}

/** The index after a node, or after the whole group that the node is in. */
function placeAfter({ layers = [] }: Grade, id: string | null): number {
  if (id === null || id === BASE_NODE) return 0;
  const at = layers.findIndex((layer) => layer.id === id);
  if (at < 0) return layers.length;
  const { group } = layers[at]!;
  let next = at + 1;
  while (group !== undefined && layers[next]?.group === group) next++;
  return next;
}

/** Puts a node into the chain and returns its id. */
function insertNode(grade: Grade, at: number, layer: ColorLayer): string {
  grade.layers ??= [];
  grade.layers.splice(at, 0, layer);
  tidyGroups(grade);
  return layer.id;
}

/** The group of a node, or a new one for it. */
function groupOf(grade: Grade, layer: ColorLayer, kind: 'parallel' | 'layer'): string {
  if (layer.group !== undefined && grade.groups?.[layer.group]) return layer.group;
  layer.group = nanoid(6);
  grade.groups = { ...grade.groups, [layer.group]: { kind } };
  return layer.group;
}

/** Returns the new node's id; null when the node that it should stand beside is missing. */
export function addNode(grade: Grade, afterId: string | null, { name = '', lut, beside }: NewNode): string | null {
  const layer = newColorLayer(newId(), name);
  if (lut) layer.grade.lut = { ...lut, intensity: 1, first: false };
  if (!beside) return insertNode(grade, placeAfter(grade, afterId), layer);

  const at = indexOfNode(grade, afterId);
  const neighbour = grade.layers?.[at];
  if (!neighbour) return null;
  layer.group = groupOf(grade, neighbour, beside);
  // Of nodes that lie over one another, the first is the uppermost.
  const isAbove = grade.groups![layer.group]!.kind === 'layer';
  return insertNode(grade, isAbove ? at : at + 1, layer);
}

/** Returns the copy's id. Node 1 is copied to node 2, without the nodes after it. */
export function duplicateNode(grade: Grade, id: string): string | null {
  if (id === BASE_NODE) {
    const { layers, groups, baseOff, baseAmount = 1, baseName = '', ...own } = structuredClone(grade);
    const copy = { ...newColorLayer(newId(), baseName), amount: baseAmount };
    copy.grade = { ...defaultGrade(), ...own, enabled: true };
    return insertNode(grade, 0, copy);
  }
  const at = indexOfNode(grade, id);
  const layer = grade.layers?.[at];
  if (!layer) return null;
  const { beauty, ...copy } = structuredClone(layer);
  return insertNode(grade, at + 1, { ...copy, id: newId() });
}

export function removeNode(grade: Grade, id: string): boolean {
  const at = indexOfNode(grade, id);
  if (at < 0) return false;
  grade.layers!.splice(at, 1);
  tidyGroups(grade);
  return true;
}

/** Moves a node one place back (-1) or on (1). A group that the node isn't in is passed as a whole. */
export function stepNode(grade: Grade, id: string, by: -1 | 1): boolean {
  const { layers = [] } = grade;
  const at = indexOfNode(grade, id);
  const layer = layers[at];
  const neighbour = layers[at + by];
  if (!layer || !neighbour) return false;
  let to = at + by;
  if (layer.group === undefined || layer.group !== neighbour.group) {
    delete layer.group;
    while (neighbour.group !== undefined && layers[to + by]?.group === neighbour.group) to += by;
  }
  layers.splice(at, 1);
  layers.splice(to, 0, layer);
  tidyGroups(grade);
  return true;
}

/** Takes a node out of its group and moves it to an index of the chain; 0 is right after node 1. */
export function placeNode(grade: Grade, id: string, to: number): boolean {
  const at = indexOfNode(grade, id);
  if (at < 0) return false;
  const [layer] = grade.layers!.splice(at, 1);
  delete layer!.group;
  insertNode(grade, Math.max(0, to), layer!);
  return true;
}

/** Puts a node beside another, in its group. */
export function joinNodes(
  grade: Grade,
  id: string,
  otherId: string,
  where: 'before' | 'after',
  kind: 'parallel' | 'layer',
): boolean {
  const { layers = [] } = grade;
  const layer = layers[indexOfNode(grade, id)];
  const other = layers[indexOfNode(grade, otherId)];
  if (!layer || !other || layer === other) return false;
  layers.splice(layers.indexOf(layer), 1);
  layer.group = groupOf(grade, other, kind);
  insertNode(grade, layers.indexOf(other) + (where === 'after' ? 1 : 0), layer);
  return true;
}

export function ungroupNodes(grade: Grade, groupId: string): boolean {
  const members = (grade.layers ?? []).filter(({ group }) => group === groupId);
  for (const layer of members) delete layer.group;
  tidyGroups(grade);
  return members.length > 0;
}

/** Makes a node use the selection of another one; null ends that. Without `invert`, it stays inverted if it was. */
export function takeSelection(grade: Grade, id: string, sourceId: string | null, invert?: boolean): boolean {
  const mask = grade.layers?.[indexOfNode(grade, id)]?.mask;
  if (!mask) return false;
  if (sourceId === null) delete mask.from;
  else {
    if (!keySources(grade, id).some((source) => source.id === sourceId)) return false;
    mask.from = { node: sourceId, ...((invert ?? mask.from?.invert) && { invert: true }) };
  }
  tidyGroups(grade);
  return true;
}

/** Adds a node for everything that another one doesn't select, and returns its id. */
export function addOutside(grade: Grade, id: string, name: string): string | null {
  const at = indexOfNode(grade, id);
  const source = grade.layers?.[at];
  if (!source || !hasSelection(source.mask)) return null;
  const layer = newColorLayer(newId(), name);
  layer.mask.from = { node: id, invert: true };
  if (source.group !== undefined) layer.group = source.group;
  return insertNode(grade, at + 1, layer);
}

/** Removes a node's own correction. Its selection, name and place stay, and so do the other nodes. */
export function resetNode(grade: Grade, id: string): boolean {
  if (id === BASE_NODE) {
    for (const field of ['soften', 'baseOff', 'baseAmount'] as const) delete grade[field];
    Object.assign(grade, defaultGrade(), { enabled: grade.enabled });
    return true;
  }
  const layer = grade.layers?.[indexOfNode(grade, id)];
  if (layer) layer.grade = defaultGrade();
  return !!layer;
}

/**
 * The id of the node that gets a LUT when none was named: null for node 1, or the node that matches the clip to
 * another. A match corrects each clip in its own way, so a LUT before it would look different on each of them.
 */
export function lutNode(grade: Grade | undefined): string | null {
  if (!grade || grade.lut) return null;
  return grade.layers?.findLast(({ match, mask }) => match && !hasSelection(mask))?.id ?? null;
}

/**
 * A copy of the grade in which this LUT replaces a node's own, at the same strength and switched on. Unless a node is
 * named, it is `lutNode`.
 */
export function withLut(stored: Grade | undefined, lut: LutRef, nodeId?: string | null): Grade {
  const grade = stored ?? defaultGrade();
  const into = nodeId ?? lutNode(grade);
  const node = grade.layers?.find(({ id }) => id === into);
  const { intensity = 1, first = false } = (node?.grade ?? grade).lut ?? {};
  const on = { enabled: true, lut: { ...lut, intensity, first } };
  if (!node) {
    const { baseOff, ...own } = grade;
    return { ...own, ...on };
  }
  const changed = { ...node, enabled: true, grade: { ...node.grade, ...on } };
  return { ...grade, enabled: true, layers: grade.layers?.map((layer) => (layer === node ? changed : layer)) };
}
