/**
 * LUT files: .cube, .3dl and .look are read, .cube is written. A reader returns null for a file that it can't use, and
 * takes no more memory than the file's own length asks for.
 */

import { clamp01 } from '../numbers.ts';
import { type LutData, makeLut, remapLut, resampleDomain } from './lut.ts';

export const LUT_EXTENSIONS = ['cube', '3dl', 'look'] as const;

export function parseLutFile(text: string, fileName: string): LutData | null {
  if (/\.3dl$/i.test(fileName)) return parse3dl(text);
  if (/\.look$/i.test(fileName)) return parseLook(text);
  return parseCube(text);
}

/** Curves are steep near black, so a table that holds them is finer than most. */
const CURVED_SIZE = 65;

/** The inputs that a table or curves cover, by channel. */
type Domain = { min: number[]; span: number[] };

const UNIT_DOMAIN: Domain = { min: [0, 0, 0], span: [1, 1, 1] };

export function parseCube(text: string): LutData | null {
  const settings = new Map<string, number[]>();
  const { values } = readRows(text, (line) => {
    const found = /^\s*(LUT_[13]D_SIZE|LUT_[13]D_INPUT_RANGE|DOMAIN_MIN|DOMAIN_MAX)\s+(.*)/i.exec(line);
    if (found) settings.set(found[1]!.toUpperCase(), found[2]!.trim().split(/\s+/, 3).map(Number));
  });
  const sizeOf = (key: string) => Math.trunc(settings.get(key)?.[0] ?? 0);
  const tableSize = sizeOf('LUT_3D_SIZE');
  const curveSize = sizeOf('LUT_1D_SIZE');

  const tableFrom = (start: number, domain: Domain): LutData | null => {
    const length = tableSize ** 3 * 3;
    const data = values.slice(start, start + length);
    return tableSize >= 2 && data.length === length ? toUnitDomain({ size: tableSize, data }, domain) : null;
  };
  const table = () => tableFrom(0, domainOf(settings, 'LUT_3D_INPUT_RANGE'));
  if (curveSize < 2 || values.length < curveSize * 3) return table();

  const curves = values.subarray(0, curveSize * 3);
  const { min, span } = domainOf(settings, 'LUT_1D_INPUT_RANGE');
  const onCurves = (input: number, channel: number) =>
    valueOnCurve(curves, (input - min[channel]!) / span[channel]!, channel);
  // In a file with both, the DOMAIN lines describe the inputs of the curves, not those of the table after them.
  const shaped = tableFrom(curves.length, domainOf(settings, 'LUT_3D_INPUT_RANGE', UNIT_DOMAIN));
  if (shaped) return remapLut(shaped, Math.max(CURVED_SIZE, shaped.size), onCurves);
  return table() ?? lutFromCurves(onCurves);
}

/** The inputs that the line `range` gives; without it `otherwise`, or what the DOMAIN lines give for the whole file. */
function domainOf(settings: Map<string, number[]>, range: string, otherwise?: Domain): Domain {
  const [low = Number.NaN, high = Number.NaN] = settings.get(range) ?? [];
  if (low < high) return { min: [low, low, low], span: [high - low, high - low, high - low] };
  if (otherwise) return otherwise;
  const given = (key: string, usual: number) => {
    const limits = settings.get(key);
    return limits?.length === 3 && limits.every(Number.isFinite) ? limits : [usual, usual, usual];
  };
  const min = given('DOMAIN_MIN', 0);
  return { min, span: given('DOMAIN_MAX', 1).map((max, channel) => max - min[channel]! || 1) };
}

function toUnitDomain(table: LutData, { min, span }: Domain): LutData {
  const isThere = min.every((value) => value === 0) && span.every((value) => value === 1);
  return isThere ? table : resampleDomain(table, min, span);
}

function lutFromCurves(curve: (input: number, channel: number) => number): LutData {
  const last = CURVED_SIZE - 1;
  return makeLut(CURVED_SIZE, (r, g, b, out) => {
    out[0] = curve(r / last, 0);
    out[1] = curve(g / last, 1);
    out[2] = curve(b / last, 2);
  });
}

/** One channel's value in a list of RGB triples for the inputs from 0 to 1. Inputs outside take the edge's value. */
function valueOnCurve(curves: Float32Array, input: number, channel: number): number {
  const last = curves.length / 3 - 1;
  const place = clamp01(input) * last;
  const before = Math.floor(place);
  const from = curves[before * 3 + channel]!;
  const to = curves[Math.min(last, before + 1) * 3 + channel]!;
  return from + (to - from) * (place - before);
}

/**
 * Reads the first three numbers of every line that begins with three; `first` is the first of these lines as text, and
 * `other` gets all other lines. Cutting each line of a large table out of the text would take far longer.
 */
function readRows(text: string, other: (line: string) => void): { values: Float32Array; first: string } {
  const values = new Float32Array(text.length / 2 + 1);
  const row = [0, 0, 0];
  let first = '';
  let count = 0;
  for (let from = 0, to = 0; from < text.length; from = to + 1) {
    to = text.indexOf('\n', from);
    if (to < 0) to = text.length;
    if (!readTriple(text, from, to, row)) {
      other(text.slice(from, to));
      continue;
    }
    if (count === 0) first = text.slice(from, to);
    values[count++] = row[0]!;
    values[count++] = row[1]!;
    values[count++] = row[2]!;
  }
  return { values: values.slice(0, count), first };
}

const SPACE = 32;

function readTriple(text: string, from: number, to: number, out: number[]): boolean {
  let at = from;
  for (let i = 0; i < 3; i++) {
    while (at < to && text.charCodeAt(at) <= SPACE) at++;
    if (at === to) return false;
    const start = at;
    while (at < to && text.charCodeAt(at) > SPACE) at++;
    const value = Math.fround(Number(text.slice(start, at)));
    if (!Number.isFinite(value)) return false;
    out[i] = value;
  }
  return true;
}

/**
 * A .3dl file: a line with the input code of each lattice point, then whole numbers, blue varying fastest.
 * Their scale is a number of bits, given in a "Mesh" line or else by the largest of them.
 */
export function parse3dl(text: string): LutData | null {
  let bits = 0;
  const { values, first } = readRows(text, (line) => {
    bits ||= Number(/^\s*mesh\s+\d+\s+(\d+)/i.exec(line)?.[1] ?? 0);
  });
  if (values.length < 2 ** 3 * 3) return null;
  const codes = first.trim().split(/\s+/).map(Number);
  const hasCodes = codes.length ** 3 === values.length / 3 - 1;
  const entries = hasCodes ? values.subarray(3) : values;
  const size = Math.round(Math.cbrt(entries.length / 3));
  if (size ** 3 * 3 !== entries.length) return null;
  if (hasCodes && codes.some((code, i) => i > 0 && !(code > codes[i - 1]!))) return null;

  const peak = entries.reduce((highest, value) => Math.max(highest, value), hasCodes ? codes.at(-1)! : 0);
  bits ||= [8, 10, 12, 14, 16].find((depth) => peak <= 2 ** depth) ?? 0;
  if (bits === 0) return null;

  const scale = 1 / (2 ** bits - 1);
  const table = makeLut(size, (r, g, b, out) => {
    const at = ((r * size + g) * size + b) * 3;
    out[0] = entries[at]! * scale;
    out[1] = entries[at + 1]! * scale;
    out[2] = entries[at + 2]! * scale;
  });
  return hasCodes ? spreadEvenly(table, codes) : table;
}

/** A file may set its lattice points closer where colours change fast; those of a `LutData` are evenly spaced. */
function spreadEvenly(table: LutData, codes: number[]): LutData {
  const last = codes.length - 1;
  const top = codes[last]!;
  if (codes.every((code, i) => Math.abs(code - (i * top) / last) <= 1)) return table;
  return remapLut(table, Math.max(CURVED_SIZE, table.size), (input) => {
    const next = Math.max(
      1,
      codes.findIndex((code) => code >= input * top),
    );
    const before = codes[next - 1]!;
    return (next - 1 + (input * top - before) / (codes[next]! - before)) / last;
  });
}

/** A .look file: XML with a table whose floats are written as the hexadecimal digits of their bytes. */
export function parseLook(text: string): LutData | null {
  const table = textAfter(text, /<lut>/i);
  const sized = table && /<size>[\s"]*(\d+)[\s"]*<\/size>/i.exec(table);
  const digits = sized && textAfter(table.slice(sized.index), /<data>/i);
  if (!digits) return null;
  const end = digits.search(/<\/data>/i);
  const size = Number(sized[1]);
  const length = size ** 3 * 3;
  if (end < length * 8 || size < 2) return null;

  const bytes = new DataView(new ArrayBuffer(length * 4));
  let count = 0;
  for (let i = 0; i < end && count < length * 8; i++) {
    const digit = hexDigit(digits.charCodeAt(i));
    if (digit < 0) continue;
    const at = count++ >> 1;
    bytes.setUint8(at, (bytes.getUint8(at) << 4) | digit);
  }
  if (count < length * 8) return null;
  const data = Float32Array.from({ length }, (_, i) => {
    const value = bytes.getFloat32(i * 4, true);
    return Number.isFinite(value) ? value : 0;
  });
  return { size, data };
}

function textAfter(text: string, tag: RegExp): string | null {
  const found = tag.exec(text);
  return found && text.slice(found.index + found[0].length);
}

function hexDigit(code: number): number {
  if (code >= 48 && code <= 57) return code - 48;
  const letter = code | 32;
  return letter >= 97 && letter <= 102 ? letter - 87 : -1;
}

export function serializeCube({ size, data }: LutData, title: string): string {
  const lines = [
    `TITLE "${title.replaceAll('"', "'").replace(/\p{Cc}/gu, ' ')}"`,
    '# Created with Qirvane',
    `LUT_3D_SIZE ${size}`,
    'DOMAIN_MIN 0.0 0.0 0.0',
    'DOMAIN_MAX 1.0 1.0 1.0',
    '',
  ];
  for (let at = 0; at < data.length; at += 3) {
    lines.push(`${sixDecimals(data[at]!)} ${sixDecimals(data[at + 1]!)} ${sixDecimals(data[at + 2]!)}`);
  }
  return `${lines.join('\n')}\n`;
}

function sixDecimals(value: number): string {
  const text = value.toFixed(6);
  return text === '-0.000000' ? '0.000000' : text;
}
