/** Numbers as people type and paste them: "1,250,000", "٤٥٪", "$1.2M", "٣ مليون". */

import { ARABIC_DIGITS } from './numbers.ts';

const PERSIAN_DIGITS = '۰۱۲۳۴۵۶۷۸۹';

/** Words and letters that multiply the number before them. A small "m" is for metres. */
const SCALES: readonly [RegExp, number][] = [
  [/^\s*(?:k|K|thousand|[أا]لف|آلاف|الاف)(?!\p{L})/u, 1e3],
  [/^\s*(?:M|million|مليون|ملايين)(?!\p{L})/u, 1e6],
  [/^\s*(?:B|billion|مليار)(?!\p{L})/u, 1e9],
];

/** Separators of thousands, as in "10,000". Points are only taken for them where there are several: "1.250.000". */
const THOUSANDS = /(?<![\d.,])[1-9]\d{0,2}(?:(?:[,،٬' \u00a0\u202f]\d{3})+|(?:\.\d{3}){2,})(?!\d)/;
const NUMERAL = /\d*\.?\d+(?:e[+-]?\d+)?(?!\p{L}*\d)/giu;

function latinDigits(text: string): string {
  return text
    .replace(/[٠-٩]/g, (digit) => String(ARABIC_DIGITS.indexOf(digit)))
    .replace(/[۰-۹]/g, (digit) => String(PERSIAN_DIGITS.indexOf(digit)));
}

/** The one number that a text says, whatever its digits, separators, currency and unit; null when it says none. */
export function readNumber(text: string): number | null {
  const plain = latinDigits(text)
    .replace(THOUSANDS, (grouped) => grouped.replace(/\D/g, ''))
    .replace(/(?<=\d)[,٫،](?=\d)|(?<!\d)[,٫،](?=\d)/, '.')
    .replace(/[−–]/g, '-');
  const [numeral, ...others] = plain.matchAll(NUMERAL);
  if (!numeral || others.length) return null;
  const before = plain.slice(0, numeral.index);
  const after = plain.slice(numeral.index + numeral[0].length);
  const scale = SCALES.find(([unit]) => unit.test(after))?.[1] ?? 1;
  const value = Number(numeral[0]) * scale * (/-[^\p{L}\d]*$/u.test(before) ? -1 : 1);
  return Number.isFinite(value) ? value : null;
}
