/*
 * Feeds small made-up pictures to `paintScope` and checks which points of the scope light up. No
 * canvas is needed, as the lines drawn over the plane are left out. The helpers turn the plane
 * into lit places by comparing it with the background. Since `paintScope` returns the same plane
 * each time, a result has to be read before the next call.
 */
import { describe, expect, test } from 'vitest';
import { H, paintScope, type ScopeMode, W } from './drawScope.ts';

type Color = [r: number, g: number, b: number];

/**
 * Unlit means exactly the background's colour, 10, 11, 14. Alpha is opaque everywhere and tells
 * nothing.
 */
function isLit(plane: Uint8ClampedArray, spot: number): boolean {
  const at = spot * 4;
  return plane[at] !== 10 || plane[at + 1] !== 11 || plane[at + 2] !== 14;
}

function litRows(plane: Uint8ClampedArray, x: number): number[] {
  return Array.from({ length: H }, (_, y) => y).filter((y) => isLit(plane, y * W + x));
}

/** The places of the scope's picture that colours light up: their corners, and how many there are. */
function lit(mode: ScopeMode, ...colors: Color[]) {
  // 16 by 16 makes 256 pixels, over which the colours repeat in turn; a list of 256 colours is
  // used exactly once.
  const width = 16;
  const pixels = new Uint8Array(
    Array.from({ length: width * 16 }, (_, i) => [...colors[i % colors.length]!, 255]).flat(),
  );
  const plane = paintScope(mode, pixels, width);
  const spots = Array.from({ length: W * H }, (_, i) => i).filter((i) => isLit(plane, i));
  const xs = spots.map((i) => i % W);
  const ys = spots.map((i) => Math.floor(i / W));
  return { x: [Math.min(...xs), Math.max(...xs)], y: [Math.min(...ys), Math.max(...ys)], count: spots.length };
}

// Row 149 is level 0 and row 0 is level 255. For 128 the row is 149 - 128 / 255 * 149, about 74.2,
// cut to 74.
test.each<[Color, number]>([
  [[0, 0, 0], 149],
  [[255, 255, 255], 0],
  // Half of the luma stands in the middle, and pure green where its share of the luma is.
  [[128, 128, 128], 74],
  [[0, 255, 0], 42],
])('the waveform shows the brightness of %j in row %i', (color, row) => {
  // The last of the 16 columns begins at 15 / 16 * 256 = 240.
  expect(lit('waveform', color)).toMatchObject({ x: [0, 240], y: [row, row] });
});

// Each third is 256 / 3 wide, so the first column of each falls on 0, 85 and 170. Level 51 is a
// fifth of the way up: 149 - 29.8, cut to 119.
test('the parade has red, green and blue beside each other, each at its own level', () => {
  const width = 3;
  const pixels = new Uint8Array(width * 4).map((_, i) => [255, 51, 0, 255][i % 4]!);
  const plane = paintScope('parade', pixels, width);
  expect([0, 85, 170].map((x) => litRows(plane, x))).toEqual([[0], [119], [149]]);
});

describe('the vectorscope', () => {
  test('has every grey exactly in the middle', () => {
    // Coordinates are cut, not rounded, so the slightest error below the middle would put a grey
    // on column 127 or row 74.
    const greys = Array.from({ length: 256 }, (_, level): Color => [level, level, level]);
    expect(lit('vectorscope', ...greys)).toEqual({ x: [128, 128], y: [75, 75], count: 1 });
  });

  // For red, the blue difference is about -0.115 and the red one 0.5. With a radius of 69 that
  // gives 128 - 15.8 = 112 and 75 - 69 = 6. The dark red goes about half as far from the middle.
  test.each<[string, Color, number, number]>([
    ['red', [255, 0, 0], 112, 6],
    ['green', [0, 255, 0], 74, 137],
    ['blue', [0, 0, 255], 197, 81],
    ['cyan', [0, 255, 255], 143, 144],
    ['a dark red', [128, 0, 0], 120, 40],
  ])('has %s at its hue, the farther out the stronger', (_, color, x, y) => {
    expect(lit('vectorscope', color)).toEqual({ x: [x, x], y: [y, y], count: 1 });
  });
});

// Level 0 does not count for the scale, which stays at 1, so the black bar is cut to its full 149
// rows.
test('the histogram counts levels, and pure black doesn’t press the others down', () => {
  expect(lit('histogram', [0, 0, 0])).toEqual({ x: [0, 0], y: [1, 149], count: 149 });

  // 90 black pixels, then 5 of level 100 and 5 of level 200. The scale is 5, so both small groups
  // reach full height, as does the black, which is cut there.
  const mixed = new Uint8Array(100 * 4).map((_, i) => (i < 360 ? 0 : i < 380 ? 100 : 200));
  const plane = paintScope('histogram', mixed, 100);
  expect([0, 100, 150, 200].map((x) => litRows(plane, x).length)).toEqual([149, 149, 0, 149]);
});
