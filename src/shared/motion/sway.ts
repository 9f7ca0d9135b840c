/** Random movement, like that of a camera held by hand. It is the same every time it is played. */

/** A smooth random wave between −1 and 1, different for every seed: three slow waves that never line up. */
export function sway(time: number, seed: number): number {
  const turn = 2 * Math.PI * time;
  const shift = 12.9898 * seed;
  const slow = Math.sin(turn + shift);
  const middle = Math.sin(1.618 * turn + 1.7 * shift);
  // biome-ignore lint/suspicious/noApproximativeNumericConstant: a pace, not e; stored shakes rely on it
  const fast = Math.sin(2.718 * turn + 2.3 * shift);
  return (slow + 0.6 * middle + 0.3 * fast) / 1.9;
}

/** A number between 0 and 1 that always belongs to this clip. In a nest its id stands behind the nest's and a "~". */
export function seedOf(id: string): number {
  let hash = 7;
  for (let i = id.lastIndexOf('~') + 1; i < id.length; i++) hash = (hash * 31 + id.charCodeAt(i)) % 100003;
  return hash / 100003;
}
