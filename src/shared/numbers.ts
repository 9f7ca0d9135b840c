/** Numbers kept within limits, times on frames, and Arabic digits. */

export function clamp(n: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, n));
}

export function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}

export function snapToFrame(t: number, fps: number): number {
  return Math.max(0, Math.round(t * fps) / fps);
}

/** Whether all numbers in a value are finite. Parts that it shares with `known` aren't looked into. */
export function allFinite(value: unknown, known?: unknown): boolean {
  if (Object.is(value, known)) return true;
  if (typeof value === 'number') return Number.isFinite(value);
  if (typeof value !== 'object' || value === null) return true;
  if (Array.isArray(value)) {
    const before: unknown[] = Array.isArray(known) ? known : [];
    // What comes after an added or removed entry keeps its place from the end.
    const shift = before.length - value.length;
    return value.every((entry, i) => entry === before[i + shift] || allFinite(entry, before[i]));
  }
  const before = typeof known === 'object' && known !== null ? known : {};
  return Object.entries(value).every(([key, entry]) => allFinite(entry, Reflect.get(before, key)));
}

export const ARABIC_DIGITS = '٠١٢٣٤٥٦٧٨٩';

/** The text with Arabic digits and separators. */
export function arabicDigits(text: string): string {
  return text
    .replace(/\d/g, (digit) => ARABIC_DIGITS[Number(digit)]!)
    .replaceAll(',', '٬')
    .replaceAll('.', '٫');
}
