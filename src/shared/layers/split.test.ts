import { describe, expect, test } from 'vitest';
import {
  cellAt,
  cellBoxes,
  cellCount,
  cellFit,
  cellRects,
  cellTime,
  EMPTY_CELL,
  fixedLines,
  newSplit,
  SPLIT_LAYOUTS,
  type SplitLayout,
  shownCells,
  splitHandles,
  withLayout,
} from './split.ts';

const close = (numbers: number[]) => numbers.map((n) => expect.closeTo(n, 4));

test.each<[SplitLayout, number[], number[]]>([
  ['h3', [0.8, 0.3], [0.76, 0.88]],
  ['h3', [0.7, 2 / 3], [0.7, 0.82]],
  ['v3', [1 / 3, 0.2], [1 / 3, 0.4533]],
  ['t1b3', [0, 0.8, 0.3], [0.12, 0.76, 0.88]],
  ['grid4', [0, 1], [0.12, 0.88]],
  ['h2', [Number.NaN, 0.9], [0.5]],
  ['l1r2', [], [0.6, 0.5]],
])('the lines of %s %j', (layout, lines, fixed) => {
  expect(fixedLines(layout, lines)).toEqual(close(fixed));
});

test.each(SPLIT_LAYOUTS)('the cells of %s fill the frame, and its lines lie on their edges', (layout) => {
  const rects = cellRects(layout, []);
  expect(rects).toHaveLength(cellCount(layout));
  expect(rects.reduce((area, [, , w, h]) => area + w * h, 0)).toBeCloseTo(1);
  const middles = rects.map(([x, y, w, h]) => cellAt(layout, [], x + w / 2, y + h / 2));
  expect(middles).toEqual(rects.map((_, index) => index));
  for (const { axis, at, from, to } of splitHandles(layout, [])) {
    const sides = [-0.01, 0.01].map((off) => {
      const along = from + 0.01;
      return axis === 'x' ? cellAt(layout, [], at + off, along) : cellAt(layout, [], along, at + off);
    });
    expect(sides[0]).not.toBe(sides[1]);
    expect(to).toBeGreaterThan(from);
  }
});

test('the cells of one big above three', () => {
  expect(cellRects('t1b3', [0.5, 0.25, 0.75])).toEqual([
    [0, 0, 1, 0.5],
    [0, 0.5, 0.25, 0.5],
    [0.25, 0.5, 0.5, 0.5],
    [0.75, 0.5, 0.25, 0.5],
  ]);
});

test('a layout that is not known is read as two side by side', () => {
  const split = { ...newSplit('grid4'), layout: 'h9' as SplitLayout };
  expect(cellBoxes(split, 1920, 1080)).toHaveLength(2);
  expect(shownCells(split)).toHaveLength(2);
  expect(cellAt(split.layout, split.lines, 0.9, 0.5)).toBe(1);
});

test('the gap is taken off every side, and has its limit', () => {
  const boxes = cellBoxes({ ...newSplit(), gap: 0.5 }, 1000, 500);
  expect(boxes[0]).toEqual({ x: -250, y: 0, w: 460, h: 460 });
});

test('a picture covers its cell', () => {
  const covered = (patch: Partial<typeof EMPTY_CELL>) => cellFit({ ...EMPTY_CELL, ...patch }, 1920, 1080, 400, 800);
  expect(covered({})).toEqual({ crop: [0.28125, 1], shift: [0, 0] });
  expect(covered({ panX: 5 }).shift).toEqual([0.359375, 0]);
  expect(covered({ zoom: 2 }).crop).toEqual([0.140625, 0.5]);
});

test('a cell starts over just before the end of its video', () => {
  expect(cellTime({ ...EMPTY_CELL, from: 2 }, 3, 5)).toBeCloseTo(0.05);
  expect(cellTime({ ...EMPTY_CELL, from: -1 }, 1, 5)).toBe(1);
});

describe('another layout', () => {
  const four = {
    ...newSplit('grid4'),
    sound: 3,
    cells: ['a', 'b', 'c', 'd'].map((asset) => ({ ...EMPTY_CELL, asset })),
  };

  test('hides cells and brings them back', () => {
    const two = withLayout(four, 'h2');
    expect(shownCells(two).map((cell) => cell.asset)).toEqual(['a', 'b']);
    expect(two.sound).toBe(-1);
    expect(withLayout(two, 'grid4').cells).toEqual(four.cells);
  });

  test('gets cells of its own', () => {
    const split = withLayout(newSplit('h2'), 'h3');
    split.cells[2]!.asset = 'a';
    expect(EMPTY_CELL.asset).toBeNull();
    expect(split.cells).toHaveLength(3);
  });
});
