/**
 * Pinning a clip onto a surface in a video: its corners are marked on the viewer, and corrected where the track slips.
 */

import { placed } from '#shared/motion/clipTime.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { footageClipAt } from '#shared/timeline/clipParts.ts';
import { type Corners, cornersFrom, toPicture } from '#shared/tracking/inPicture.ts';
import { trackName } from '#shared/tracking/motionTrack.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { fixAt, pinCorners } from '#window/engine/tracking/pins.ts';
import { type EditorState, get, set } from '#window/state/core.ts';
import type { SurfaceEdit } from '#window/state/fields/drawing.ts';
import { editClip } from '#window/state/timeline/clips.ts';
import { hasFootage, type NoFootage } from '#window/state/tracking/subject.ts';
import { footageUnder } from './follow.ts';

type Mode = SurfaceEdit['mode'];

/** How far the track of a pinned clip's surface is. Its corners can be corrected once it is there. */
export function pinState({ project, trackJobs }: EditorState, { pin }: Clip): 'waiting' | 'there' | 'failed' | null {
  const footage = pin && project.clips[pin.footage];
  if (!footage) return null;
  const { assetId = '' } = footage;
  if (trackJobs[trackJobKey(assetId, pin.track)]?.error !== undefined) return 'failed';
  return project.assets[assetId]?.tracks?.[pin.track] ? 'there' : 'waiting';
}

/** The marked corners begin as an upright box around the picture's middle, with these shares of its sides. */
const BOX = { across: 0.6, down: 0.4 };

function boxOn(project: Project, footage: Clip, t: number): Corners {
  const { x, y } = placed(project, footage, t);
  const { width, height } = toPicture(project, footage, x, y, t);
  const [w, h] = [(width * BOX.across) / 2, (height * BOX.down) / 2];
  return [
    { x: x - w, y: y - h },
    { x: x + w, y: y - h },
    { x: x + w, y: y + h },
    { x: x - w, y: y + h },
  ];
}

/** Shows the corners of the clip's surface on the viewer, or a new box to mark one with. */
export function startSurface(clipId: string): NoFootage | null {
  const state = get();
  const { project, playhead } = state;
  const clip = project.clips[clipId];
  if (!clip) return 'no-footage';
  const marked = clip.pin && project.clips[clip.pin.footage];
  const footage = clip.pin ? marked && footageClipAt(project, marked, playhead) : footageUnder(clipId);
  if (!footage) return 'no-footage';
  const known = pinCorners(project, clip, playhead);
  // While the surface is still being tracked, marking it again would drop its corrections.
  if (!known && clip.pin && pinState(state, clip) !== 'failed') return null;
  const corners = known ?? boxOn(project, footage, playhead);
  set({ surfaceEdit: { clipId, footageId: footage.id, corners, mode: known ? 'fix' : 'new' } });
  return null;
}

/** Puts a corner of the surface being marked somewhere else, in project pixels. */
export function moveCorner(corner: number, x: number, y: number): void {
  const { surfaceEdit } = get();
  if (!surfaceEdit) return;
  const { corners } = surfaceEdit;
  set({ surfaceEdit: { ...surfaceEdit, corners: cornersFrom((i) => (i === corner ? { x, y } : corners[i]!)) } });
}

export function cancelSurface(): void {
  set({ surfaceEdit: null });
}

export function confirmSurface(): void {
  const { surfaceEdit } = get();
  if (!surfaceEdit) return;
  const { clipId, footageId, corners, mode } = surfaceEdit;
  pinToCorners(clipId, footageId, corners, mode);
  cancelSurface();
}

export function pinToCorners(clipId: string, footageId: string, corners: Corners, mode: Mode): void {
  const { project, playhead } = get();
  const marked = project.clips[footageId];
  if (!marked) return;
  // The playhead may have gone over a cut since the marking began.
  const footage = footageClipAt(project, marked, playhead);
  const inPicture = cornersFrom((i) => toPicture(project, footage, corners[i]!.x, corners[i]!.y, playhead));
  pinToPicture(clipId, footage.id, inPicture, mode);
}

/** How far a marked corner may lie outside the picture, in shares of it. */
const OUTSIDE = 0.5;
/** Corrections this close together, in seconds, are one. */
const SAME_MOMENT = 0.02;

/** Pins a clip onto the surface whose corners are at these shares of the video's picture at the playhead. */
export function pinToPicture(clipId: string, footageId: string, corners: Corners, mode: Mode): void {
  const { project, playhead } = get();
  const clip = project.clips[clipId];
  const footage = project.clips[footageId];
  if (!clip || !footage || !hasFootage(footage)) return;
  const t = keyTime(footage, playhead);
  if (mode === 'fix' && clip.pin) {
    addCorrection(clip, footage, corners, t);
    return;
  }
  const pts = corners.flatMap(({ x, y }) => [x, y]).map((share) => clamp(share, -OUTSIDE, 1 + OUTSIDE));
  const pin = { footage: footageId, track: trackName({ mode: 'quad', pts, t }), fixes: [] };
  editClip(clipId, (draft) => {
    draft.pin = pin;
  });
}

/** Adds a correction that puts the corners where they are wanted at footage second `t`. */
function addCorrection(clip: Clip, footage: Clip, wanted: Corners, t: number): void {
  const { project, playhead } = get();
  const { id, pin } = clip;
  const shown = pinCorners(project, clip, playhead);
  if (!pin || !shown) return;
  const before = fixAt(pin.fixes, t);
  const d = wanted.flatMap(({ x, y }, i) => {
    const now = toPicture(project, footage, shown[i]!.x, shown[i]!.y, playhead);
    return [x - now.x + before[2 * i]!, y - now.y + before[2 * i + 1]!];
  });
  const others = pin.fixes.filter((fix) => Math.abs(fix.t - t) > SAME_MOMENT);
  const fixes = [...others, { t, d }].sort((a, b) => a.t - b.t);
  editClip(id, (draft) => {
    draft.pin = { ...pin, fixes };
  });
}

export function unpin(clipId: string): void {
  editClip(clipId, (clip) => {
    delete clip.pin;
  });
}
