/**
 * The steps that move a clip after its keyframes: its lock or stabilisation, the subject that it follows, and its
 * shake. They need motion tracks, so they are added to `PLACEMENT_STEPS` in `shared/motion/clipTime.ts` from here.
 */

import type { Point, Size } from '#shared/geometry.ts';
import { partsOfWhole, wholeOf } from '#shared/layers/whole.ts';
import { fitSize, isActive, PLACEMENT_STEPS, type PlacementStep, placed } from '#shared/motion/clipTime.ts';
import { keyTime, keyToTimeline } from '#shared/motion/keyframes.ts';
import { seedOf as chanceOf, sway } from '#shared/motion/sway.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { footageClipAt, originalId } from '#shared/timeline/clipParts.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { offsetInFrame, pointInFrame, scaledBy } from '#shared/tracking/inPicture.ts';
import {
  fillScale,
  grown,
  lockPoint,
  MIDDLE,
  shakeOffset,
  smoothWindow,
  steadyFill,
  steadyWindow,
} from '#shared/tracking/lock.ts';
import { parseTrack, sampleTrack, type TrackData } from '#shared/tracking/motionTrack.ts';
import { getTrack } from '../loaded/tracks.ts';

/** A motion track, and the size at scale 1 of the picture that it belongs to. */
type Footage = { track: TrackData; size: Size };

/** Returns a motion track of a clip's own file; null until it is loaded. */
export function footageTrack(project: Project, clip: Clip, name: string): Footage | null {
  const asset = project.assets[clip.assetId ?? ''];
  const file = asset?.tracks?.[name];
  const track = file && getTrack(file.path);
  return track ? { track, size: fitSize(project, asset.width, asset.height) } : null;
}

/** Returns where in the picture the subject was when the user picked it. */
function pickedPlace(track: TrackData, lock: Lock, half: number): Point {
  const spec = parseTrack(lock.track);
  return spec ? lockPoint(track, spec.t, half) : MIDDLE;
}

/** How a lock moves the picture at a footage second, and the zoom that hides its edges during a part of the footage. */
type Hold = { key: string; way: (s: number) => Point; fill: (from: number, to: number) => number };

function holdOf(track: TrackData, lock: Lock, size: Size, frame: Size): Hold {
  if (lock.mode === 'smooth') {
    const half = steadyWindow(lock.smooth);
    return {
      key: [half, frame.width, frame.height].join('|'),
      way: (s) => shakeOffset(track, s, half),
      fill: (from, to) => steadyFill(track, from, to, half, size, frame),
    };
  }
  const half = smoothWindow(lock.smooth);
  const target = lock.mode === 'steady' ? pickedPlace(track, lock, half) : MIDDLE;
  return {
    key: [half, target.x, target.y, frame.width, frame.height].join('|'),
    way: (s) => {
      const now = lockPoint(track, s, half);
      return { x: target.x - now.x, y: target.y - now.y };
    },
    fill: (from, to) => fillScale(track, from, to, half, size, frame, target),
  };
}

/** The zooms that hide the edges, by clip, or by the list of parts of a cut clip. */
const fills = new WeakMap<object, { track: TrackData; key: string; zoom: number }>();

/** Returns one zoom for all parts of a cut clip with the same lock, so that the picture doesn't jump between them. */
function fillOf(project: Project, clip: Clip, { track, size }: Footage, { key, fill }: Hold): number {
  const parts = partsOfWhole(project, clip);
  const known = fills.get(parts.length > 1 ? parts : clip);
  const full = [key, clip.lock?.track, size.width, size.height].join('|');
  if (known?.track === track && known.key === full) return known.zoom;
  const held = parts.length > 1 ? parts.filter(({ lock }) => lock?.track === clip.lock?.track) : [clip];
  const zoom = Math.max(...held.map((part) => fill(keyTime(part, part.start), keyTime(part, clipEnd(part)))));
  fills.set(parts.length > 1 ? parts : clip, { track, key: full, zoom });
  return zoom;
}

export const locked: PlacementStep = (project, clip, place, t) => {
  const { lock } = clip;
  const found = lock && footageTrack(project, clip, lock.track);
  if (!found) return place;
  const { track, size } = found;
  // If the user has moved the picture, it has to be larger on the other side.
  const { x, y } = clip.transform;
  const frame = { width: project.width + 2 * Math.abs(x), height: project.height + 2 * Math.abs(y) };
  const hold = holdOf(track, lock, size, frame);
  const fill = lock.fill && place.scale > 0 ? fillOf(project, clip, found, hold) : 0;
  const zoomed = fill > place.scale ? scaledBy(place, fill / place.scale) : place;
  const moved = offsetInFrame(hold.way(keyTime(clip, t)), size, zoomed);
  return { ...zoomed, x: place.x + moved.x, y: place.y + moved.y };
};

export type SubjectSpot = Point & { height: number };

/**
 * Returns where a tracked subject is in the frame at timeline second `t`, and its height, in project pixels. Before and
 * after the clip, the subject stays at its first or last place. Returns null until the track is loaded.
 */
function spotIn(project: Project, clip: Clip, name: string, t: number): SubjectSpot | null {
  const found = footageTrack(project, clip, name);
  if (!found) return null;
  const seen = clamp(t, clip.start, clipEnd(clip));
  const place = placed(project, isActive(clip, t) ? clip : { ...clip, anim: undefined }, seen);
  const subject = sampleTrack(found.track, keyTime(clip, seen));
  return { ...pointInFrame(subject, found.size, place), height: subject.h * found.size.height * place.scale };
}

/** The same at a footage second. If the clip was cut, another part of it can show that second. */
export function spotAt(project: Project, source: Clip, name: string, s: number): SubjectSpot | null {
  const shows = (part: Clip) => s >= keyTime(part, part.start) && s <= keyTime(part, clipEnd(part));
  const clip = shows(source) ? source : (partsOfWhole(project, source).find(shows) ?? source);
  return spotIn(project, clip, name, keyToTimeline(clip, s));
}

/** Returns the clip that a clip follows at `t`. Returns null while its link is still pending. */
function followedBy(project: Project, { follow }: Clip, t: number): Clip | null {
  const source = follow && !follow.pending && project.clips[follow.clipId];
  return source ? footageClipAt(project, source, t) : null;
}

/** Whether a clip follows another one, directly or through other clips. */
function isTiedTo(project: Project, clip: Clip, other: Clip, t: number): boolean {
  const seen = new Set<Clip>();
  for (let next = followedBy(project, clip, t); next && !seen.has(next); next = followedBy(project, next, t)) {
    if (originalId(next) === originalId(other)) return true;
    seen.add(next);
  }
  return false;
}

/**
 * Returns where the subject that a clip follows is in the frame at `t`. Returns null while its link is still pending.
 */
export function followedSpot(project: Project, clip: Clip, t: number): SubjectSpot | null {
  const source = followedBy(project, clip, t);
  if (!source) return null;
  // If two clips follow each other, each uses the place that the other would have without following.
  const free = isTiedTo(project, source, clip, t) ? { ...source, follow: null } : source;
  return spotIn(project, free, clip.follow!.track, t);
}

const followed: PlacementStep = (project, clip, place, t) => {
  const spot = clip.follow ? followedSpot(project, clip, t) : null;
  if (!spot) return place;
  const size = grown(clip.follow!, spot.height);
  return { ...scaledBy(place, size), x: spot.x + place.x * size, y: spot.y + place.y * size };
};

export const shaken: PlacementStep = (project, clip, place, t) => {
  const shake = clip.motion?.shake;
  if (!shake || !(shake.amount || shake.rotate || shake.zoom)) return place;
  const { id, start } = wholeOf(project, clip);
  const { since = 0, seed = chanceOf(id) } = shake;
  const time = (t - start + since) * Math.max(0.01, shake.speed);
  return {
    ...scaledBy(place, 1 + (shake.zoom / 100) * sway(time * 0.8, seed + 0.4)),
    x: place.x + shake.amount * sway(time, seed),
    y: place.y + shake.amount * sway(time * 1.13, seed + 0.2),
    rotation: place.rotation + shake.rotate * sway(time * 0.9, seed + 0.3),
  };
};

/** Called once, when the program starts. */
export function placeByTracks(): void {
  PLACEMENT_STEPS.push(locked, followed, shaken);
}
