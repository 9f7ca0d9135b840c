/**
 * Moves cards apart that lie over each other only since their frame has another size: places follow its height, but sizes
 * its shorter side. Cards move up and down, as little as possible.
 *
 * A card is what `isCard` in `reframe.ts` finds: words, a panel or a logo. Those of carousels are in `cards.ts`.
 */

import { type Point, type Size, shorterSide } from '../geometry.ts';
import type { Clip } from '../project.ts';
import { clipEnd, clipOverlaps, type Span } from '../timeline/tracks.ts';

/** What is seen of a card. `x` and `y` are its middle. */
export type Box = Point & Size;

/** A card as it was in the frame before, and as it is in the new one. Others make way for one that `stays`. */
export type Card = { clip: Clip; stays: boolean; before: Box; now: Box };

/** Cards that move down together by `by`, which lies between `least` and `most`. */
type Group = { cards: Card[]; by: number; least: number; most: number };

function areSeenTogether({ clip: a }: Card, { clip: b }: Card): boolean {
  return clipOverlaps(a, b.start, clipEnd(b));
}

/** Whether two cards stay together: captions of one track, and words with the panel that they lie on. */
function belongTogether(a: Card, b: Card): boolean {
  if (a.clip.trackId === b.clip.trackId) return a.now.x === b.now.x && a.now.y === b.now.y;
  // Most of the smaller one lies on the larger one.
  const isWithin = (distance: number, one: number, other: number) =>
    2 * Math.abs(distance) < Math.max(one, other) - Math.min(one, other) / 2;
  const [one, other] = [a.before, b.before];
  return (
    isWithin(one.x - other.x, one.width, other.width) &&
    isWithin(one.y - other.y, one.height, other.height) &&
    areSeenTogether(a, b)
  );
}

/** What is left free at the upper and lower edge, as a share of the frame's shorter side. */
const EDGE = 0.03;

/** The groups of the cards, the upper ones first. */
function groupsOf(cards: readonly Card[], frame: Size): Group[] {
  let groups: Card[][] = [];
  for (const card of cards) {
    const [first, ...others] = groups.filter((group) => group.some((other) => belongTogether(card, other)));
    if (first) first.push(card, ...others.flat());
    else groups.push([card]);
    if (others.length) groups = groups.filter((group) => !others.includes(group));
  }
  const edge = frame.height / 2 - EDGE * shorterSide(frame);
  return groups
    .sort(([a], [b]) => a!.before.y - b!.before.y)
    .map((own) => {
      if (own.some(({ stays }) => stays)) return { cards: own, by: 0, least: 0, most: 0 };
      const least = Math.min(0, Math.max(...own.map(({ now }) => now.height / 2 - edge - now.y)));
      const most = Math.max(0, Math.min(...own.map(({ now }) => edge - now.height / 2 - now.y)));
      return { cards: own, by: 0, least, most };
    });
}

/** By how much a box lies over a lower one; those beside each other never do. */
function overlapOf(upper: Box, lower: Box): number {
  if (2 * Math.abs(upper.x - lower.x) >= upper.width + lower.width) return -Infinity;
  return (upper.height + lower.height) / 2 - (lower.y - upper.y);
}

/** By how much a card lies over a lower one now, and didn't before. */
function newOverlap(upper: Card, lower: Card): number {
  if ((upper.stays && lower.stays) || !areSeenTogether(upper, lower)) return -Infinity;
  const grown = upper.now.height / upper.before.height;
  return overlapOf(upper.now, lower.now) - grown * Math.max(0, overlapOf(upper.before, lower.before));
}

/** Two groups, and how far they have to move apart: by `overlap` at first, because of what is seen at the time `met`. */
type Pair = { upper: Group; lower: Group; overlap: number; met: Span };

function pairsOf(groups: readonly Group[]): Pair[] {
  return groups.flatMap((upper, i) =>
    groups.slice(i + 1).flatMap((lower) => {
      let pair: Pair | null = null;
      for (const a of upper.cards)
        for (const b of lower.cards) {
          const overlap = newOverlap(a, b);
          if (overlap <= (pair?.overlap ?? -Infinity)) continue;
          const met = {
            start: Math.max(a.clip.start, b.clip.start),
            end: Math.min(clipEnd(a.clip), clipEnd(b.clip)),
          };
          pair = { upper, lower, overlap, met };
        }
      return pair ?? [];
    }),
  );
}

const ROUNDS = 100;
/** Overlaps that nobody sees, as a share of the frame's height. */
const SLIGHT = 0.003;

/** By how much cards have to be moved down, by their clips' ids. Those that have no room go on lying over each other. */
export function distancesApart(cards: readonly Card[], frame: Size): Map<string, number> {
  const groups = groupsOf(cards, frame);
  const overlapNow = ({ upper, lower, overlap }: Pair) => overlap - (lower.by - upper.by);
  const isOver = (pair: Pair) => overlapNow(pair) > SLIGHT * frame.height;
  let pairs = pairsOf(groups);
  while (pairs.some(isOver)) {
    for (let round = 0; round < ROUNDS; round++)
      for (const pair of pairs) {
        if (!isOver(pair)) continue;
        const { upper, lower } = pair;
        // Captions stay as long as something else can make way.
        const weight = round < ROUNDS / 2 ? Math.sign(upper.cards.length - lower.cards.length) : 0;
        const distance = overlapNow(pair) / 2;
        upper.by = Math.max(upper.by - distance * (1 - weight), upper.least);
        lower.by = Math.min(lower.by + distance * (1 + weight), lower.most);
      }
    const left = pairs.filter(isOver);
    if (!left.length) break;
    // There is no room at that time. Captions may have been pushed away from there onto cards at other times.
    const { met } = left.reduce((a, b) => (overlapNow(b) > overlapNow(a) ? b : a));
    pairs = pairs.filter((pair) => !isOver(pair) || pair.met.start >= met.end || pair.met.end <= met.start);
    for (const group of groups) group.by = 0;
  }
  return new Map(groups.flatMap(({ cards: own, by }) => own.map(({ clip }) => [clip.id, by])));
}
