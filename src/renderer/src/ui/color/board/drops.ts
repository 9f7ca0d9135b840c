/** Where a node goes that is dragged on the board, and the lines between nodes that share a selection. */

import type { Point } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import { type BoardPlan, NODE_H, NODE_W, type PlacedNode } from './plan.ts';

export type Drop =
  | { onto: string; where: 'before' | 'after' }
  /** Into the gap after that node; `to` is the place among the others. */
  | { after: string; to: number };

export function nodeUnder({ nodes }: BoardPlan, { x, y }: Point): PlacedNode | undefined {
  return nodes.find((box) => x >= box.x && x < box.x + NODE_W && y >= box.y && y < box.y + NODE_H);
}

/** Where a node goes that is dropped at a point; null where it stays as it is. */
export function dropAt(board: BoardPlan, id: string, point: Point): Drop | null {
  const dragged = board.nodes.find(({ node }) => node.id === id);
  const under = nodeUnder(board, point);
  if (!dragged?.node.layer || under === dragged) return null;
  if (under?.node.layer) return { onto: under.node.id, where: point.y < under.y + NODE_H / 2 ? 'before' : 'after' };

  const distanceTo = ({ mid }: BoardPlan['gaps'][number]) => Math.hypot(mid.x - point.x, mid.y - point.y);
  const gap = board.gaps.reduce((nearest, other) => (distanceTo(other) < distanceTo(nearest) ? other : nearest));
  const from = dragged.node.number - 2;
  const isBeside = gap.at === from || gap.at === from + 1;
  if (isBeside && dragged.node.group === undefined) return null;
  return { after: gap.after, to: gap.at > from ? gap.at - 1 : gap.at };
}

type KeyLine = {
  /** The node that takes the selection. */
  id: string;
  source: string;
  invert: boolean;
  d: string;
  /** The middle of the line's label. */
  tag: Point;
};

/** How far a line's label stays away from the button of a gap, sideways and in height. */
const CLEAR = { x: 36, y: 18 };
const ASIDE = 70;
/** Half the width of the longest label. */
const HALF = 44;

export function keyLines({ nodes, gaps }: BoardPlan, width: number): KeyLine[] {
  return nodes.flatMap((taker): KeyLine[] => {
    const from = taker.node.mask?.from;
    const source = nodes.find(({ node }) => node.id === from?.node);
    if (!from || !source) return [];
    const { d, tag } = Math.abs(source.x - taker.x) < NODE_W / 2 ? bracket(source, taker) : swing(source, taker);
    if (gaps.some(({ mid }) => Math.abs(mid.x - tag.x) < CLEAR.x && Math.abs(mid.y - tag.y) < CLEAR.y))
      tag.x += tag.x + ASIDE + HALF > width ? -ASIDE : ASIDE;
    tag.x = clamp(tag.x, HALF, width - HALF);
    return [{ id: taker.node.id, source: source.node.id, invert: !!from.invert, d, tag }];
  });
}

/** Joins the near sides of two boxes that are over one another, round their left. */
function bracket(source: PlacedNode, taker: PlacedNode): Pick<KeyLine, 'd' | 'tag'> {
  const isDown = taker.y > source.y;
  const from = { x: source.x + 14, y: source.y + (isDown ? NODE_H : 0) };
  const to = { x: taker.x + 14, y: taker.y + (isDown ? 0 : NODE_H) };
  return bezierWire(from, { x: from.x - 34, y: from.y }, { x: to.x - 34, y: to.y }, to, -16);
}

/** Hangs below two boxes that are side by side. */
function swing(source: PlacedNode, taker: PlacedNode): Pick<KeyLine, 'd' | 'tag'> {
  const from = { x: source.x + NODE_W - 12, y: source.y + NODE_H };
  const to = { x: taker.x + 14, y: taker.y + NODE_H };
  return bezierWire(from, { x: from.x, y: from.y + 30 }, { x: to.x, y: to.y + 30 }, to, 0);
}

function bezierWire(a: Point, b: Point, c: Point, d: Point, aside: number): Pick<KeyLine, 'd' | 'tag'> {
  const middle = (axis: 'x' | 'y') => (a[axis] + 3 * b[axis] + 3 * c[axis] + d[axis]) / 8;
  return {
    d: `M${a.x} ${a.y}C${b.x} ${b.y} ${c.x} ${c.y} ${d.x} ${d.y}`,
    tag: { x: middle('x') + aside, y: middle('y') },
  };
}
