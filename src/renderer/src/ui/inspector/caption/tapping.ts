/** Timing words by ear: the clip plays, and each key press says that a word begins. */

import { clamp } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { captionSpan, captionTime } from '#shared/text/caption.ts';
import { shownWords } from '#shared/text/lines.ts';
import { wordsFromTaps } from '#shared/text/wordTimes.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get, set, updateCaption, useStore } from '#window/state/store.ts';

/** A tap lands a little after its word is heard, in seconds. */
const TAP_LEAD = 0.05;
/** Playing is over this close to the clip's end, in seconds. */
const AT_END = 0.001;

/** Keys pressed this soon after the clip has ended were still meant for its words, in milliseconds. */
const LATE = 600;

/** Keys that do nothing by themselves. */
const HELD_KEYS = ['Shift', 'Control', 'Alt', 'Meta'];

export type Tapping = {
  tap: () => void;
  /** Ends it, and times the words by the taps so far. */
  finish: () => void;
};

/** Plays the clip and takes every key of the window until `onEnd`. */
export function startTapping(clip: Clip, slow: boolean, onTap: (taps: number) => void, onEnd: () => void): Tapping {
  const span = captionSpan(clip);
  const count = shownWords(clip).length;
  const taps: number[] = [];
  const keys = new AbortController();
  let running = true;

  const finish = (late = 0) => {
    if (!running) return;
    running = false;
    unsubscribe();
    setTimeout(() => keys.abort(), late);
    set({ playing: false, playRate: 1 });
    if (taps.length) timeWords(clip.id, taps);
    onEnd();
  };
  const tap = () => {
    taps.push(clamp(captionTime(clip, get().playhead) - TAP_LEAD, ...span));
    onTap(taps.length);
    if (taps.length > count) finish(LATE);
  };

  set({ playhead: clip.start, playing: true, playRate: slow ? 0.5 : 1 });
  const unsubscribe = useStore.subscribe(({ playing, playhead }) => {
    if (!playing) finish();
    else if (playhead >= clipEnd(clip) - AT_END) finish(LATE);
  });
  const onKey = (event: KeyboardEvent) => {
    if (HELD_KEYS.includes(event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.key === 'Escape') finish();
    else if (running && !event.repeat) tap();
  };
  addEventListener('keydown', onKey, { signal: keys.signal, capture: true });
  return { tap, finish: () => finish() };
}

function timeWords(clipId: string, taps: number[]): void {
  const clip = get().project.clips[clipId];
  if (!clip?.caption) return;
  const { words } = clip.caption;
  const shown = shownWords(clip);
  const first = words.indexOf(shown[0]!);
  // Words that a cut has left in the caption's other half stay as they are.
  const timed = words.toSpliced(first, shown.length, ...wordsFromTaps(shown, taps, captionSpan(clip)[1]));
  updateCaption(clipId, { words: timed });
}
