/** How pieces write numbers, and how they read those that were typed. */

import type { UiPiece } from '../layers/piece.ts';
import { ARABIC_DIGITS, arabicDigits } from '../numbers.ts';
import { uiItems } from './kinds.ts';

type Digits = UiPiece['digits'];

export function inDigits(text: string, digits: Digits): string {
  return digits === 'ar' ? arabicDigits(text) : text;
}

/** Making one takes longer than a frame's numbers have. */
const formats = new Map<number, Intl.NumberFormat>();

function grouped(value: number, decimals: number): string {
  let format = formats.get(decimals);
  if (!format) {
    const options = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
    // A little less than nothing isn't "-0".
    format = new Intl.NumberFormat('en-US', { ...options, signDisplay: 'negative' });
    formats.set(decimals, format);
  }
  return format.format(value);
}

type Affix = Pick<UiPiece, 'prefix' | 'suffix' | 'digits'>;

export function formatNumber(value: number, { prefix = '', suffix = '', digits }: Affix, decimals = 0): string {
  return prefix + inDigits(grouped(value, decimals), digits) + suffix;
}

/** The decimals with which a number stands in its field. */
export function decimalsOf(value: number): number {
  return String(Number(value.toFixed(2))).split('.')[1]?.length ?? 0;
}

/** A count as it stands beside a heart: 1,204, 100K, 1.3M. */
export function shortNumber(count: number): string {
  const whole = Math.round(count);
  if (whole < 100_000) return grouped(whole, 0);
  // Beyond these, it would read "1000K" and "1000M".
  if (whole < 999_500) return `${Math.round(whole / 1000)}K`;
  const [letter, unit] = whole < 999_500_000 ? ['M', 1e6] : ['B', 1e9];
  return `${whole < 10 * unit ? Math.round((10 * whole) / unit) / 10 : Math.round(whole / unit)}${letter}`;
}

/** Minutes and seconds; an hour has 60 minutes. */
export function clockText(seconds: number, hundredths = false, digits?: Digits): string {
  const all = Math.max(0, Math.round(seconds * 100));
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const clock = `${two(all / 6000)}:${two((all / 100) % 60)}`;
  return inDigits(hundredths ? `${clock}.${two(all % 100)}` : clock, digits);
}

/** The number of a text in either kind of digits; 0 when it isn't one. Both separators of thousands can stand in it. */
function toNumber(text: string): number {
  const latin = text
    .replace(/[٠-٩]/g, (digit) => String(ARABIC_DIGITS.indexOf(digit)))
    .replace(/[٬,]/g, '')
    .replace('٫', '.')
    .replace('−', '-');
  return Number(latin) || 0;
}

export type ChartRow = { label: string; value: number };

const MOST_ROWS = 12;
const LABELLED = /^(.*?)[:：=]\s*([+\-−]?[\d٠-٩.,٫٬]+)\s*$/;
const FIRST_NUMBER = /[+\-−]?[\d٠-٩.,]+/;

/** The rows of a chart: a label and its number, as they were typed. */
export function chartRows(piece: Pick<UiPiece, 'items'>): ChartRow[] {
  const lines = uiItems(piece).slice(0, MOST_ROWS);
  return lines.map((line) => {
    const [, label, value] = LABELLED.exec(line) ?? [];
    if (label !== undefined && value) return { label: label.trim(), value: toNumber(value) };
    const number = FIRST_NUMBER.exec(line)?.[0] ?? '';
    return { label: line.replace(number, '').trim(), value: toNumber(number) };
  });
}
