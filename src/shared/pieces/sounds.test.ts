/*
 * Runs the cue planner over the kinds and looks of pieces and checks what it returns. One test
 * holds general rules for every combination: known effects, ascending times, nothing too close to
 * the clip's end. Another pins exact cues for a few counters and charts, whose times come from the
 * shared timing functions.
 */
import { expect, test } from 'vitest';
import { PIECE_KINDS, type PieceKind } from '../layers/piece.ts';
import { SFX } from '../sound/effects.ts';
import { uiSpec } from './kinds.ts';
import { hasSounds, pieceSounds } from './sounds.ts';
import { defaultUiPiece, styledUiPiece } from './words.ts';

/**
 * Times are cut to three decimals so that floating-point noise from dividing by the pace doesn't
 * break the comparison.
 */
function heard(kind: PieceKind, style: string, number: number, duration: number): string[] {
  const sounds = pieceSounds({ ...styledUiPiece(kind, style, 'en'), number }, duration);
  return sounds.map(({ sfx, at }) => `${sfx} ${Number(at.toFixed(3))}`);
}

test('every look cues sounds that exist, in order and within its clip', () => {
  const known = new Set(SFX.map(({ id }) => id));
  for (const kind of PIECE_KINDS) {
    for (const style of uiSpec(kind).styles ?? ['']) {
      const piece = styledUiPiece(kind, style, 'en');
      const sounds = pieceSounds(piece, 6);
      // Holds because six seconds is long enough for some cue to survive; in a very short clip a
      // kind with sounds can still return none.
      expect(sounds.length > 0, `${kind} ${style}`).toBe(hasSounds(piece));
      expect(sounds.filter(({ sfx, max }) => !known.has(sfx) || !(max > 0))).toEqual([]);
      const times = sounds.map(({ at }) => at);
      expect(times).toEqual([...times].sort((a, b) => a - b));
      expect(times.every((at) => at >= 0 && at < 5.95)).toBe(true);
    }
  }
});

// The counter lands at 0.27 + 0.5 × 4 = 2.27. For five bars in 6 s, growth totals 2.4, each bar
// takes 1.32 and the lag is 1.08 / 4 = 0.27, so the first pop is at 0.4 + 0.6 × 1.32 = 1.192.
test.each([
  ['counter', 'card', 10_000, 4, ['riser-short 0.27', 'ding-success 2.27']],
  ['counter', 'card', 10_000, 0.2, []],
  ['counter', 'countdown', 10, 4, ['click-tick 0.3', 'click-tick 1.3', 'click-tick 2.3', 'click-tick 3.3']],
  ['counter', 'countdown', 2, 5, ['click-tick 0.3', 'click-tick 1.3', 'ding-high 2.3']],
  [
    ...(['chart', 'bar', 0, 6] as const),
    ['whoosh-soft 0', 'pop-tiny 1.192', 'pop-tiny 1.462', 'pop-tiny 1.732', 'pop-tiny 2.002', 'pop-tiny 2.272'],
  ],
  ['chart', 'pie', 0, 6, ['whoosh-soft 0', 'riser-short 0.4']],
] as const)('a "%s" as "%s" of %d in %d s sounds like this: %j', (kind, style, number, duration, sounds) => {
  expect(heard(kind, style, number, duration)).toEqual(sounds);
});

// "constructor" is chosen because every plain object inherits a member of that name, which a bare
// lookup would find.
test('a kind that only a later version knows is silent', () => {
  const later = { ...defaultUiPiece('notify', 'en'), kind: 'constructor' as PieceKind };
  expect(pieceSounds(later, 6)).toEqual([]);
});
