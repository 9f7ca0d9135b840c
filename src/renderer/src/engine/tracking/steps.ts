/** What moves a clip after its keyframes: a lock on its own footage, a subject that it follows, and its shake. */

import type { Point, Size } from '#shared/geometry.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import { fitSize, PLACEMENT_STEPS, type PlacementStep } from '#shared/motion/clipTime.ts';
import { centred, keyTime } from '#shared/motion/keyframes.ts';
import { seedOf, sway } from '#shared/motion/sway.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { pieceAt } from '#shared/timeline/seeds.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { pointInFrame, scaledBy, wayInFrame } from '#shared/tracking/inPicture.ts';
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
import { parseTrack, sampleTrack, type TrackData } from '#shared/tracking/trackName.ts';
import { getTrack } from '../loaded/tracks.ts';

/** A motion track of a clip's own file with the size of its picture at scale 1; null until it is loaded. */
export function footageTrack(project: Project, clip: Clip, name: string): { track: TrackData; size: Size } | null {
  const asset = project.assets[clip.assetId ?? ''];
  const file = asset?.tracks?.[name];
  const track = file && getTrack(file.path);
  return track ? { track, size: fitSize(project, asset.width, asset.height) } : null;
}

/** Where in the picture the subject was when it was picked. */
function pickedPlace(track: TrackData, lock: Lock, half: number): Point {
  const spec = parseTrack(lock.track);
  return spec ? lockPoint(track, spec.t, half) : MIDDLE;
}

export const locked: PlacementStep = (project, clip, place, t) => {
  const { lock } = clip;
  const found = lock && footageTrack(project, clip, lock.track);
  if (!found) return place;
  const { track, size } = found;
  const shown = [keyTime(clip, clip.start), keyTime(clip, clipEnd(clip))] as const;
  const s = keyTime(clip, t);

  let way: Point;
  let fill: () => number;
  if (lock.mode === 'smooth') {
    const half = steadyWindow(lock.smooth);
    way = shakeOffset(track, s, half);
    fill = () => steadyFill(track, ...shown, half, size, project);
  } else {
    const half = smoothWindow(lock.smooth);
    const target = lock.mode === 'steady' ? pickedPlace(track, lock, half) : MIDDLE;
    const now = lockPoint(track, s, half);
    way = { x: target.x - now.x, y: target.y - now.y };
    fill = () => fillScale(track, ...shown, half, size, project, target);
  }
  const zoomed = lock.fill && place.scale > 0 ? scaledBy(place, Math.max(1, fill() / place.scale)) : place;
  const moved = wayInFrame(way, size, zoomed);
  return { ...zoomed, x: place.x + moved.x, y: place.y + moved.y };
};

export type Spot = Point & { height: number };

/**
 * Where a subject tracked in a clip's footage is at footage second `s`, with its height, in project pixels. The footage
 * counts as lying where it is stored. Null until the track is loaded.
 */
export function spotAt(project: Project, clip: Clip, name: string, s: number): Spot | null {
  const found = footageTrack(project, clip, name);
  if (!found) return null;
  const place = centred(clip.transform);
  const subject = sampleTrack(found.track, s);
  return { ...pointInFrame(subject, found.size, place), height: subject.h * found.size.height * place.scale };
}

/** The same at timeline time `t`. */
export function trackedSpot(project: Project, source: Clip, name: string, t: number): Spot | null {
  const clip = pieceAt(project, source, t);
  return spotAt(project, clip, name, keyTime(clip, clamp(t, clip.start, clipEnd(clip))));
}

export const followed: PlacementStep = (project, { follow }, place, t) => {
  const source = follow && !follow.pending && project.clips[follow.clipId];
  const spot = source && trackedSpot(project, source, follow.track, t);
  if (!spot) return place;
  const size = grown(follow, spot.height);
  return { ...scaledBy(place, size), x: spot.x + place.x * size, y: spot.y + place.y * size };
};

export const shaken: PlacementStep = (project, clip, place, t) => {
  const shake = clip.motion?.shake;
  if (!shake || !(shake.amount || shake.rotate || shake.zoom)) return place;
  const { id, start } = wholeOf(project, clip);
  const { since = 0, seed = seedOf(id) } = shake;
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
