/** Cleaning the sound of clips, and the tools that shape a voice. */

import { basicActive, type CleanSettings, cleanActive, DEFAULT_CLEAN, PLAIN_CLEAN } from '#shared/sound/clean.ts';
import { partsHeardAsOne } from '#shared/sound/heardAsOne.ts';
import { get, set } from '../core.ts';
import { editEach } from '../timeline/clips.ts';

type SoundTools = Pick<CleanSettings, 'enhance' | 'eq' | 'effect'>;

/**
 * Replaces the settings of a video or sound clip by what `next` returns; settings without effect are removed. All parts
 * of one recording are changed, so that they go on sounding alike.
 */
function changeClean(id: string, next: (now?: CleanSettings) => CleanSettings | null): void {
  const { clips } = get().project;
  const clip = clips[id];
  if (clip?.kind !== 'video' && clip?.kind !== 'audio') return;
  editEach(partsHeardAsOne(clips, clip), (part) => {
    const clean = next(part.clean);
    if (clean) part.clean = clean;
    else delete part.clean;
  });
}

function toolsOf({ enhance, eq, effect }: CleanSettings): SoundTools {
  return { ...(enhance !== undefined && { enhance }), ...(eq && { eq }), ...(effect && { effect }) };
}

/** Changes the clean-up, which begins with what suits a voice or music; null takes it off. The voice tools stay. */
export function setClean(id: string, patch: Partial<CleanSettings> | null): void {
  changeClean(id, (now = PLAIN_CLEAN) => {
    if (!patch) {
      const plain = { ...PLAIN_CLEAN, mode: now.mode, ...toolsOf(now) };
      return cleanActive(plain) ? plain : null;
    }
    const { mode = now.mode } = patch;
    const begins = mode !== now.mode || !basicActive(now);
    return { ...(begins ? { ...DEFAULT_CLEAN[mode], ...toolsOf(now) } : now), ...patch };
  });
}

export function setSoundTools(id: string, patch: SoundTools): void {
  changeClean(id, (now = PLAIN_CLEAN) => {
    const next = { ...now, ...patch };
    return cleanActive(next) ? next : null;
  });
}

/** Plays all sound as it was recorded, to compare. */
export function setHearOriginal(on: boolean): void {
  set({ hearOriginal: on });
}
