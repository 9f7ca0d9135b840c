/** Showing numbers in fields. */

/** Rounded, a half upwards. */
export function roundTo(value: number, digits: number): number {
  const scale = 10 ** digits;
  // Never −0, which would be shown with its sign.
  return Math.round(value * scale) / scale || 0;
}

/** With two decimals at most, and no zeros at the end. */
export function twoDecimals(value: number): string {
  return String(roundTo(value, 2));
}

export function percentText(share: number): string {
  return `${Math.round(share * 100)}%`;
}

export function secondsText(seconds: number): string {
  return `${seconds.toFixed(2)}s`;
}

/** The number of decimals that a step has. */
export function stepDecimals(step: number): number {
  if (step >= 1) return 0;
  return step >= 0.1 ? 1 : 2;
}
