/** Cleaning the sound of clips, and the tools that shape a voice. */

import type { Clip } from '#shared/project.ts';
import { basicActive, type CleanSettings, cleanActive, DEFAULT_CLEAN, PLAIN_CLEAN } from '#shared/sound/clean.ts';
import { partsOfRecording, partsUpToSplit } from '#shared/sound/heardAsOne.ts';
import { get, set } from '../core.ts';
import { editEach } from '../timeline/clips.ts';

type SoundTools = Pick<CleanSettings, 'enhance' | 'eq' | 'effect'>;

/** Replaces the settings of parts of a sound by what `next` returns for each; settings without effect are removed. */
function changeClean(
  id: string,
  parts: readonly Clip[],
  next: (now: CleanSettings | undefined, partId: string) => CleanSettings | null,
): void {
  const kind = get().project.clips[id]?.kind;
  if (kind !== 'video' && kind !== 'audio') return;
  editEach(parts, (part) => {
    const clean = next(part.clean, part.id);
    if (clean) part.clean = clean;
    else delete part.clean;
  });
}

function toolsOf({ enhance, eq, effect }: CleanSettings): SoundTools {
  return { ...(enhance !== undefined && { enhance }), ...(eq && { eq }), ...(effect && { effect }) };
}

/** Changes the clean-up, which begins with what suits a voice or music; null takes it off. The voice tools stay. */
export function setClean(id: string, patch: Partial<Omit<CleanSettings, keyof SoundTools>> | null): void {
  changeClean(id, partsOfRecording(get().project, id), (now = PLAIN_CLEAN) => {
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
export function setSoundTools(id: string, { enhance, ...forSentence }: SoundTools): void {
  const { project } = get();
  const sentence = partsUpToSplit(project, id);
  const isIn = new Set(sentence.map((part) => part.id));
  const parts = enhance === undefined ? sentence : partsOfRecording(project, id);
  changeClean(id, parts, (now = PLAIN_CLEAN, partId) => {
    const next = { ...now, ...(enhance !== undefined && { enhance }), ...(isIn.has(partId) && forSentence) };
    return cleanActive(next) ? next : null;
  });
}

/** Plays all sound as it was recorded, to compare. */
export function setHearOriginal(on: boolean): void {
  set({ hearOriginal: on });
}
