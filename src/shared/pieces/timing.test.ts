/*
 * Pins the schedule functions that both the look and the sound of pieces rely on, by asking for
 * their results at exact moments. Counters are read as finished text; the others are checked
 * through phases, arrival times or shares. Many expected values depend on the clip's length,
 * because the formulas stretch with it between fixed limits.
 */
import { expect, test } from 'vitest';
import type { UiPiece } from '../layers/piece.ts';
import {
  bgPhase,
  chatMessages,
  counterText,
  highlightRuns,
  lowerPhase,
  notifList,
  postCounts,
  slotDigits,
  slotReels,
  slotSpin,
} from './timing.ts';
import { defaultUiPiece, styledUiPiece } from './words.ts';

function counter(style: string, patch: Partial<UiPiece> = {}): UiPiece {
  return { ...styledUiPiece('counter', style, 'en'), ...patch };
}

test.each([
  ['card', { number: 10_000 }, 0.27, '0'],
  ['card', { number: 10_000 }, 2.27, '10,000'],
  ['card', { number: 10_000, speed: 2 }, 1.235, '10,000'],
  ['card', { number: 10_000, speed: 0 }, 2.27, '10,000'],
  ['money', { number: 25_000 }, 4, '$25,000'],
  ['ring', { prefix: '$', suffix: 'x' }, 4, '82%'],
  ['card', { number: 4.7 }, 4, '4.7'],
  ['flip', { number: 4.5 }, 4, '5'],
  ['countdown', { number: 10 }, 0, '00:10'],
  ['countdown', { number: 10 }, 0.8, '00:10'],
  ['countdown', { number: 3 }, 3.3, '00:00'],
  ['timer', { number: 59 }, 1.45, '00:01.15'],
])('a "%s" counter with %o reads at %d s: %s', (style, patch, local, text) => {
  expect(counterText(counter(style, patch), local, 4)).toBe(text);
});

// Four reels in 4 s share a span of 2.2, so they stop at 0.9, 1.45, 2 and 2.55. At 1.5 two have
// settled. The minus sign has no reel and is dropped, and the final 2 of "74292" is the suffix.
test('the reels of the slot machine stop one after the other on the digits of the number', () => {
  const piece = counter('slot', { number: -7429, prefix: 'No. ', suffix: '2' });
  expect(slotReels(piece, 0, 4)).toEqual(['0', '5', '0', '5']);
  expect(slotReels(piece, 1.5, 4).slice(0, 2)).toEqual(['7', '4']);
  expect(slotDigits(piece, 2.56, 4)).toBe('No. 74292');
  expect(slotSpin(piece, 1.5, 4, 1, 4)).toBe(0);
  // Reel 2 still turns until 2; 20 changes a second × 1.525 = 30.5, half a digit along.
  expect(slotSpin(piece, 1.525, 4, 2, 4)).toBeCloseTo(0.5);
});

// Coming in takes 1.1 s and leaving 0.55 s, but at most 60% and 30% of the clip. In a 1 s clip
// that makes 0.6 and 0.3, so the way in ends before the way out begins.
test('a lower third comes and goes within its clip, however short', () => {
  const piece = defaultUiPiece('lower', 'en');
  expect(lowerPhase(piece, 0, 4)).toMatchObject({ inP: 0, outP: 1 });
  expect(lowerPhase(piece, 1.1, 4).inP).toBe(1);
  expect(lowerPhase(piece, 3.725, 4).outP).toBeCloseTo(0.5);
  expect(lowerPhase(piece, 0.6, 1).inP).toBe(1);
  expect(lowerPhase(piece, 1, 1).outP).toBe(0);
});

// Five messages share the time from 0.55 to 5.3, so each gets 0.95. A message arrives after 55% of
// its share: 3.4 + 0.5225 = 3.9225.
test('messages are typed one after the other, and all arrive', () => {
  const messages = chatMessages(defaultUiPiece('chatScreen', 'en'), 6);
  expect(messages.map(({ typing }) => Number(typing.toFixed(4)))).toEqual([0.55, 1.5, 2.45, 3.4, 4.35]);
  expect(messages[3]).toMatchObject({ text: 'One hour', mine: true });
  expect(messages[3]!.at).toBeCloseTo(3.9225);
});

// The gap is capped at 1.1 s, though four notifications in 6 s could spread to 1.58. A line
// without a bar is all title.
test('notifications arrive a moment apart', () => {
  const list = notifList(defaultUiPiece('notifs', 'en'), 6);
  expect(list.map(({ at }) => Number(at.toFixed(4)))).toEqual([0.25, 1.35, 2.45, 3.55]);
  expect(list[1]).toMatchObject({ title: 'Like', text: 'Emily liked your video' });
  const alone = { ...defaultUiPiece('notifs', 'en'), items: 'No bar here' };
  expect(notifList(alone, 6)).toEqual([{ title: 'No bar here', text: '', at: 0.25 }]);
});

// The tap comes at 0.42 × 6 = 2.52. Comments and shares are fixed portions of the likes, so they
// climb together: 0.064 × 12,840 = 821.76, shown as 822.
test('a post is liked while its counts run up', () => {
  const piece = defaultUiPiece('post', 'en');
  expect(postCounts(piece, 2.5, 6)).toMatchObject({ heart: -1, heartAt: 2.52 });
  expect(postCounts(piece, 6, 6)).toMatchObject({ likes: 12_840, comments: 822, shares: 270, heart: 1 });
});

test('the highlighter takes the marked lines from top to bottom, each once', () => {
  const runs = highlightRuns({ ...defaultUiPiece('article', 'en'), hl: [3, 1, 3] }, 1.75);
  expect([...runs]).toEqual([
    [1, 1],
    [3, 0.5],
  ]);
});

// A negative remainder is lifted by 1, so -1.5 of 6 s gives 0.75. Loops under a second count as
// one second.
test('a background repeats, before its clip too', () => {
  expect(bgPhase({ loop: 6 }, 7.5)).toBe(0.25);
  expect(bgPhase({}, -1.5)).toBe(0.75);
  expect(bgPhase({ loop: 0.5 }, 0.75)).toBe(0.75);
});
