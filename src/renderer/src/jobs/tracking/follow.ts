/**
 * Clips that follow a face or an object in a video. `followShape.ts` does the same for masks and colour shapes;
 * `tracks.ts` gets the tracks made.
 */

import { produce } from 'immer';
import { activeVisual, listClips, placed, withClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import type { FollowLink } from '#shared/tracking/follow.ts';
import { grown } from '#shared/tracking/lock.ts';
import { parseTrack, sampleTrack, type TrackData, type TrackSpec, trackName } from '#shared/tracking/motionTrack.ts';
import { getTrack, loadTrack } from '#window/engine/loaded/tracks.ts';
import { followedSpot, type SubjectSpot, spotAt } from '#window/engine/tracking/placementSteps.ts';
import { get, set } from '#window/state/core.ts';
import { edit } from '#window/state/history.ts';
import { editClip } from '#window/state/timeline/clips.ts';
import { seenTime } from '#window/state/timeline/propValues.ts';
import { lockBox, lockingBox } from '#window/state/tracking/lock.ts';
import { boxSpecAt, faceSpecAt, hasFootage, type NoFootage, type SubjectBox } from '#window/state/tracking/subject.ts';
import { changeValueAndKeys, settleShape } from './followShape.ts';

/** The video that a clip would follow: the front-most one at timeline time `t`. */
export function footageUnder(followerId: string, t = get().playhead): Clip | null {
  const others = activeVisual(get().project, t).filter((clip) => clip.id !== followerId && hasFootage(clip));
  return others.at(-1) ?? null;
}

/** Ties a clip to what is tracked in another one. It stays where it is until the track is there. */
export function attach(clipId: string, sourceId: string, spec: TrackSpec): void {
  unfollow(clipId);
  editClip(clipId, (clip) => {
    clip.follow = { clipId: sourceId, track: trackName(spec), size: false, ref: 0, pending: true };
  });
  set({ drawingBox: null });
}

/** Follows the face that is nearest to the clip at timeline time `t`. */
export function followFace(clipId: string, t = get().playhead): NoFootage | null {
  const { project } = get();
  const clip = project.clips[clipId];
  const source = footageUnder(clipId, t);
  if (!clip || !source) return 'no-footage';
  attach(clipId, source.id, faceSpecAt(source, placed(project, clip, t), t));
  return null;
}

export function followBox(clipId: string, box: SubjectBox): NoFootage | null {
  const source = footageUnder(clipId);
  if (!source || !get().project.clips[clipId]) {
    set({ drawingBox: null });
    return 'no-footage';
  }
  attach(clipId, source.id, boxSpecAt(source, box));
  return null;
}

/** Tracks what is inside a box that was drawn for it. */
export function trackBox(box: SubjectBox): void {
  const { drawingBox, project } = get();
  const locking = listClips(project.clips).find(({ id }) => lockingBox(id) === drawingBox);
  if (locking) lockBox(locking.id, box);
  else if (drawingBox) followBox(drawingBox, box);
}

function enlarge({ transform, keys }: Clip, factor: number): void {
  for (const prop of ['scale', 'scaleW'] as const) changeValueAndKeys(transform, keys, prop, (value) => value * factor);
}

/**
 * Where the subject of a clip is at the playhead, or at the clip's moment nearest to it; null while its track isn't
 * there.
 */
function spotNow(clip: Clip): SubjectSpot | null {
  const { project, playhead } = get();
  return followedSpot(project, clip, seenTime(clip, playhead));
}

/** Stops a clip from following; at the playhead it stays where it is shown, to the pixel. */
export function unfollow(clipId: string): void {
  const clip = get().project.clips[clipId];
  if (!clip?.follow) return;
  const { follow } = clip;
  const spot = spotNow(clip);
  editClip(clipId, (draft) => {
    draft.follow = null;
    if (spot) stayAtSpot(draft, follow, spot);
  });
}

/** Puts a clip where it was shown while its subject was at this spot. */
function stayAtSpot(clip: Clip, link: FollowLink, spot: SubjectSpot): void {
  const size = grown(link, spot.height);
  changeValueAndKeys(clip.transform, clip.keys, 'x', (x) => Math.round(spot.x + x * size));
  changeValueAndKeys(clip.transform, clip.keys, 'y', (y) => Math.round(spot.y + y * size));
  enlarge(clip, size);
}

export function unfollowedClip(clip: Clip, link: FollowLink, spot: SubjectSpot): Clip {
  return produce(clip, (draft) => stayAtSpot(draft, link, spot));
}

/** Whether the clip grows and shrinks with its subject. At the playhead it keeps its place and size. */
export function setFollowSize(clipId: string, on: boolean): void {
  const clip = get().project.clips[clipId];
  if (!clip?.follow || clip.follow.size === on) return;
  const spot = spotNow(clip);
  const size = spot ? grown(clip.follow, spot.height) : 1;
  editClip(clipId, (draft) => {
    draft.follow = { ...clip.follow!, size: on, ...(on && spot && { ref: spot.height }) };
    for (const prop of ['x', 'y'] as const)
      changeValueAndKeys(draft.transform, draft.keys, prop, (value) => value * size);
    enlarge(draft, size);
  });
}

type Link = Pick<FollowLink, 'track' | 'pending'> | null | undefined;
const NO_LINKS: Link[] = [];

/**
 * The track that a link waits for, with the footage second at which its subject was picked; null while there is none. A
 * track that isn't loaded yet is loaded.
 */
function readyTrack(project: Project, footage: Clip | undefined, link: Link): { track: TrackData; t: number } | null {
  if (!link?.pending) return null;
  const file = project.assets[footage?.assetId ?? '']?.tracks?.[link.track];
  const spec = parseTrack(link.track);
  if (!file || !spec) return null;
  const track = getTrack(file.path);
  if (track) return { track, t: spec.t };
  loadTrack(file.path).then((loaded) => loaded && placeFollowers());
  return null;
}

/** The links of a clip that wait for their tracks: its own, and those of its masks and colour shapes. */
function waitingLinks({ follow, masks, color }: Clip): Link[] {
  const layers = color?.layers;
  if (!follow && !masks && !layers) return NO_LINKS;
  const shapes = [...(masks ?? []), ...(layers ?? []).map(({ mask }) => mask.shape)];
  return [follow, ...shapes.map((shape) => shape.follow)].filter((link) => link?.pending);
}

function isWaiting(clip: Clip): boolean {
  return waitingLinks(clip).length > 0;
}

/** Whether something of a clip still waits for this track. */
export function isWaitingFor(clip: Clip, track: string): boolean {
  return waitingLinks(clip).some((link) => link?.track === track);
}

/**
 * Connects a clip to those of its tracks that are there. Its places are then offsets from its subject, and it stays
 * where it is.
 */
function withLinksSettled(project: Project, clip: Clip): Clip {
  const { follow, masks = [], color } = clip;
  const source = follow ? project.clips[follow.clipId] : undefined;
  return produce(clip, (draft) => {
    const own = readyTrack(project, source, follow);
    const spot = own && spotAt(project, source!, follow!.track, own.t);
    if (spot) {
      changeValueAndKeys(draft.transform, draft.keys, 'x', (x) => x - spot.x);
      changeValueAndKeys(draft.transform, draft.keys, 'y', (y) => y - spot.y);
      draft.follow = { ...follow!, ref: spot.height, pending: false };
    }
    for (const [i, mask] of masks.entries()) {
      const found = readyTrack(project, clip, mask.follow);
      if (found) settleShape(draft.masks![i]!, sampleTrack(found.track, found.t));
    }
    for (const [i, { mask }] of (color?.layers ?? []).entries()) {
      const found = readyTrack(project, clip, mask.shape.follow);
      if (found) settleShape(draft.color!.layers![i]!.mask.shape, sampleTrack(found.track, found.t));
    }
  });
}

/**
 * Connects the clips, masks and shapes of all sequences to the tracks that have arrived. Does nothing while a gesture
 * runs, which still writes places in the frame: it is called again when that has ended.
 */
export function placeFollowers(): void {
  const { project, gesture } = get();
  const isAnyWaiting = [project, ...Object.values(project.sequences)].some(({ clips }) =>
    listClips(clips).some(isWaiting),
  );
  if (gesture || !isAnyWaiting) return;
  edit((draft) => {
    inEverySequence(draft, (sequence) => {
      const { width, height, clips } = sequence;
      const view = { ...project, width, height, clips };
      const fresh = listClips(clips).flatMap((clip) => {
        const next = isWaiting(clip) ? withLinksSettled(view, clip) : clip;
        return next === clip ? [] : next;
      });
      sequence.clips = withClips(clips, fresh);
    });
  }, false);
}

/** Loads the tracks that have just been made, and connects what waits for them. */
export async function placeNewFollowers(): Promise<void> {
  const files = Object.values(get().project.assets).flatMap(({ tracks = {} }) => Object.values(tracks));
  await Promise.all(files.map(({ path }) => loadTrack(path)));
  placeFollowers();
}
