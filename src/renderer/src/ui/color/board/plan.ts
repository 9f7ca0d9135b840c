/**
 * Where everything on the node board is: boxes, the joints of groups, wires, and the gaps that take new nodes. All in
 * pixels of the board, which reads from left to right in both languages.
 */

import type { ColorNode } from '#shared/color/nodes.ts';
import type { ColorStage } from '#shared/color/passes.ts';
import type { Point } from '#shared/geometry.ts';

export const NODE_W = 104;
export const NODE_H = 86;
/** How far below a box's top the picture enters and leaves it. */
export const PIN_Y = 30;

const GAP_X = 34;
const GAP_Y = 30;
const PAD_X = 30;
const PAD_Y = 16;
/** Between two steps of a column. */
const COL_GAP = 26;
/** For the wires that fan out to the nodes of a group, and back. */
const FAN = 24;
const BRANCH_GAP = 12;
/** The joint of a group. */
const MIX = 30;
/** How far beside a column's boxes the wires of a group run. */
const RAIL = 14;
/** The end of the chain, after the last box. */
const TAIL = 22;

/**
 * `x` and `y` are the top left corner. `side`: the picture enters at the left, not from above. `low`: the box has no
 * picture.
 */
export type PlacedNode = Point & { node: ColorNode; side: boolean; low?: true };

export type BoardPlan = {
  nodes: PlacedNode[];
  /** Where the nodes of a group come together; the point is its middle. */
  mixes: (Point & { id: string; kind: 'parallel' | 'layer'; label: 'under' | 'left' })[];
  /** Paths, as in SVG. */
  lines: string[];
  /** `after`: the node before it. `at`: the place in the grade's layers that a node dropped there takes. */
  gaps: { d: string; mid: Point; after: string; at: number }[];
  height: number;
  column: boolean;
  source: Point;
  result: Point;
};

/**
 * The board while there is only one node: a single low line without a picture, since the viewer shows what the node
 * does.
 */
export function planOneNode(node: ColorNode): BoardPlan {
  const place = { x: 0, y: 0 };
  const box = { node, ...place, side: true, low: true } as const;
  return { nodes: [box], mixes: [], lines: [], gaps: [], height: 28, column: false, source: place, result: place };
}

type Group = Extract<ColorStage, { kind: 'group' }>;

/** There is always at least one stage. */
export function plan(stages: ColorStage[], width: number): BoardPlan {
  const perRow = Math.floor((width - 2 * PAD_X + GAP_X) / (NODE_W + GAP_X));
  return perRow > 1 ? planRows(stages, width) : planColumn(stages, width);
}

export function wirePath(x1: number, y1: number, x2: number, y2: number): string {
  const middle = (x1 + x2) / 2;
  return `M${x1} ${y1}C${middle} ${y1} ${middle} ${y2} ${x2} ${y2}`;
}

function stackHeight({ nodes }: Group): number {
  return nodes.length * (NODE_H + BRANCH_GAP) - BRANCH_GAP;
}

/** The place of the gap after a stage. */
function gapAfter(stage: ColorStage): { after: string; at: number } {
  const last = stage.kind === 'node' ? stage.node : stage.nodes.at(-1)!;
  return { after: last.id, at: last.number - 1 };
}

function planColumn(stages: ColorStage[], width: number): BoardPlan {
  const x = Math.max(18, Math.round((width - NODE_W) / 2));
  const middle = x + NODE_W / 2;
  const start = 30;
  const board: BoardPlan = {
    nodes: [],
    mixes: [],
    lines: [`M${middle} 14V${start}`],
    gaps: [],
    height: 0,
    column: true,
    source: { x: middle, y: 12 },
    result: { x: middle, y: 0 },
  };
  let y = start;
  for (const stage of stages) {
    let end = y + NODE_H;
    if (stage.kind === 'node') board.nodes.push({ node: stage.node, x, y, side: false });
    else end = addColumnGroup(board, stage, x, y);
    const next = end + (stage === stages.at(-1) ? TAIL : COL_GAP);
    board.gaps.push({ d: `M${middle} ${end}V${next}`, mid: { x: middle, y: (end + next) / 2 }, ...gapAfter(stage) });
    y = next;
  }
  board.result.y = y + 4;
  board.height = y + 20;
  return board;
}

/** Returns the height at which the picture leaves the group. */
function addColumnGroup({ nodes, mixes, lines }: BoardPlan, group: Group, x: number, y: number): number {
  const top = y + 16;
  const [left, right] = [x - RAIL, x + NODE_W + RAIL];
  const middle = x + NODE_W / 2;
  const mix = { x: middle, y: top + stackHeight(group) + RAIL + MIX / 2 };
  const pins = group.nodes.map((node, i) => {
    const at = top + i * (NODE_H + BRANCH_GAP);
    nodes.push({ node, x, y: at, side: true });
    return at + PIN_Y;
  });
  lines.push(`M${middle} ${y}v8H${left}V${pins.at(-1)}`, `M${right} ${pins[0]}V${mix.y}H${middle + MIX / 2}`);
  for (const pin of pins) lines.push(`M${left} ${pin}H${x}`, `M${x + NODE_W} ${pin}H${right}`);
  mixes.push({ id: group.id, kind: group.info.kind, ...mix, label: 'left' });
  return mix.y + MIX / 2;
}

type Step = {
  stage: ColorStage;
  x: number;
  width: number;
  height: number;
  /** How far below its top the picture enters and leaves it. */
  port: number;
};

type Row = {
  steps: Step[];
  /** The height at which the picture runs through all its steps. */
  line: number;
  bottom: number;
};

function stepAt(stage: ColorStage, x: number): Step {
  if (stage.kind === 'node') return { stage, x, width: NODE_W, height: NODE_H, port: PIN_Y };
  const height = stackHeight(stage);
  return { stage, x, width: FAN + NODE_W + FAN + MIX, height, port: height / 2 };
}

function rowsOf(stages: ColorStage[], width: number): Row[] {
  const rows: Step[][] = [];
  let x = PAD_X;
  for (const stage of stages) {
    let step = stepAt(stage, x);
    if (rows.length === 0 || x + step.width > width - PAD_X) {
      step = stepAt(stage, PAD_X);
      rows.push([]);
    }
    rows.at(-1)!.push(step);
    x = step.x + step.width + GAP_X;
  }
  let top = PAD_Y;
  return rows.map((steps) => {
    const line = top + Math.max(...steps.map(({ port }) => port));
    const bottom = line + Math.max(...steps.map(({ height, port }) => height - port));
    top = bottom + GAP_Y;
    return { steps, line, bottom };
  });
}

function planRows(stages: ColorStage[], width: number): BoardPlan {
  const rows = rowsOf(stages, width);
  const first = rows[0]!;
  const last = rows.at(-1)!;
  const end = last.steps.at(-1)!;
  const exit = end.x + end.width;
  const board: BoardPlan = {
    nodes: [],
    mixes: [],
    lines: [`M${PAD_X - 16} ${first.line}H${PAD_X}`],
    gaps: [],
    height: last.bottom + PAD_Y,
    column: false,
    source: { x: PAD_X - 17, y: first.line },
    result: { x: exit + GAP_X - 8, y: last.line },
  };
  rows.forEach(({ steps, line, bottom }, r) => {
    steps.forEach((step, i) => {
      addStep(board, step, line);
      const from = step.x + step.width;
      const beside = steps[i + 1];
      const below = rows[r + 1];
      const gap = beside
        ? { d: `M${from} ${line}H${beside.x}`, mid: { x: (from + beside.x) / 2, y: line } }
        : below
          ? wireToNextRow(from, line, bottom + GAP_Y / 2, below.line)
          : { d: `M${from} ${line}h${TAIL}`, mid: { x: from + TAIL / 2, y: line } };
      board.gaps.push({ ...gap, ...gapAfter(step.stage) });
    });
  });
  return board;
}

/** Leads from the end of a row to the start of the next one. */
function wireToNextRow(from: number, line: number, between: number, nextLine: number): { d: string; mid: Point } {
  const [right, left] = [from + 12, PAD_X - 14];
  return {
    d: `M${from} ${line}H${right}V${between}H${left}V${nextLine}H${PAD_X}`,
    mid: { x: (right + left) / 2, y: between },
  };
}

function addStep({ nodes, mixes, lines }: BoardPlan, { stage, x, width, port }: Step, line: number): void {
  const top = line - port;
  if (stage.kind === 'node') {
    nodes.push({ node: stage.node, x, y: top, side: true });
    return;
  }
  const joint = x + width - MIX;
  stage.nodes.forEach((node, i) => {
    const box = { x: x + FAN, y: top + i * (NODE_H + BRANCH_GAP) };
    const pin = box.y + PIN_Y;
    nodes.push({ node, ...box, side: true });
    lines.push(wirePath(x, line, box.x, pin), wirePath(box.x + NODE_W, pin, joint, line));
  });
  mixes.push({ id: stage.id, kind: stage.info.kind, x: joint + MIX / 2, y: line, label: 'under' });
}
