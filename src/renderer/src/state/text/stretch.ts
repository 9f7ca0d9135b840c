/** Stretching the words of Arabic texts, and the keyframes by which they stretch. */

import { type Keyframe, keyTime } from '#shared/motion/keyframes.ts';
import { listOf, putList } from '#shared/motion/keyPaths.ts';
import { clamp, snapToFrame } from '#shared/numbers.ts';
import { DEFAULT_STRETCH, type TextStretch } from '#shared/text/stretch.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';

const PROGRESS = 'text.stretch';

/** Changes how a text is stretched; null removes the stretch, with its keyframes. */
export function setStretch(id: string, patch: Partial<TextStretch> | null, history = true): void {
  editWhole(
    id,
    (clip) => {
      if (!clip.text) return;
      if (patch) clip.text.stretch = { ...DEFAULT_STRETCH, ...clip.text.stretch, ...patch };
      else {
        delete clip.text.stretch;
        putList(clip, PROGRESS, []);
      }
    },
    history,
  );
}

/** Chooses where a word is stretched; choosing the same place again lets the program decide. */
export function pickStretch(id: string, word: number, at: number): void {
  const stretch = get().project.clips[id]?.text?.stretch;
  if (!stretch) return;
  const { [word]: before, ...picks } = stretch.picks ?? {};
  setStretch(id, { picks: before === at ? picks : { ...picks, [word]: at } });
}

/** How far the words are stretched at shares of a run. */
const RUNS = {
  out: [
    [0, 0],
    [1, 1],
  ],
  back: [
    [0, 1],
    [1, 0],
  ],
  both: [
    [0, 0],
    [0.4, 1],
    [0.6, 1],
    [1, 0],
  ],
} as const;

/**
 * Writes keyframes that stretch the words for so many seconds from the playhead on, as far as the clip goes. They
 * replace the ones that were there.
 */
export function runStretch(id: string, mode: keyof typeof RUNS, seconds: number): void {
  const { project, playhead } = get();
  const { fps } = project;
  const clip = project.clips[id];
  if (!clip?.text?.stretch) return;
  const end = clipEnd(clip);
  const start = clamp(playhead, clip.start, end - 1 / fps);
  const length = Math.max(1 / fps, Math.min(seconds, end - start));

  const low = keyTime(clip, start) - 0.5 / fps;
  const high = keyTime(clip, start + length) + 0.5 / fps;
  const kept = (listOf(clip, PROGRESS) ?? []).filter(({ t }) => t < low || t > high);
  // On the shortest runs, two moments can fall on one frame: the later one holds.
  const values = new Map(RUNS[mode].map(([share, v]) => [keyTime(clip, snapToFrame(start + share * length, fps)), v]));
  const run = [...values].map(([t, v]): Keyframe => ({ t, v, ease: 'linear' }));
  editWhole(id, (draft) =>
    putList(
      draft,
      PROGRESS,
      [...kept, ...run].sort((a, b) => a.t - b.t),
    ),
  );
}
