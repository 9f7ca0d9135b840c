/** The places where a clip names other clips, for copies that must point at each other and not at the originals. */

import type { Clip } from '../project.ts';

/** Gives the clip to name in place of another one; nothing when there is none. */
type Pointer = (id: string) => string | undefined;

/**
 * The clip with every clip id passed through `to`. Where that gives nothing, what it follows or lies behind stays as it
 * was; sounds that were placed for the original are let go, and a sound taken out of a video is one of its own.
 */
export function repointed(clip: Clip, to: Pointer): Clip {
  const tied = (id: string) => to(id) ?? id;
  const own = (ids: string[]) => ids.map(to).filter((id) => id !== undefined);

  const copy = { ...clip };
  if (copy.linkedTo) {
    const video = to(copy.linkedTo);
    if (video) copy.linkedTo = video;
    else delete copy.linkedTo;
  }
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

/** The clips that a clip is tied to: it follows them, lies behind them, listens to them or was taken out of them. */
function tiesOf({ linkedTo, follow, behind, pin, ui }: Clip): string[] {
  return [linkedTo, follow?.clipId, behind?.target, pin?.footage, ui?.source].filter((id) => id !== undefined);
}

/** The clip where `to` has other clips for those that it is tied to; the same record where it has none. */
export function retied(clip: Clip, to: Pointer): Clip {
  return tiesOf(clip).some((id) => to(id)) ? repointed(clip, (id) => to(id) ?? id) : clip;
}

/** The sound clips that were placed for a clip. */
export function soundsFor({ textSound, wordZoom, transitionIn }: Clip): string[] {
  return [...(textSound?.clips ?? []), ...(wordZoom?.sfx ?? []), transitionIn?.soundClip ?? []].flat();
}

/** The clip without what ties it to clips that aren't there; the same record where all are. */
export function withoutStrays(clip: Clip, isThere: (id: string) => boolean): Clip {
  if ([...tiesOf(clip), ...soundsFor(clip)].every(isThere)) return clip;

  const copy = repointed(clip, (id) => (isThere(id) ? id : undefined));
  const { follow, behind, pin, ui } = copy;
  if (follow && !isThere(follow.clipId)) delete copy.follow;
  if (pin && !isThere(pin.footage)) delete copy.pin;
  if (behind && !isThere(behind.target)) {
    delete copy.behind;
    delete copy.ring;
  }
  if (ui?.source && !isThere(ui.source)) copy.ui = { ...ui, source: undefined };
  return copy;
}
