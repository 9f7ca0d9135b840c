/** The In and Out points of a part of a file, in its seconds. They are never closer to each other than a frame. */

import { clamp } from '#shared/numbers.ts';

export type CutMarks = { from: number; to: number };

/** A frame, in seconds: the step of the arrow keys, and the length of the shortest part. */
export const FRAME = 1 / 30;

/** The part begins at `s`, and goes to the file's end when it would have ended before. */
export function markIn({ to }: CutMarks, s: number, length: number): CutMarks {
  const from = clamp(s, 0, length - FRAME);
  return { from, to: from >= to - FRAME ? length : to };
}

/** The part ends at `s`, and begins with the file when it would have begun after. */
export function markOut({ from }: CutMarks, s: number, length: number): CutMarks {
  const to = clamp(s, FRAME, length);
  return { from: to <= from + FRAME ? 0 : from, to };
}

/** The marks after one of them was dragged to `s`, as far as the other one allows. */
export function dragMark({ from, to }: CutMarks, mark: keyof CutMarks, s: number, length: number): CutMarks {
  return mark === 'from'
    ? { from: clamp(s, 0, Math.max(0, to - FRAME)), to }
    : { from, to: clamp(s, Math.min(from + FRAME, length), length) };
}
