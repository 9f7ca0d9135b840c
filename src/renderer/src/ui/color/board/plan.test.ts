/*
 * Pins down the board's geometry and what a drag on it means, in exact pixels. Each test writes a
 * chain as a short string, which becomes a grade, then stages, then a plan for a given width.
 * Drops and mask wires are worked out from that finished plan, so a changed size in the plan
 * shifts their expected numbers too.
 */
import { expect, test } from 'vitest';
import { defaultGrade, type Grade, newColorLayer } from '#shared/color/grade.ts';
import { colorStages } from '#shared/color/passes.ts';
import { dropAt, keyLines } from './drops.ts';
import { plan } from './plan.ts';

/** A chain written as the names of its nodes after the first; those in brackets are a group. */
function chain(names: string): Grade {
  const grade: Grade = { ...defaultGrade(), layers: [], groups: {} };
  // The index of the part serves as the group's id, so `(ab) c` has group `0`. Each letter makes a
  // node of its own, with or without brackets.
  names.split(' ').forEach((part, i) => {
    const isGroup = part.startsWith('(');
    if (isGroup) grade.groups![i] = { kind: 'parallel' };
    for (const id of part.replace(/[()]/g, ''))
      grade.layers!.push({ ...newColorLayer(id, id), ...(isGroup && { group: `${i}` }) });
  });
  return grade;
}

const board = (names: string, width: number) => plan(colorStages(chain(names)), width);
const places = ({ nodes }: ReturnType<typeof plan>) => nodes.map(({ x, y }) => [x, y]);

test('one pixel decides between a column and rows of two', () => {
  // Two boxes need 2 × 104 + 34 between them + 2 × 30 at the sides = 302 pixels, so 301 falls back
  // to a column.
  const column = board('a b', 301);
  expect(column).toMatchObject({
    column: true,
    source: { x: 151, y: 12 },
    result: { x: 151, y: 30 + 3 * 86 + 2 * 26 + 22 + 4 },
    height: 30 + 3 * 86 + 2 * 26 + 22 + 20,
  });
  expect(places(column)).toEqual([
    [99, 30],
    [99, 142],
    [99, 254],
  ]);
  const rows = board('a b', 302);
  expect(rows).toMatchObject({ column: false, source: { x: 13, y: 46 }, result: { x: 160, y: 162 }, height: 234 });
  expect(places(rows)).toEqual([
    [30, 16],
    [168, 16],
    [30, 132],
  ]);
  // The second wire turns the corner: it runs at 117, halfway between the first row's bottom at
  // 102 and the next row's top at 132.
  expect(rows.gaps).toMatchObject([
    { d: 'M134 46H168', mid: { x: 151, y: 46 }, after: 'base', at: 0 },
    { d: 'M272 46H284V117H16V162H30', mid: { x: 150, y: 117 }, after: 'a', at: 1 },
    { d: 'M134 162h22', mid: { x: 145, y: 162 }, after: 'b', at: 2 },
  ]);
});

test('a group stands level with its row, and between the rails of a column', () => {
  // Three boxes and two spaces are 3 × 86 + 2 × 12 = 282 high, so the row's line is at 16 + 141 =
  // 157 and single boxes start 30 above it, at 127.
  const row = board('(abc) d', 600);
  expect(places(row)).toEqual([
    [30, 127],
    [192, 16],
    [192, 114],
    [192, 212],
    [384, 127],
  ]);
  expect(row.mixes).toEqual([{ id: '0', kind: 'parallel', x: 335, y: 157, label: 'under' }]);
  // A group has one gap, after its last member, so no gap comes after `a` or `b`.
  expect(row.gaps.map(({ after, at }) => [after, at])).toEqual([
    ['base', 0],
    ['c', 3],
    ['d', 4],
  ]);
  expect(board('(ab)', 200)).toMatchObject({
    nodes: [{ side: false }, { side: true, y: 158 }, { side: true, y: 256 }],
    mixes: [{ x: 100, y: 371, label: 'left' }],
    height: 428,
  });
});

test('a dragged node joins another, goes to the nearest gap, or stays', () => {
  const row = board('a b (cd)', 900);
  // Coordinates come from the placed boxes, with the upper part of a box meaning before and the
  // lower part after.
  const at = (id: string, x: number, y: number) => dropAt(row, id, { x, y });
  const line = row.source.y;
  const [, a, b, c] = row.nodes;
  expect([
    at('a', b!.x + 5, b!.y + 5),
    at('a', b!.x + 5, b!.y + 80),
    at('base', b!.x, b!.y),
    at('a', a!.x + 5, a!.y + 5),
  ]).toEqual([{ onto: 'b', where: 'before' }, { onto: 'b', where: 'after' }, null, null]);
  // Over node 1, which has no neighbours, the gap after it is the nearest.
  expect([at('a', 100, line), at('b', 100, line), at('a', b!.x - 17, line), at('a', b!.x + 121, line)]).toEqual([
    null,
    { after: 'base', to: 0 },
    null,
    { after: 'b', to: 1 },
  ]);
  // Beside its own group, a member leaves it.
  expect(at('d', c!.x + 400, line)).toEqual({ after: 'd', to: 3 });
});

test('the wire of a selection goes round boxes over one another, and its words leave the buttons alone', () => {
  const grade = chain('(ab) c');
  const [, b, c] = grade.layers!;
  b!.mask.from = { node: 'a', invert: true };
  c!.mask.from = { node: 'a' };
  const row = plan(colorStages(grade), 600);
  // The first wire leaves the bottom of `a` at 102 and enters the top of `b` at 114, bending out
  // to the left. The second joins two bottom edges from below.
  expect(keyLines(row, 600)).toEqual([
    { id: 'b', source: 'a', invert: true, d: 'M206 102C172 102 172 114 206 114', tag: { x: 234.5, y: 108 } },
    { id: 'c', source: 'a', invert: false, d: 'M284 102C284 132 398 194 398 164', tag: { x: 341, y: 155.5 } },
  ]);
  const column = plan(colorStages(grade), 200);
  for (const { tag } of keyLines(column, 200))
    expect(column.gaps.every(({ mid }) => Math.abs(mid.y - tag.y) >= 18 || Math.abs(mid.x - tag.x) >= 36)).toBe(true);
});
