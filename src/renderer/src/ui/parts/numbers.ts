/** Reading and showing numbers in fields. */

import { ARABIC_DIGITS } from '#shared/numbers.ts';

const PERSIAN = '۰۱۲۳۴۵۶۷۸۹';

/** A comma before each three digits parts thousands: "10,000" isn't ten. */
const GROUPED = /^\D*[1-9]\d{0,2}([,،]\d{3})+(?!\d)/;

/** The number a text says, with Arabic or Latin digits and a comma or point; null when it says none. */
export function readNumber(text: string): number | null {
  const latin = text
    .replace(/[٠-٩]/g, (digit) => String(ARABIC_DIGITS.indexOf(digit)))
    .replace(/[۰-۹]/g, (digit) => String(PERSIAN.indexOf(digit)))
    .replace(GROUPED, (grouped) => grouped.replace(/[,،]/g, ''))
    .replace(/[,٫،]/, '.')
    .replace(/−/g, '-')
    .replace(/[^0-9.eE+-]/g, '');
  const value = Number(latin);
  return latin && Number.isFinite(value) ? value : null;
}

/** Rounded, a half upwards. */
export function tidy(value: number, digits: number): number {
  const scale = 10 ** digits;
  // Never −0, which would be shown with its sign.
  return Math.round(value * scale) / scale || 0;
}

/** With two decimals at most, and no zeros at the end. */
export function short(value: number): string {
  return String(tidy(value, 2));
}

/** As many decimals as a step asks for. */
export function digitsOf(step: number): number {
  if (step >= 1) return 0;
  return step >= 0.1 ? 1 : 2;
}
