/** Going to what the colour tools shall work on, and waiting until the viewer shows it. */

import { WHOLE_VIDEO } from '#shared/color/grade.ts';
import { projectLutIds } from '#shared/color/projectLuts.ts';
import { loadLut } from '#window/engine/loaded/luts.ts';
import { preview } from '#window/engine/preview.ts';
import { canGrade, setColorScope } from '#window/state/color/grade.ts';
import { get, set } from '#window/state/core.ts';
import { seek } from '#window/state/playhead.ts';
import { select } from '#window/state/view.ts';

const SIDE = 48;
/** Every so many bytes of a picture tell it from the next. */
const STEP = 97;
/** In milliseconds. */
const FIRST_WAIT = 250;
const WAIT = 150;
const TRIES = 20;

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/** How long pictures are waited for, in milliseconds: far into a long film they take seconds. */
const LONGEST = 15_000;
const STEP_TIME = 50;

/**
 * Waits for all that the frame at the playhead is made of; false while it plays, and when that doesn't come. Whoever
 * measures a frame waits for it, since until then the viewer still has the one before.
 */
export async function waitForFrame(): Promise<boolean> {
  await Promise.all(projectLutIds(get().project).map(loadLut));
  const end = performance.now() + LONGEST;
  // Only a frame that is drawn asks for its pictures.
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

/** Ends once the viewer's picture no longer changes; where it never stops, after a few seconds. */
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

/** Where the playhead goes on a clip that it isn't on: so far after its start, in seconds, or to its middle. */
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
