/** The sound effects that go with a piece's moves. */

import type { PieceKind, UiPiece } from '../layers/piece.ts';
import type { PlannedSound } from '../text/extras.ts';
import { uiStyle } from './kinds.ts';
import { chartRows } from './numbers.ts';
import {
  barTimes,
  CHART_FROM,
  CLOCK_FROM,
  COUNT_FROM,
  chatMessages,
  countDoneAt,
  highlightTimes,
  LOWER_OUT,
  notifList,
  pace,
  postCounts,
  tapTime,
} from './timing.ts';

/** An effect that begins closer than this to the clip's end isn't worth its place, in seconds. */
const TOO_LATE = 0.05;

function sound(sfx: string, at: number, max: number): PlannedSound {
  return { sfx, at, max };
}

/**
 * `duration` is in unpaced seconds of the clip, and so are the returned times. A planner may
 * return cues out of order or past the end, since `pieceSounds` filters and sorts them.
 */
type Sounds = (piece: UiPiece, duration: number) => PlannedSound[];

/** Null for what is silent. */
const SOUNDS: Record<PieceKind, Sounds | null> = {
  notify: () => [sound('notify-message', 0.1, 0.8)],
  follow: buttonSounds,
  toggle: buttonSounds,
  like: (piece, duration) => [sound('pop-soft', 0, 0.4), sound('notify-like', tapTime(piece, duration), 0.6)],
  search: (piece) => {
    // Follows the typing in `uiState`: 0.07 s per code point, starting once the piece is in at
    // 0.45. Twenty characters take 1.4 s; from 26 on the cap of 1.8 holds.
    const typing = Math.min(1.8, 0.07 * [...piece.title].length);
    return [sound('typing-1s', 0.45 / pace(piece), typing / pace(piece))];
  },
  chat: (piece, duration) => {
    // 1.15 is the 0.45 that the piece takes to come in plus 0.7 of typing dots, so the sound meets
    // `replyAt` in `uiState`. These numbers must change together. For 3 s at pace 1: 1.15 + 0.75 =
    // 1.9.
    const reply = 1.15 + Math.max(0.6, 0.25 * duration * pace(piece));
    return [sound('pop-bubble', 0, 0.4), sound('notify-message', reply / pace(piece), 0.6)];
  },
  price: () => [sound('pop-cork', 0, 0.5), sound('sparkle', 0.9, 0.8)],
  // The swipe starts as long before the end as the exit lasts: 4 - 0.55 = 3.45 at pace 1. A clip
  // shorter than the exit gets it at 0 instead of a negative time.
  lower: (piece, duration) => [
    sound('whoosh-short', 0, 0.6),
    sound('swipe-quick', Math.max(0, duration - LOWER_OUT / pace(piece)), 0.5),
  ],
  counter: counterSounds,
  progress: barSounds,
  rating: barSounds,
  poll: barSounds,
  comment: () => [sound('pop-bubble', 0, 0.4)],
  // Only one's own messages are heard being typed. That sound is given the time up to 0.05 s
  // before the message is sent, but at least 0.2 s, so its length stays positive in crowded chats.
  chatScreen: (piece, duration) => [
    sound('swipe-up', 0, 0.4),
    ...chatMessages(piece, duration).flatMap(({ mine, typing, at }) =>
      mine
        ? [sound('typing-1s', typing, Math.max(0.2, at - typing - 0.05)), sound('whoosh-lr', at, 0.4)]
        : [sound('notify-message', at, 0.6)],
    ),
  ],
  // Only `heartAt` is read here, and it doesn't depend on the local time, so 0 will do.
  post: (piece, duration) => [
    sound('swipe-up', 0, 0.4),
    sound('notify-like', postCounts(piece, 0, duration).heartAt, 0.6),
  ],
  notifs: (piece, duration) => notifList(piece, duration).map(({ at }) => sound('notify-alert', at, 0.6)),
  pinned: (piece, duration) => [sound('pop-bubble', 0, 0.4), sound('click-tap', tapTime(piece, duration), 0.3)],
  chart: chartSounds,
  // `highlightTimes` answers in paced seconds, unlike `tapTime` or `notifList`, so the division by
  // the pace happens here.
  article: (piece) => [
    sound('swipe-up', 0, 0.4),
    ...highlightTimes(piece).map(({ from }) => sound('marker-stroke', from / pace(piece), 0.55 / pace(piece))),
  ],
  bg: null,
  wave: null,
};

/** Null also for a kind that only a later version knows. */
function soundsOf(kind: PieceKind): Sounds | null {
  // Indexing alone would also find members inherited from `Object.prototype`, such as
  // "constructor", and call them as planners.
  return Object.hasOwn(SOUNDS, kind) ? SOUNDS[kind] : null;
}

/**
 * Tells whether the kind has a planner, not whether a cue fits: a counter in a 0.2 s clip counts
 * as having sounds though `pieceSounds` returns none.
 */
export function hasSounds({ kind }: UiPiece): boolean {
  return soundsOf(kind) !== null;
}

function buttonSounds(piece: UiPiece, duration: number): PlannedSound[] {
  return [sound('whoosh-soft', 0, 0.5), sound('click-tap', tapTime(piece, duration), 0.3)];
}

function barSounds(piece: UiPiece, duration: number): PlannedSound[] {
  return [sound('whoosh-soft', 0, 0.5), sound('ding-success', countDoneAt(piece, duration), 0.8)];
}

function counterSounds(piece: UiPiece, duration: number): PlannedSound[] {
  const style = uiStyle(piece);
  if (style === 'countdown') return countdownSounds(piece, duration);
  if (style === 'timer') return [sound('click-switch', CLOCK_FROM / pace(piece), 0.3)];
  const landed = countDoneAt(piece, duration);
  const counting = style === 'slot' ? 'typing-fast' : 'riser-short';
  // The counting sound is given a span that shrinks with an early landing, but never below 0.4 s:
  // landing at 2.27 gives 1.97.
  return [
    sound(counting, COUNT_FROM / pace(piece), Math.max(0.4, landed - 0.3)),
    sound(style === 'money' ? 'notify-coin' : 'ding-success', landed, 0.8),
  ];
}

/** One for each second that is counted down, and a bell at zero. */
function countdownSounds(piece: UiPiece, duration: number): PlannedSound[] {
  const seconds = Math.floor(piece.number);
  // Ticks past the clip's end are left out: counting from 10 in 4 s gives floor(3.7) = 3, so four
  // ticks, for 10, 9, 8 and 7. When the clip ends before the clock starts this is -1, and the list
  // is empty.
  const heard = Math.min(seconds, Math.floor(duration * pace(piece) - CLOCK_FROM));
  return Array.from({ length: Math.max(0, heard + 1) }, (_, i) =>
    sound(i === seconds ? 'ding-high' : 'click-tick', (CLOCK_FROM + i) / pace(piece), 0.3),
  );
}

function chartSounds(piece: UiPiece, duration: number): PlannedSound[] {
  const style = uiStyle(piece);
  const rows = chartRows(piece);
  const arriving = sound('whoosh-soft', 0, 0.5);
  // A single bar has no sequence to pop through, so it gets the one rising sound that lines and
  // pies have.
  const isBars = (style === 'bar' || style === 'hbar') && rows.length > 1;
  if (!isBars) {
    const growing = Math.max(0.6, Math.min(2.4, 0.55 * duration * pace(piece)));
    return [arriving, sound('riser-short', CHART_FROM / pace(piece), growing / pace(piece))];
  }
  const { each, lag } = barTimes(piece, duration, rows.length);
  // Each pop falls at 60% of its bar's growth, using the same start and lag as `chartGrow`, so
  // sound and picture stay together.
  const pops = rows.map((_, i) => sound('pop-tiny', (CHART_FROM + i * lag + 0.6 * each) / pace(piece), 0.25));
  return [arriving, ...pops];
}

/** In the order in which they are heard. */
export function pieceSounds(piece: UiPiece, duration: number): PlannedSound[] {
  // The cut is strict: in a 0.2 s clip only cues before 0.15 remain. Sorting is needed because
  // planners list cues by meaning, not by time.
  const sounds = soundsOf(piece.kind)?.(piece, duration) ?? [];
  return sounds.filter(({ at }) => at < duration - TOO_LATE).sort((a, b) => a.at - b.at);
}
