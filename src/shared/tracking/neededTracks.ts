/** Which motion tracks clips are tied to, and whether a media item's track reaches all the footage that they show. */

import { retouchOn } from '../layers/retouch.ts';
import { listClips } from '../motion/clipTime.ts';
import type { Asset, Clip, Project } from '../project.ts';
import { footageClipsDuring } from '../timeline/clipParts.ts';
import { coversClip } from './neededMattes.ts';

export type NeededTrack = {
  assetId: string;
  track: string;
  /** The clips in whose footage its subject is looked for. */
  footage: Clip[];
};

const ownTracks = new WeakMap<Clip, string[]>();

/** The tracks of a clip's own file that it reads, also for what is switched off. */
function readBy(clip: Clip): string[] {
  const known = ownTracks.get(clip);
  if (known) return known;
  const links = [
    ...(clip.color?.layers ?? []).map(({ mask }) => mask.shape.follow),
    ...(clip.masks ?? []).map(({ follow }) => follow),
    clip.lock,
    // One that changes nothing must not keep a film waiting.
    retouchOn(clip.retouch) ? clip.retouch : null,
  ];
  const names = links.flatMap((link) => link?.track ?? []);
  ownTracks.set(clip, names);
  return names;
}

/** Every track once, in the order of the clips that ask for it: all of the sequence's unless others are given. */
export function neededTracks(project: Pick<Project, 'clips'>, asking = listClips(project.clips)): NeededTrack[] {
  const needed = new Map<string, NeededTrack>();

  function need(track: string, { assetId }: Clip, footage: Clip[]): void {
    if (!assetId) return;
    const key = trackJobKey(assetId, track);
    const known = needed.get(key);
    needed.set(key, { assetId, track, footage: known ? [...new Set([...known.footage, ...footage])] : footage });
  }

  for (const clip of asking) {
    const { follow, pin } = clip;
    const followed = follow && project.clips[follow.clipId];
    if (followed) need(follow.track, followed, footageClipsDuring(followed, clip, listClips(project.clips)));
    for (const track of readBy(clip)) need(track, clip, [clip]);
    const footage = pin && project.clips[pin.footage];
    if (footage) need(pin.track, footage, footageClipsDuring(footage, clip, listClips(project.clips)));
  }
  return [...needed.values()];
}

/** Under this key the store keeps the job that makes a track. */
export function trackJobKey(assetId: string, track: string): string {
  return `${assetId}|${track}`;
}

/** Whether the media item has the track, for all the footage that is asked for. */
export function trackCovers(asset: Asset, { track, footage }: NeededTrack): boolean {
  const file = asset.tracks?.[track];
  return !!file && footage.every((clip) => coversClip(file, asset, clip));
}
