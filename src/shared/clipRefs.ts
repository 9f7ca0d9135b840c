/** The places where a clip names other clips, for copies that must point at each other and not at the originals. */

import type { Clip } from './project.ts';

/**
 * The clip with every clip id passed through `to`. Where that gives nothing, ties to other clips stay as they were,
 * and sounds that were placed for the original are let go.
 */
export function repointed(clip: Clip, to: (id: string) => string | undefined): Clip {
  const tied = (id: string) => to(id) ?? id;
  const own = (ids: string[]) => ids.map(to).filter((id) => id !== undefined);

  const copy = { ...clip };
  if (copy.linkedTo) copy.linkedTo = tied(copy.linkedTo);
  if (copy.follow) copy.follow = { ...copy.follow, clipId: tied(copy.follow.clipId) };
  if (copy.behind) copy.behind = { target: tied(copy.behind.target) };
  if (copy.pin) copy.pin = { ...copy.pin, footage: tied(copy.pin.footage) };
  if (copy.ui?.source) copy.ui = { ...copy.ui, source: tied(copy.ui.source) };
  if (copy.textSound) copy.textSound = { ...copy.textSound, clips: own(copy.textSound.clips) };
  if (copy.wordZoom) copy.wordZoom = { ...copy.wordZoom, sfx: own(copy.wordZoom.sfx) };
  if (copy.transitionIn?.soundClip) {
    const { soundClip, ...transition } = copy.transitionIn;
    const sound = to(soundClip);
    copy.transitionIn = sound ? { ...transition, soundClip: sound } : transition;
  }
  return copy;
}
