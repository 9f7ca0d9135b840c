/** Zooms that come in on chosen words. */

import type { Clip } from '../project.ts';
import type { PlannedSound } from '../text/extras.ts';
import { clipEnd, TOUCH } from '../timeline/tracks.ts';
import { keyToTimeline } from './keyframes.ts';

export const WORD_ZOOM_STYLES = ['punch', 'push', 'shake'] as const;
export type WordZoomStyle = (typeof WORD_ZOOM_STYLES)[number];

export type WordZoom = {
  style: WordZoomStyle;
  /** Per cent closer at the peak. */
  amount: number;
  sound: boolean;
  /** `t` is on the clip's own clock, and so are the stretches in which the zooms have their keyframes. */
  words: { t: number; text: string }[];
  spans: [from: number, to: number][];
  /** The sound clips placed for them. */
  sfx: string[];
  /** What the sounds were placed for. They are only placed again once this has changed. */
  plan?: string;
};

export const DEFAULT_WORD_ZOOM = { style: 'punch', amount: 20, sound: false } as const satisfies Partial<WordZoom>;

/** In seconds: how long before its word a zoom begins, how long it stays from there on, and how long it takes to go. */
type Timing = { before: number; hold: number; out: number; sfx: string };

const PUNCH = { before: 0, hold: 0.7, out: 0.25 };

export const WORD_ZOOM: Record<WordZoomStyle, Timing> = {
  punch: { ...PUNCH, sfx: 'hit-punch' },
  push: { before: 0.3, hold: 0.9, out: 0.4, sfx: 'whoosh-short' },
  shake: { ...PUNCH, sfx: 'hit-cinematic' },
};

type Place = Pick<Clip, 'start' | 'duration'>;

/** The timeline stretches in which the picture is close. Words that follow each other soon share one. */
export function zoomSpans(times: readonly number[], style: WordZoomStyle, clip: Place): [from: number, to: number][] {
  const { before, hold, out } = WORD_ZOOM[style];
  const end = clipEnd(clip);
  const rounded = new Set(times.map((t) => Math.round(t * 1000) / 1000));
  const spans: [number, number][] = [];
  for (const t of [...rounded].filter((t) => t >= clip.start && t < end).sort((a, b) => a - b)) {
    const from = Math.max(clip.start, t - before);
    const to = Math.min(end, t + hold);
    const last = spans.at(-1);
    if (last && from <= last[1] + out + before) last[1] = Math.max(last[1], to);
    else spans.push([from, to]);
  }
  return spans;
}

/** Seconds that the sound of a zoom lasts at most. */
const LONGEST_SOUND = 0.9;

/** The sounds of a clip's zooms. */
export function zoomSounds({ style, words }: WordZoom, clip: Clip): PlannedSound[] {
  const times = words.map(({ t }) => keyToTimeline(clip, t));
  const { sfx } = WORD_ZOOM[style];
  return zoomSpans(times, style, clip).map(([from]) => ({ sfx, at: from - clip.start, max: LONGEST_SOUND }));
}

export type ZoomStep = {
  /** Timeline seconds. */
  tl: number;
  /** Times the clip's own size. */
  zoom: number;
  /** Sideways, as a share of the frame's width. */
  jolt: number;
  /** How it goes on to the next step. */
  ease: 'smooth' | 'linear' | 'hold';
};

/** Seconds that a push goes on after its word. */
const PUSH_ON = 0.12;
const JOLTS = [0.035, -0.025, 0.015, -0.006, 0];
/** Seconds. */
const JOLT = 0.045;

export function wordZoomSteps(
  times: readonly number[],
  style: WordZoomStyle,
  amount: number,
  clip: Place,
  fps: number,
): ZoomStep[] {
  const { before, out } = WORD_ZOOM[style];
  const close = 1 + Math.max(0, amount) / 100;
  const frame = 1 / Math.max(1, fps);
  const step = (tl: number, zoom: number, ease: ZoomStep['ease'], jolt = 0): ZoomStep => ({ tl, zoom, jolt, ease });

  const steps = zoomSpans(times, style, clip).flatMap(([from, to]) => {
    const into =
      style === 'push'
        ? [step(from, 1, 'smooth'), step(Math.min(to, from + before + PUSH_ON), close, 'linear')]
        : [...(from - frame >= clip.start ? [step(from - frame, 1, 'hold')] : []), step(from, close, 'linear')];
    const jolts = style === 'shake' ? JOLTS : [];
    return [
      ...into,
      ...jolts.map((jolt, k) => step(Math.min(to, from + (k + 1) * JOLT), close, 'linear', jolt)),
      step(to, close, 'smooth'),
      // Without the time to go back, it stays close until the clip ends.
      ...(to + out <= clipEnd(clip) + TOUCH ? [step(to + out, 1, 'linear')] : []),
    ];
  });
  steps.sort((a, b) => a.tl - b.tl);
  return steps.filter(({ tl }, i) => !(steps[i + 1] && steps[i + 1]!.tl - tl < frame / 2));
}
