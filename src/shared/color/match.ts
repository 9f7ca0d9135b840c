/**
 * Measures how light and colour are spread in a small picture, and finds the curves and the saturation of one colour
 * node that bring it to another picture's look, or into balance by itself. It calculates in the shader's order:
 * saturation first, then each channel's own curve, then the master curve.
 */

import { clamp, clamp01 } from '../numbers.ts';
import { sampleCurve } from './curves.ts';
import { type CurveKey, type CurvePoint, identityCurve } from './grade.ts';
import { luma } from './rgb.ts';

/** For each of the 256 levels, the share of the pixels at or below it. */
type CumulativeHistogram = Float64Array;

export type LookStats = {
  /** How many pixels were counted. */
  n: number;
  r: CumulativeHistogram;
  g: CumulativeHistogram;
  b: CumulativeHistogram;
  /** Of the luma. */
  y: CumulativeHistogram;
  /** How colourful it is: the mean distance of a pixel's channels, 0 to 1. */
  chroma: number;
  /** Some of the counted pixels, as red, green and blue bytes. */
  sample: Uint8Array;
};

export type MatchResult = Record<CurveKey, CurvePoint[]> & { saturation: number };

/** What a match carries over. */
export const MATCH_PARTS = ['both', 'light', 'colour'] as const;
export type MatchWhat = (typeof MATCH_PARTS)[number];

const LEVELS = 256;
const SAMPLE_SIZE = 4000;
/** Less alpha than this can't be seen. */
const LEAST_ALPHA = 8;

function neutralMatch(): MatchResult {
  return { master: identityCurve(), r: identityCurve(), g: identityCurve(), b: identityCurve(), saturation: 0 };
}

type Pixels = Uint8Array | Uint8ClampedArray;

/** Returns premultiplied pixels with the colours that they had before they were multiplied by their alpha. */
export function unpremultiply(pixels: Pixels): Pixels {
  const own = Uint8ClampedArray.from(pixels);
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = pixels[at + 3]!;
    if (alpha < LEAST_ALPHA || alpha === 255) continue;
    for (let i = at; i < at + 3; i++) own[i] = (pixels[i]! * 255) / alpha;
  }
  return own;
}

/** Bars in a film aren't quite black once it was compressed. */
const DARKEST = 4;

/**
 * A picture of this width without the black bars above and below it, and beside it. A picture that is black all over
 * stays as it is.
 */
export function withoutBars(pixels: Pixels, width: number): Pixels {
  const height = pixels.length / 4 / width;
  const isDark = (x: number, y: number) => {
    const at = 4 * (y * width + x);
    return pixels[at + 3]! < LEAST_ALPHA || Math.max(pixels[at]!, pixels[at + 1]!, pixels[at + 2]!) <= DARKEST;
  };
  const rows = Array.from({ length: height }, (_, y) => y);
  const columns = Array.from({ length: width }, (_, x) => x);
  const hasRow = (y: number) => columns.some((x) => !isDark(x, y));
  const hasColumn = (x: number) => rows.some((y) => !isDark(x, y));
  const [top, bottom] = [rows.findIndex(hasRow), rows.findLastIndex(hasRow)];
  const [left, right] = [columns.findIndex(hasColumn), columns.findLastIndex(hasColumn)];
  if (top < 0) return pixels;
  const inner = rows
    .slice(top, bottom + 1)
    .map((y) => pixels.subarray(4 * (y * width + left), 4 * (y * width + right + 1)));
  const row = 4 * (right - left + 1);
  const cropped = new Uint8Array(row * inner.length);
  for (const [i, part] of inner.entries()) cropped.set(part, i * row);
  return cropped;
}

/** `pixels` are RGBA. Transparent ones and black bars aren't counted. */
export function measureLook(pixels: Pixels): LookStats {
  let seen = 0;
  let black = 0;
  for (let at = 0; at < pixels.length; at += 4) {
    if (pixels[at + 3]! < LEAST_ALPHA) continue;
    seen++;
    if (isBlack(pixels, at)) black++;
  }
  // Where most of the picture is black, those are no bars.
  const bars = black > 0.03 * seen && black < 0.6 * seen;
  const every = Math.max(1, Math.floor(seen / SAMPLE_SIZE));
  const n = bars ? seen - black : seen;

  const [r, g, b, y] = [0, 0, 0, 0].map(() => new Float64Array(LEVELS)) as [
    CumulativeHistogram,
    CumulativeHistogram,
    CumulativeHistogram,
    CumulativeHistogram,
  ];
  const sample = new Uint8Array(Math.ceil(n / every) * 3);
  let chroma = 0;
  let counted = 0;
  for (let at = 0; at < pixels.length; at += 4) {
    if (pixels[at + 3]! < LEAST_ALPHA || (bars && isBlack(pixels, at))) continue;
    const red = pixels[at]!;
    const green = pixels[at + 1]!;
    const blue = pixels[at + 2]!;
    r[red]!++;
    g[green]!++;
    b[blue]!++;
    y[Math.min(LEVELS - 1, Math.round(luma(red, green, blue)))]!++;
    chroma += Math.max(red, green, blue) - Math.min(red, green, blue);
    if (counted % every === 0) {
      const place = (counted / every) * 3;
      sample[place] = red;
      sample[place + 1] = green;
      sample[place + 2] = blue;
    }
    counted++;
  }
  for (const counts of [r, g, b, y]) accumulate(counts, n);
  return { n, r, g, b, y, chroma: n > 0 ? chroma / n / 255 : 0, sample };
}

function isBlack(pixels: Pixels, at: number): boolean {
  return pixels[at] === 0 && pixels[at + 1] === 0 && pixels[at + 2] === 0;
}

/** Turns the counts of the levels into shares of all pixels up to each. */
function accumulate(counts: CumulativeHistogram, n: number): void {
  let sum = 0;
  for (let i = 0; i < LEVELS; i++) {
    sum += counts[i]!;
    counts[i] = n > 0 ? sum / n : (i + 1) / LEVELS;
  }
}

/** The level, 0 to 1, below which this share of the pixels lies. */
export function level(histogram: CumulativeHistogram, share: number): number {
  let i = 0;
  while (i < LEVELS - 1 && histogram[i]! < share) i++;
  const below = i > 0 ? histogram[i - 1]! : 0;
  const span = histogram[i]! - below;
  // The pixels of one level lie evenly between it and the one before.
  const within = span > 1e-9 ? clamp01((share - below) / span) : 1;
  return clamp01((i - 1 + within) / 255);
}

/** Deep shadows, shadows, middle, lights and highlights, as shares of the pixels. */
const SHARES = [0.03, 0.2, 0.5, 0.8, 0.97];
const MIDDLE = 2;
/** Points closer than this would make a curve of steps. */
const APART = 0.04;
/** A steeper curve shows the noise and the steps of the footage. */
const STEEPEST = 3.5;

/** The curve that gives a picture with the histogram `from` the histogram `to`, as nearly as a smooth curve can. */
export function levelCurve(from: CumulativeHistogram, to: CumulativeHistogram): CurvePoint[] {
  const all = SHARES.map((share): CurvePoint => [level(from, share), level(to, share)]);
  const spaced: CurvePoint[] = [];
  for (const point of all) if (!spaced.length || point[0] - spaced.at(-1)![0] >= APART) spaced.push(point);
  const hasLittleContrast =
    spaced.length === 1 || spaced.some((point, i) => i > 0 && slopeBetween(spaced[i - 1]!, point) > STEEPEST);
  const points = hasLittleContrast ? fromMiddle(all) : spaced;

  const first = points[0]!;
  const last = points.at(-1)!;
  if (points.length === 1)
    return first[0] > 0.02 && first[0] < 0.98 ? roundedCurve([[0, 0], first, [1, 1]]) : identityCurve();
  const start: CurvePoint = [0, first[1] - first[0] * endSlope(first, points[1]!)];
  const end: CurvePoint = [1, last[1] + (1 - last[0]) * endSlope(points.at(-2)!, last)];
  return roundedCurve([...(first[0] > 0.01 ? [start] : []), ...points, ...(last[0] < 0.99 ? [end] : [])]);
}

/**
 * For a picture with little contrast, whose levels lie close together: the middle level comes to its exact place, and
 * the others as near to theirs as `STEEPEST` allows.
 */
function fromMiddle(all: CurvePoint[]): CurvePoint[] {
  const points = [all[MIDDLE]!];
  for (const [x, y] of all.slice(MIDDLE + 1)) {
    const [lastX, lastY] = points.at(-1)!;
    if (x - lastX >= APART) points.push([x, Math.min(y, lastY + STEEPEST * (x - lastX))]);
  }
  for (const [x, y] of all.slice(0, MIDDLE).reverse()) {
    const [nextX, nextY] = points[0]!;
    if (nextX - x >= APART) points.unshift([x, Math.max(y, nextY - STEEPEST * (nextX - x))]);
  }
  return points;
}

function slopeBetween([x0, y0]: CurvePoint, [x1, y1]: CurvePoint): number {
  return (y1 - y0) / Math.max(1e-6, x1 - x0);
}

/** How a curve goes on beyond its last two points. */
function endSlope(a: CurvePoint, b: CurvePoint): number {
  return clamp(slopeBetween(a, b), 0.3, 2.5);
}

/** The points within 0 to 1, rounded for the project file. */
function roundedCurve(points: CurvePoint[]): CurvePoint[] {
  return points.map(([x, y]) => [thousandths(clamp01(x)), thousandths(clamp01(y))]);
}

function thousandths(value: number): number {
  return Math.round(value * 1000) / 1000;
}

/** The pixels with a node's saturation, −1 to 1. */
export function saturated(sample: Uint8Array, amount: number): Uint8Array {
  if (amount === 0) return sample;
  const out = new Uint8ClampedArray(sample.length);
  for (let at = 0; at < sample.length; at += 3) {
    const y = luma(sample[at]!, sample[at + 1]!, sample[at + 2]!);
    for (let i = at; i < at + 3; i++) out[i] = y + (sample[i]! - y) * (1 + amount);
  }
  return new Uint8Array(out.buffer);
}

export function throughCurves(sample: Uint8Array, curves: Record<CurveKey, CurvePoint[]>): Uint8Array {
  const master = sampleCurve(curves.master, LEVELS);
  const tables = [curves.r, curves.g, curves.b].map((points) =>
    Uint8Array.from(sampleCurve(points, LEVELS), (value) => Math.round(master[Math.round(value * 255)]! * 255)),
  );
  return sample.map((value, i) => tables[i % 3]![value]!);
}

/** What a node with this result makes of the pixels. */
export function applyMatch(sample: Uint8Array, result: MatchResult): Uint8Array {
  return throughCurves(saturated(sample, result.saturation), result);
}

/** The same pixels as a picture, to be measured again. */
export function asRgba(sample: Uint8Array): Uint8Array {
  const pixels = new Uint8Array((sample.length / 3) * 4).fill(255);
  for (let i = 0; i < sample.length; i++) pixels[i + Math.floor(i / 3)] = sample[i]!;
  return pixels;
}

type ChannelCurves = Pick<MatchResult, 'r' | 'g' | 'b'>;

/** Curves with the colour cast of these, without their change of brightness. */
export function leanOnly(r: CurvePoint[], g: CurvePoint[], b: CurvePoint[]): ChannelCurves {
  const sampled = [r, g, b].map((points) => sampleCurve(points, LEVELS));
  const lean = (channel: number) =>
    [0, 0.25, 0.5, 0.75, 1].map((x): CurvePoint => {
      const values = sampled.map((curve) => curve[Math.round(x * 255)]!);
      const mean = values.reduce((sum, value) => sum + value) / 3;
      return [x, x + values[channel]! - mean];
    });
  return { r: roundedCurve(lean(0)), g: roundedCurve(lean(1)), b: roundedCurve(lean(2)) };
}

const ROUNDS = 3;
/** With less, a picture is grey, and no saturation makes it colourful. */
const COLOURLESS = 0.004;

/** The node that makes the source look like the reference. */
export function matchLook(source: LookStats, reference: LookStats, what: MatchWhat = 'both'): MatchResult {
  if (source.n === 0 || reference.n === 0) return neutralMatch();
  if (what === 'light') return { ...neutralMatch(), master: levelCurve(source.y, reference.y) };

  // Curves and saturation depend on each other: both are found in a few rounds.
  let saturation = 0;
  for (let round = 1; ; round++) {
    const now = saturation === 0 ? source : measureLook(asRgba(saturated(source.sample, saturation)));
    const r = levelCurve(now.r, reference.r);
    const g = levelCurve(now.g, reference.g);
    const b = levelCurve(now.b, reference.b);
    const curves = what === 'colour' ? leanOnly(r, g, b) : { r, g, b };
    const result = { ...neutralMatch(), ...curves, saturation: Math.round(saturation * 100) / 100 };
    if (round === ROUNDS) return result;

    const made = measureLook(asRgba(applyMatch(source.sample, result))).chroma;
    if (made < COLOURLESS || reference.chroma < COLOURLESS) return result;
    const next = clamp((1 + saturation) * (reference.chroma / made) - 1, -0.6, 0.6);
    if (Math.abs(next - saturation) < 0.02) return result;
    saturation += (next - saturation) * 0.8;
  }
}

/** The node that spreads a picture over the whole range, and takes this share of its colour cast out. */
export function autoBalance(source: LookStats, share = 0.8): MatchResult {
  const result = neutralMatch();
  if (source.n === 0) return result;
  const channels = ['r', 'g', 'b'] as const;
  const ends = channels.map((channel) => [level(source[channel], 0.01), level(source[channel], 0.99)] as const);
  const low = ends.reduce((sum, [end]) => sum + end, 0) / 3;
  const high = ends.reduce((sum, [, end]) => sum + end, 0) / 3;
  if (high - low < 0.08) return result;
  channels.forEach((channel, i) => {
    const [from, to] = ends[i]!;
    result[channel] = lineThrough([from, from + (low - from) * share], [to, to + (high - to) * share]);
  });

  const made = measureLook(asRgba(throughCurves(source.sample, result)));
  const darkest = Math.min(...channels.map((channel) => level(made[channel], 0.005)));
  const brightest = Math.max(...channels.map((channel) => level(made[channel], 0.995)));
  if (brightest - darkest >= 0.08)
    result.master = lineThrough([darkest, Math.min(darkest, 0.02)], [brightest, Math.max(brightest, 0.98)]);
  return result;
}

/** A curve that is the straight line through two points, as far as it lies within the square. */
function lineThrough([x1, y1]: CurvePoint, [x2, y2]: CurvePoint): CurvePoint[] {
  const slope = (y2 - y1) / (x2 - x1);
  if (x2 - x1 < 0.05 || slope <= 0) return identityCurve();
  const from = Math.max(0, x1 - y1 / slope);
  const to = Math.min(1, x1 + (1 - y1) / slope);
  if (to - from < 0.05) return identityCurve();
  // Curves are smooth through their points: it takes four on a line to keep it straight.
  const line = [0, 1 / 3, 2 / 3, 1].map((t): CurvePoint => {
    const x = from + (to - from) * t;
    return [x, y1 + (x - x1) * slope];
  });
  return roundedCurve([
    ...(from > 0.004 ? [[0, 0] as CurvePoint] : []),
    ...line,
    ...(to < 0.996 ? [[1, 1] as CurvePoint] : []),
  ]);
}

/** How far two looks are apart: 0 is the same, 1 black beside white. */
export function lookGap(a: LookStats, b: LookStats): number {
  let gap = 0;
  for (const channel of ['r', 'g', 'b', 'y'] as const)
    for (let i = 0; i < 10; i++) gap += Math.abs(level(a[channel], 0.05 + i / 10) - level(b[channel], 0.05 + i / 10));
  return gap / 40;
}
