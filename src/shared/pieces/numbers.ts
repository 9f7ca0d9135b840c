/** How pieces write numbers, and how they read those that were typed. */

import type { UiPiece } from '../layers/piece.ts';
import { arabicDigits } from '../numbers.ts';
import { readNumber } from '../typedNumber.ts';
import { uiItems } from './kinds.ts';

type Digits = UiPiece['digits'];

export function inDigits(text: string, digits: Digits): string {
  return digits === 'ar' ? arabicDigits(text) : text;
}

/** They are kept: making one for every frame would take too long. */
const formats = new Map<number, Intl.NumberFormat>();

function groupDigits(value: number, decimals: number): string {
  let format = formats.get(decimals);
  if (!format) {
    const options = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
    // A value that is rounded to 0 is never written as "-0".
    format = new Intl.NumberFormat('en-US', { ...options, signDisplay: 'negative' });
    formats.set(decimals, format);
  }
  return format.format(value);
}

type Affix = Pick<UiPiece, 'prefix' | 'suffix' | 'digits'>;

export function formatNumber(value: number, { prefix = '', suffix = '', digits }: Affix, decimals = 0): string {
  return prefix + inDigits(groupDigits(value, decimals), digits) + suffix;
}

/** The decimals with which a number stands in its field. */
export function decimalsOf(value: number): number {
  return String(Number(value.toFixed(2))).split('.')[1]?.length ?? 0;
}

/** A count as it stands beside a heart: 1,204, 100K, 1.3M. */
export function shortNumber(count: number): string {
  const whole = Math.round(count);
  if (whole < 100_000) return groupDigits(whole, 0);
  // Beyond these, it would read "1000K" and "1000M".
  if (whole < 999_500) return `${Math.round(whole / 1000)}K`;
  const [letter, unit] = whole < 999_500_000 ? ['M', 1e6] : ['B', 1e9];
  return `${whole < 10 * unit ? Math.round((10 * whole) / unit) / 10 : Math.round(whole / unit)}${letter}`;
}

/** Minutes and seconds; an hour is "60:00". */
export function clockText(seconds: number, hundredths = false, digits?: Digits): string {
  const all = Math.max(0, Math.round(seconds * 100));
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const clock = `${two(all / 6000)}:${two((all / 100) % 60)}`;
  return inDigits(hundredths ? `${clock}.${two(all % 100)}` : clock, digits);
}

export type ChartRow = { label: string; value: number };

export const MAX_CHART_ROWS = 12;

const DIGIT = '[0-9٠-٩]';
const DIGITS = `(?:${DIGIT}{1,3}(?:[,٬،.'\u00a0\u202f]${DIGIT}{3})+(?!${DIGIT})|${DIGIT}{1,3}[,،]${DIGIT}{1,2}(?!${DIGIT})|${DIGIT}+)(?:[.٫]${DIGIT}+)?`;
const CURRENCY = '(?:\\p{Sc}|(?:EGP|SAR|AED|KWD|USD|EUR|GBP|ج\\.م|ر\\.س|جنيه|ريال|درهم|دينار|دولار|يورو)(?!\\p{L}))';
const SCALE = '(?:k|K|M|B|[أا]لف|[آا]لاف|مليون|ملايين|مليار)(?!\\p{L})';
/** A number with its sign, scale, per cent and currency: "-$1.2M", "٤٥٪", "٣ مليون جنيه". */
const NUMBER = `[+−-]?(?:${CURRENCY} ?)?[+−-]?${DIGITS}(?: ?[%٪])?(?: ?${SCALE})?(?: ?${CURRENCY})?`;

/** A label and then its number. They differ in what stands between the two; the clearest separators are tried first. */
const LABELLED_NUMBERS = [
  `\\s*[:：=\\t]\\s*(?<value>${NUMBER}|[+−-]?[0-9٠-٩.,٫٬]+)`,
  // A dash that touches the number alone is its sign.
  `(?:\\s+[–—|-]\\s+|\\s*[,،;؛|]\\s*|\\s+|[–—-])(?<value>${NUMBER})`,
].map((rest) => new RegExp(`^(?<label>.*?\\S)${rest}$`, 'u'));
const NUMBER_ANYWHERE = new RegExp(`(?<![0-9٠-٩.,٫٬])${NUMBER}(?!${DIGIT})`, 'u');
const NUMBER_ALONE = new RegExp(`^${NUMBER}$`, 'u');

function chartRow(line: string): ChartRow {
  const { label, value } = (NUMBER_ALONE.test(line) ? undefined : firstMatch(line))?.groups ?? {};
  if (label !== undefined && value !== undefined) return { label, value: readNumber(value) ?? 0 };
  const number = NUMBER_ANYWHERE.exec(line)?.[0] ?? '';
  return { label: line.replace(number, ' ').replace(/\s+/g, ' ').trim(), value: readNumber(number) ?? 0 };
}

function firstMatch(line: string): RegExpExecArray | null {
  for (const form of LABELLED_NUMBERS) {
    const found = form.exec(line);
    if (found) return found;
  }
  return null;
}

/** The lines that a chart has rows for. The heading of a table that was pasted from a spreadsheet is none. */
export function chartLines(piece: Pick<UiPiece, 'items'>): string[] {
  const [first = '', ...others] = uiItems(piece);
  const isHeading = others.length > 0 && first.includes('\t') && !NUMBER_ANYWHERE.test(first);
  return isHeading ? others : uiItems(piece);
}

/** The rows of a chart: a label and its number, as they were typed or pasted from a spreadsheet. */
export function chartRows(piece: Pick<UiPiece, 'items'>): ChartRow[] {
  return chartLines(piece).slice(0, MAX_CHART_ROWS).map(chartRow);
}
