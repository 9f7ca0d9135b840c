/** The chain of colour nodes: numbered, joined into groups, taking selections from one another, and copied. */

import { parseTrack } from '../tracking/motionTrack.ts';
import {
  type ColorLayer,
  type ColorMask,
  type ColorShape,
  completeGrade,
  type Grade,
  hasSelection,
  type NodeGroup,
  usesBasic,
  usesCurves,
  usesHsl,
  usesLut,
  usesWheels,
} from './grade.ts';

/** The id of node 1, which is the grade's own correction. */
export const BASE_NODE = 'base';

/** The numbered view of one node of a grade. */
export type ColorNode = {
  id: string;
  number: number;
  name: string;
  enabled: boolean;
  amount: number;
  grade: Grade;
  /** Null for node 1, which works on the whole picture. */
  mask: ColorMask | null;
  layer: ColorLayer | null;
  group?: string;
};

export function colorNodes(grade: Partial<Grade> = {}): ColorNode[] {
  const base: ColorNode = {
    id: BASE_NODE,
    number: 1,
    name: grade.baseName ?? '',
    enabled: !grade.baseOff,
    amount: grade.baseAmount ?? 1,
    grade: completeGrade(grade),
    mask: null,
    layer: null,
  };
  const layers = (grade.layers ?? []).map((layer, i) => ({
    id: layer.id,
    number: i + 2,
    name: layer.name,
    enabled: layer.enabled,
    amount: layer.amount,
    grade: completeGrade(layer.grade),
    mask: layer.mask,
    layer,
    group: layer.group,
  }));
  return [base, ...layers];
}

export type NodeUse = 'person' | 'subject' | 'key' | 'shape' | 'lut' | 'basic' | 'hsl' | 'curves' | 'wheels';

/** What a node selects by and corrects with, for the marks on its box. */
export function nodeUses({ grade, mask }: ColorNode): NodeUse[] {
  const uses: NodeUse[] = [];
  if (mask?.matte) uses.push(mask.matte.kind === 'person' ? 'person' : 'subject');
  if (mask?.key.on) uses.push('key');
  if (mask && mask.shape.type !== 'none') uses.push('shape');
  if (usesLut(grade)) uses.push('lut');
  if (usesBasic(grade)) uses.push('basic');
  if (usesHsl(grade)) uses.push('hsl');
  if (usesCurves(grade)) uses.push('curves');
  if (usesWheels(grade)) uses.push('wheels');
  return uses;
}

/** A single node, or the neighbours that are joined in one group. */
export type GroupRun<T> = { id?: string; group?: NodeGroup; members: T[] };

export function groupRuns<T extends { group?: string }>(
  nodes: T[],
  groups: Record<string, NodeGroup> = {},
): GroupRun<T>[] {
  const runs: GroupRun<T>[] = [];
  for (const node of nodes) {
    const group = node.group === undefined ? undefined : groups[node.group];
    const last = runs.at(-1);
    if (!group) runs.push({ members: [node] });
    else if (last?.id === node.group) last?.members.push(node);
    else runs.push({ id: node.group, group, members: [node] });
  }
  return runs;
}

/** The layers that a node takes its selection from, directly or through others, the nearest first. */
export function sourceChain(layers: ColorLayer[], layer: ColorLayer): ColorLayer[] {
  const chain: ColorLayer[] = [];
  let source = sourceOf(layers, layer);
  while (source && !chain.includes(source)) {
    chain.push(source);
    source = sourceOf(layers, source);
  }
  return chain;
}

function sourceOf(layers: ColorLayer[], { mask: { from } }: ColorLayer): ColorLayer | undefined {
  return from ? layers.find(({ id }) => id === from.node) : undefined;
}

/** Whether a node takes its selection from itself, through others. */
export function keyLoop(layers: ColorLayer[], id: string): boolean {
  const layer = layers.find((other) => other.id === id);
  return !!layer && sourceChain(layers, layer).includes(layer);
}

function sharesGroup(a: ColorLayer, b: ColorLayer): boolean {
  return a.group !== undefined && a.group === b.group;
}

/** The layers that a node may take its selection from. */
export function keySources(grade: Partial<Grade>, nodeId: string): ColorLayer[] {
  const layers = grade.layers ?? [];
  const at = layers.findIndex(({ id }) => id === nodeId);
  const node = layers[at];
  if (!node) return [];
  return layers.filter(
    (other, i) => other !== node && (i < at || sharesGroup(other, node)) && !sourceChain(layers, other).includes(node),
  );
}

/** The layers whose result a node receives: those before it, without its own group's. */
export function layersBefore(layers: ColorLayer[], index: number): ColorLayer[] {
  const node = layers[index];
  return layers.slice(0, index).filter((layer) => !node || !sharesGroup(layer, node));
}

/** The members of a node's group that it takes its selection from, switched off so that they only make selections. */
export function keyHolders(layers: ColorLayer[], index: number): ColorLayer[] {
  const node = layers[index];
  if (!node) return [];
  const chain = sourceChain(layers, node);
  const outside = chain.findIndex((source) => source === node || !sharesGroup(source, node));
  return chain
    .slice(0, outside < 0 ? chain.length : outside)
    .reverse()
    .map((source) => ({ ...source, enabled: false, group: undefined }));
}

/**
 * Repairs a grade in place after its nodes moved, came or went. A group is one run of at least two neighbours;
 * a selection comes from an earlier node or from the same group, and never leads back to its taker.
 * A node that loses its whole selection by this is switched off.
 */
export function tidyGroups(grade: Grade): void {
  const layers = grade.layers ?? [];
  const kept = new Set<string>();
  for (const { id, members } of groupRuns(layers, grade.groups)) {
    if (id !== undefined && members.length > 1 && !kept.has(id)) kept.add(id);
    else for (const layer of members) delete layer.group;
  }
  for (const id in grade.groups) if (!kept.has(id)) delete grade.groups[id];
  if (kept.size === 0) delete grade.groups;

  const affected: ColorLayer[] = [];
  layers.forEach((layer, at) => {
    if (!layer.mask.from) return;
    const source = sourceOf(layers, layer);
    const reachable = source && (layers.indexOf(source) < at || sharesGroup(source, layer));
    if (reachable && !keyLoop(layers, layer.id)) return;
    delete layer.mask.from;
    affected.push(layer);
  });
  switchOffWithoutSelection(layers, affected);
}

/**
 * A grade made ready for another clip or for the saved looks: with fresh node ids, and without what means
 * something on its own clip only. `flat` is for adjustments and the whole video, where no subject can be cut out.
 */
export function gradeCopy(grade: Grade, newId: () => string, flat = false): Grade {
  const copy = structuredClone(grade);
  const layers = copy.layers ?? [];
  const ids = new Map(layers.map(({ id }) => [id, newId()]));
  for (const layer of layers) {
    layer.id = ids.get(layer.id)!;
    delete layer.view;
    stopFollowing(layer.mask.shape);
    const { from } = layer.mask;
    if (from) from.node = ids.get(from.node) ?? from.node;
  }
  tidyGroups(copy);
  dropMattes(layers, flat);
  return copy;
}

/** A shape that follows something is stored relative to it. Freed, it lies where it was when the following began. */
function stopFollowing(shape: ColorShape): void {
  const { follow } = shape;
  delete shape.follow;
  const picked = follow && !follow.pending && parseTrack(follow.track);
  if (picked && 'x' in picked) Object.assign(shape, { x: picked.x - 0.5, y: picked.y - 0.5 });
}

function dropMattes(layers: ColorLayer[], every: boolean): void {
  const affected = layers.filter(({ mask: { matte } }) => matte && (every || matte.kind === 'object'));
  for (const layer of affected) {
    layer.mask.matte = null;
    delete layer.beauty;
  }
  switchOffWithoutSelection(layers, affected);
}

/**
 * Switches off the nodes that lost a part of their selection and have none left: they would change the whole picture.
 * The same goes for nodes that took their selection from them.
 */
function switchOffWithoutSelection(layers: ColorLayer[], affected: ColorLayer[]): void {
  // Grows while it is walked: each node that is switched off takes the selection from others.
  for (const layer of affected) {
    if (hasSelection(layer.mask)) continue;
    layer.enabled = false;
    for (const taker of layers) {
      if (taker.mask.from?.node !== layer.id) continue;
      delete taker.mask.from;
      affected.push(taker);
    }
  }
}
