/** Numbers that look random but are the same on every computer: frames don't flicker, and sounds can be made again. */

export type Random = { state: number };

/** A whole number that is always the same for `n`, and far from that of its neighbours. */
export function hashInteger(n: number): number {
  return Math.imul(n, 2654435761) >>> 0;
}

export function newRandom(seed: number): Random {
  return { state: hashInteger(seed) || 1 };
}

/** The next number, from 0 up to 1. */
export function nextRandom(random: Random): number {
  random.state ^= random.state << 13;
  random.state ^= random.state >>> 17;
  random.state ^= random.state << 5;
  return (random.state >>> 0) / 2 ** 32;
}

/** White noise: a source of numbers between −1 and 1. */
export function noise(seed: number): () => number {
  const random = { state: seed >>> 0 || 1 };
  return () => nextRandom(random) * 2 - 1;
}

/** A number between −1 and 1 that is always the same for `n`. */
export function jitter(n: number): number {
  return fraction(sineHash(12.9898 * n + 78.233)) * 2 - 1;
}

/** A number from 0 up to 1 that is always the same for these two. */
export function randomAt(i: number, row: number): number {
  return fraction(sineHash(127.1 * i + 311.7 * row));
}

/** A large number that is always the same for `x`. Its decimals show no pattern. */
export function sineHash(x: number): number {
  return 43758.5453 * Math.sin(x);
}

function fraction(x: number): number {
  return x - Math.floor(x);
}

/** The list in another order, always the same for a seed. */
export function shuffled<T>(list: readonly T[], seed: number): T[] {
  let state = Math.floor(seed) >>> 0 || 1;
  const next = () => {
    state = (Math.imul(1664525, state) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
  const mixed = [...list];
  for (let i = mixed.length - 1; i > 0; i--) {
    const j = Math.floor(next() * (i + 1));
    [mixed[i], mixed[j]] = [mixed[j]!, mixed[i]!];
  }
  return mixed;
}
