/** The scopes: the levels and colours of a picture, measured and drawn. */

import { luma } from '#shared/color/rgb.ts';

export const MODES = ['waveform', 'parade', 'vectorscope', 'histogram'] as const;
export type ScopeMode = (typeof MODES)[number];

/** The size of the scopes' own picture. */
export const W = 256;
export const H = 150;
/** The row of level 0, and the way up from it to the highest level. */
const TOP = H - 1;

const CENTRE = { x: W / 2, y: H / 2 };
const RADIUS = H / 2 - 6;
/** Degrees above the horizontal, to the left. People's skin lies along it, whatever its shade. */
const SKIN = (57 * Math.PI) / 180;

type Plane = Uint8ClampedArray<ArrayBuffer>;
/** Plots a picture whose pixels are RGBA. */
type Painter = (plane: Plane, pixels: Uint8Array, width: number) => void;

/** Adds light to a point, so that places where many points fall grow brighter; one outside is left out. */
export function plot(plane: Plane, x: number, y: number, r: number, g: number, b: number): void {
  if (x < 0 || y < 0 || x >= W || y >= H) return;
  const at = (Math.floor(y) * W + Math.floor(x)) * 4;
  plane[at]! += r;
  plane[at + 1]! += g;
  plane[at + 2]! += b;
}

function levelRow(level: number): number {
  return TOP - (level / 255) * TOP;
}

const waveform: Painter = (plane, pixels, width) => {
  for (let i = 0; i < pixels.length; i += 4) {
    const x = (((i / 4) % width) / width) * W;
    plot(plane, x, levelRow(luma(pixels[i]!, pixels[i + 1]!, pixels[i + 2]!)), 26, 30, 26);
  }
};

const ROWS = Array.from({ length: 256 }, (_, level) => Math.floor(levelRow(level)));
/** The light of each level in the parade. A row that two levels share would otherwise stand out as a stripe. */
const LIGHT = ROWS.map((row) => 256 / H / ROWS.filter((other) => other === row).length);

const parade: Painter = (plane, pixels, width) => {
  const third = W / 3;
  for (let i = 0; i < pixels.length; i += 4) {
    const x = (((i / 4) % width) / width) * third;
    const r = pixels[i]!;
    const g = pixels[i + 1]!;
    const b = pixels[i + 2]!;
    plot(plane, x, ROWS[r]!, 44 * LIGHT[r]!, 8 * LIGHT[r]!, 8 * LIGHT[r]!);
    plot(plane, third + x, ROWS[g]!, 8 * LIGHT[g]!, 40 * LIGHT[g]!, 8 * LIGHT[g]!);
    plot(plane, 2 * third + x, ROWS[b]!, 10 * LIGHT[b]!, 16 * LIGHT[b]!, 48 * LIGHT[b]!);
  }
};

const vectorscope: Painter = (plane, pixels) => {
  for (let i = 0; i < pixels.length; i += 4) {
    const r = pixels[i]! / 255;
    const g = pixels[i + 1]! / 255;
    const b = pixels[i + 2]! / 255;
    // How far blue and red lie from the luma. Computed like this, it is exactly 0 for greys.
    const cb = luma(b - r, b - g, 0) / 1.8556;
    const cr = luma(0, r - g, r - b) / 1.5748;
    plot(plane, CENTRE.x + cb * 2 * RADIUS, CENTRE.y - cr * 2 * RADIUS, 20 + 30 * r, 20 + 30 * g, 20 + 30 * b);
  }
};

const BARS = [
  [150, 30, 30],
  [30, 130, 30],
  [40, 60, 170],
] as const;

const histogram: Painter = (plane, pixels) => {
  const counts = BARS.map(() => new Uint32Array(256));
  for (let i = 0; i < pixels.length; i += 4) for (let c = 0; c < 3; c++) counts[c]![pixels[i + c]!]!++;
  // Large black or white areas would press all else down.
  const scale = Math.max(1, ...counts.flatMap((levels) => [...levels.subarray(1, 255)]));
  BARS.forEach(([r, g, b], c) => {
    counts[c]!.forEach((count, level) => {
      const height = Math.min(TOP, (count / scale) * TOP);
      for (let y = 0; y < height; y++) plot(plane, level, TOP - y, r, g, b);
    });
  });
};

const PAINTERS: Record<ScopeMode, Painter> = { waveform, parade, vectorscope, histogram };

const plane: Plane = new Uint8ClampedArray(W * H * 4);
/** The background, opaque, as one pixel. */
const BACK = new Uint32Array(new Uint8Array([10, 11, 14, 255]).buffer)[0]!;

/** The scope's picture without its lines. There is only one, which the next call paints over. */
export function paintScope(mode: ScopeMode, pixels: Uint8Array, width: number): Plane {
  new Uint32Array(plane.buffer).fill(BACK);
  PAINTERS[mode](plane, pixels, width);
  return plane;
}

const LINE = 'rgb(255 255 255 / 16%)';
const SKIN_LINE = 'rgb(255 190 150 / 50%)';

function line(context: CanvasRenderingContext2D, x1: number, y1: number, x2: number, y2: number): void {
  context.beginPath();
  context.moveTo(x1, y1);
  context.lineTo(x2, y2);
  context.stroke();
}

function drawLevels(context: CanvasRenderingContext2D): void {
  for (const level of [0, 0.25, 0.5, 0.75, 1]) {
    const y = Math.round(TOP - level * TOP) + 0.5;
    line(context, 0, y, W, y);
  }
}

function drawCircle(context: CanvasRenderingContext2D): void {
  const { x, y } = CENTRE;
  context.beginPath();
  context.arc(x, y, RADIUS, 0, 2 * Math.PI);
  context.stroke();
  line(context, x - RADIUS, y, x + RADIUS, y);
  line(context, x, y - RADIUS, x, y + RADIUS);
  context.strokeStyle = SKIN_LINE;
  line(context, x, y, x - Math.cos(SKIN) * RADIUS, y - Math.sin(SKIN) * RADIUS);
}

const GUIDES: Record<ScopeMode, ((context: CanvasRenderingContext2D) => void) | null> = {
  waveform: drawLevels,
  parade: drawLevels,
  vectorscope: drawCircle,
  histogram: null,
};

export function drawScope(mode: ScopeMode, pixels: Uint8Array, width: number, context: CanvasRenderingContext2D): void {
  context.putImageData(new ImageData(paintScope(mode, pixels, width), W, H), 0, 0);
  context.lineWidth = 1;
  context.strokeStyle = LINE;
  GUIDES[mode]?.(context);
}
