/** Waiting until the viewer shows its picture, and turning the colour tools to a clip or the whole video. */

import { WHOLE_VIDEO } from '#shared/color/grade.ts';
import { projectLutIds } from '#shared/color/projectLuts.ts';
import { loadLut } from '#window/engine/loaded/luts.ts';
import { preview } from '#window/engine/preview.ts';
import { canGrade, setColorScope } from '#window/state/color/grade.ts';
import { get, set } from '#window/state/core.ts';
import { seek } from '#window/state/playhead.ts';
import { select } from '#window/state/view.ts';

const SIDE = 48;
/** Two pictures are compared by every so many bytes. */
const STEP = 97;
/** In milliseconds. */
const FIRST_WAIT = 250;
const WAIT = 150;
const TRIES = 20;

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/** The longest wait for a frame's pictures, in milliseconds: far into a long film they take seconds. */
const LONGEST = 15_000;
const STEP_TIME = 50;

/**
 * Waits until the viewer has the frame at the playhead, with all its pictures; false while the film plays, and when it
 * takes too long. Code that measures a frame waits for this first: until then the viewer still has the frame before.
 */
export async function waitForFrame(): Promise<boolean> {
  await Promise.all(projectLutIds(get().project).map(loadLut));
  const end = performance.now() + LONGEST;
  // `grab` draws the frame, and only a frame that is drawn loads its pictures.
  while ((preview.grab(1, 1) || preview.isBehind) && performance.now() < end) {
    if (!preview.isBehind) return true;
    await wait(STEP_TIME);
  }
  return false;
}

function signature(): string {
  return (
    preview
      .grab(SIDE, SIDE)
      ?.filter((_, i) => i % STEP === 0)
      .join() ?? ''
  );
}

/** Waits until the viewer's picture no longer changes, for a few seconds at most. */
export async function settle(): Promise<void> {
  await wait(FIRST_WAIT);
  let shown = signature();
  for (let i = 0; i < TRIES; i++) {
    await wait(WAIT);
    const before = shown;
    shown = signature();
    if (shown && shown === before && !preview.isBehind) return;
  }
}

/** If the playhead isn't on the clip, it goes this far into it, in seconds, or to its middle. */
const INTO = 1;
const AT_END = 0.001;

/** Turns the colour tools to a clip or the whole video, with the playhead on it; false when it has no colours. */
export async function standOn(target: string): Promise<boolean> {
  const clip = get().project.clips[target];
  if (target !== WHOLE_VIDEO && !canGrade(clip)) return false;
  set({ playing: false });
  if (!clip) setColorScope('video');
  else {
    const { playhead } = get();
    select([target]);
    setColorScope('clip');
    if (playhead < clip.start || playhead >= clip.start + clip.duration - AT_END)
      seek(clip.start + Math.min(clip.duration / 2, INTO));
  }
  await settle();
  return true;
}
