/** Cleaning the sound of clips, and the tools that shape a voice. */

import { basicActive, type CleanSettings, cleanActive, DEFAULT_CLEAN, PLAIN_CLEAN } from '#shared/sound/clean.ts';
import { partsOfRecording, partsUpToSplit } from '#shared/sound/heardAsOne.ts';
import { get, set } from '../core.ts';
import { editEach } from '../timeline/clips.ts';

type SoundTools = Pick<CleanSettings, 'enhance' | 'eq' | 'effect'>;

/**
 * Replaces the settings of a recording by what `next` returns for each of its parts; settings without effect are removed.
 */
function changeClean(
  id: string,
  next: (now?: CleanSettings) => CleanSettings | null,
  partsOf: typeof partsUpToSplit = partsOfRecording,
): void {
  const { project } = get();
  const kind = project.clips[id]?.kind;
  if (kind !== 'video' && kind !== 'audio') return;
  editEach(partsOf(project, id), (part) => {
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

/** Improves the whole recording. The equaliser and the effects can also be for one sentence, as for a call. */
export function setSoundTools(id: string, patch: SoundTools): void {
  const change = (now = PLAIN_CLEAN) => {
    const next = { ...now, ...patch };
    return cleanActive(next) ? next : null;
  };
  changeClean(id, change, 'enhance' in patch ? partsOfRecording : partsUpToSplit);
}

/** Plays all sound as it was recorded, to compare. */
export function setHearOriginal(on: boolean): void {
  set({ hearOriginal: on });
}
