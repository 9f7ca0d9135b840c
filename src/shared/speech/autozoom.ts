/** Where someone talks in a clip, and the zoom that comes closer there and goes back in the pauses. */

import { footageTime } from '../motion/ramp.ts';
import type { Clip } from '../project.ts';
import { clipEnd, type Span, TOUCH } from '../timeline/tracks.ts';
import { findSilences, type LoudnessLevels, toTimeline } from './silence.ts';
import { talkThreshold } from './silenceLevel.ts';

export type AutoZoomSettings = {
  /** Per cent closer while someone talks. */
  amount: number;
  /** "smooth" glides in and out; "jump" changes with each phrase, as a cut does. */
  mode: 'smooth' | 'jump';
  /** Seconds that a glide takes. */
  ease: number;
  /** dB. What is quieter is a pause. */
  threshold: number;
  /** The shortest pause, in seconds. */
  pause: number;
};

export const DEFAULT_AUTOZOOM: AutoZoomSettings = {
  amount: 15,
  mode: 'smooth',
  ease: 0.35,
  threshold: -40,
  pause: 0.45,
};

/** Sound that is no longer than this, in seconds, is no speech. */
const SHORTEST_TALK = 0.08;

/** The timeline stretches of a clip in which someone talks. */
export function speechRanges(
  levels: LoudnessLevels,
  clip: Clip,
  fps: number,
  { threshold, pause }: Pick<AutoZoomSettings, 'threshold' | 'pause'>,
): Span[] {
  const from = footageTime(clip, clip.start);
  // A file's picture can go on when its sound has ended.
  const to = Math.min(footageTime(clip, clipEnd(clip)), levels.data.length / levels.perSecond);
  const settings = { threshold: talkThreshold(levels, threshold), minSilence: pause, padding: 0 };
  const silences = findSilences(levels, from, to, settings);
  const starts = [from, ...silences.map(({ end }) => end)];
  const ends = [...silences.map(({ start }) => start), to];
  const talk = starts.map((start, i) => ({ start, end: ends[i]! }));
  return toTimeline(
    talk.filter(({ start, end }) => end - start > SHORTEST_TALK),
    clip,
    fps,
  );
}

export type ZoomKey = {
  /** Timeline seconds. */
  tl: number;
  /** Times the clip's own size. */
  zoom: number;
  /** How the size goes on to the next key. */
  curve: 'easy' | 'hold';
};

const SHORTEST_GLIDE = 0.05;
/** Two keys of a glide are at least this far apart, in seconds. */
const APART = 0.001;

/** Each phrase is shown as if it was filmed by another camera: closer, and from where the clip stands, in turn. */
function jumps(phrases: readonly Span[], from: number, zoom: number): ZoomKey[] {
  const keys = phrases.map(({ start }, i): ZoomKey => ({ tl: start, zoom: i % 2 ? 1 : zoom, curve: 'hold' }));
  return keys[0] && keys[0].tl <= from + TOUCH ? keys : [{ tl: from, zoom: 1, curve: 'hold' }, ...keys];
}

function glides(phrases: readonly Span[], from: number, to: number, zoom: number, glide: number): ZoomKey[] {
  const keys: ZoomKey[] = [];
  let last = from;
  let isClose = false;
  const add = (tl: number) => {
    last = Math.min(tl, to);
    keys.push({ tl: last, zoom: isClose ? zoom : 1, curve: 'easy' });
  };

  add(from);
  for (const [i, { start, end }] of phrases.entries()) {
    if (!isClose) {
      if (start > last + APART) add(start);
      isClose = true;
      add(start + glide);
    }
    const next = phrases[i + 1];
    // In a short pause the picture would only rock.
    if (next && next.start - end < 2 * glide) continue;
    add(Math.max(end, last + APART));
    isClose = false;
    add(last + glide);
  }
  return keys;
}

/** The zoom of a clip with phrases at these times. */
export function zoomKeys(phrases: readonly Span[], clip: Clip, { amount, mode, ease }: AutoZoomSettings): ZoomKey[] {
  const { start } = clip;
  const end = clipEnd(clip);
  const zoom = 1 + amount / 100;
  const keys =
    mode === 'jump' ? jumps(phrases, start, zoom) : glides(phrases, start, end, zoom, Math.max(SHORTEST_GLIDE, ease));
  return keys.filter(({ tl }, i) => tl <= end + TOUCH && (i === 0 || tl - keys[i - 1]!.tl > APART / 10));
}
