/** The order in which a grade is drawn: one pass a node, and one for each selection that other nodes take. */

import {
  BLEND_MODES,
  baseActive,
  type ColorLayer,
  type ColorMask,
  completeGrade,
  type Grade,
  type NodeGroup,
  takesPart,
} from './grade.ts';
import {
  BASE_NODE,
  type ColorNode,
  colorNodes,
  type GroupRun,
  groupRuns,
  keyHolders,
  layersBefore,
  sourceChain,
} from './nodes.ts';

export type ColorPass = {
  grade: Grade;
  /** Null for the whole picture. */
  mask: ColorMask | null;
  amount: number;
  /** Shows the selection in place of the correction. */
  view: boolean;
  /** `ALONE`, `PARALLEL`, or `STACKED` plus the place of the blend in `BLEND_MODES`. The shader reads the number. */
  mix: number;
  /** The picture that reaches this pass is kept: all passes of its group start from it. */
  first: boolean;
  /** The pass changes no colours: it makes the selection of this node, which other passes use. */
  keyOut?: string;
  /** The selection is limited to the one that was made for this node. */
  keyIn?: { id: string; invert: boolean };
};

const ALONE = 0;
const PARALLEL = 1;
const STACKED = 2;

export function colorPasses(grade: Partial<Grade>): ColorPass[] {
  const passes: ColorPass[] = [];
  if (baseActive(grade)) {
    const amount = grade.baseAmount ?? 1;
    passes.push({ grade: completeGrade(grade), mask: null, amount, view: false, mix: ALONE, first: false });
  }
  const layers = grade.enabled === false ? [] : (grade.layers ?? []);
  const wanted = new Set(layers.filter(takesPart).flatMap((layer) => sourceChain(layers, layer)));
  const kept = new Set<string>();
  for (const run of groupRuns(layers, grade.groups)) {
    for (const layer of sourcesFirst(run.members.filter((member) => wanted.has(member)))) {
      passes.push({ ...layerPass(layer, kept), amount: 1, view: false, keyOut: layer.id });
      kept.add(layer.id);
    }
    passes.push(...drawingPasses(run, kept));
  }
  return passes;
}

/** Within a group a node can take its selection from a later one. */
function sourcesFirst(members: ColorLayer[]): Set<ColorLayer> {
  return new Set(members.flatMap((layer) => [...sourceChain(members, layer).reverse(), layer]));
}

function drawingPasses({ group, members }: GroupRun<ColorLayer>, kept: Set<string>): ColorPass[] {
  const passes = members.filter(takesPart).map((layer) => layerPass(layer, kept));
  if (!group || passes.length < 2) return passes;
  if (group.kind === 'parallel') return passes.map((pass, i) => ({ ...pass, mix: PARALLEL, first: i === 0 }));
  const blend = STACKED + Math.max(0, BLEND_MODES.indexOf(group.blend ?? 'normal'));
  return passes.reverse().map((pass, i) => ({ ...pass, mix: i === 0 ? STACKED : blend, first: i === 0 }));
}

function layerPass(layer: ColorLayer, kept: Set<string>): ColorPass {
  const { from } = layer.mask;
  return {
    grade: completeGrade(layer.grade),
    mask: layer.mask,
    amount: layer.amount,
    view: !!layer.view,
    mix: ALONE,
    first: false,
    ...(from && kept.has(from.node) && { keyIn: { id: from.node, invert: !!from.invert } }),
  };
}

export type ColorStage =
  { kind: 'node'; node: ColorNode } | { kind: 'group'; id: string; info: NodeGroup; nodes: ColorNode[] };

/** The chain as the node board shows it: single nodes and groups. */
export function colorStages(grade?: Partial<Grade>): ColorStage[] {
  return groupRuns(colorNodes(grade), grade?.groups).flatMap(({ id, group, members }): ColorStage[] => {
    if (id === undefined || !group || members.length < 2) return members.map((node) => ({ kind: 'node', node }));
    return [{ kind: 'group', id, info: group, nodes: members }];
  });
}

/**
 * The grade to draw while a node is looked at: "upto" shows the picture as it leaves the node,
 * "solo" the node alone on the untouched picture.
 */
export function gradeAtNode(grade: Grade, nodeId: string, mode: 'upto' | 'solo'): Grade;
export function gradeAtNode(grade: Grade | undefined, nodeId: string, mode: 'upto' | 'solo'): Grade | undefined;
export function gradeAtNode(grade: Grade | undefined, nodeId: string, mode: 'upto' | 'solo'): Grade | undefined {
  if (!grade) return grade;
  const solo = mode === 'solo';
  if (nodeId === BASE_NODE) return { ...grade, layers: [], baseOff: solo ? false : grade.baseOff };

  const layers = grade.layers ?? [];
  const index = layers.findIndex(({ id }) => id === nodeId);
  const node = layers[index];
  if (!node) return grade;
  const before = [...layersBefore(layers, index), ...keyHolders(layers, index)];
  const alone = { ...node, group: undefined };
  if (!solo) return { ...grade, layers: [...before, alone] };
  const silent = before.map((layer) => ({ ...layer, enabled: false, group: undefined }));
  return { ...grade, baseOff: true, layers: [...silent, { ...alone, enabled: true }] };
}
