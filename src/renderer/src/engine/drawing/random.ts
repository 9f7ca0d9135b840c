/** Numbers that look thrown and are the same for a seed on every computer, so that a drawing holds still. */

export type Random = { state: number };

export function seeded(seed: number): Random {
  return { state: Math.imul(seed, 2654435761) || 1 };
}

/** The next one, from 0 up to 1. */
export function draw(random: Random): number {
  random.state ^= random.state << 13;
  random.state ^= random.state >>> 17;
  random.state ^= random.state << 5;
  return (random.state >>> 0) / 2 ** 32;
}
