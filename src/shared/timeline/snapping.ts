/** Snapping: an edge that comes near another edge, a beat or the playhead jumps onto it. */

import { listClips } from '../motion/clipTime.ts';
import type { SequenceFields } from '../project.ts';
import { beatsOnTimeline } from '../sound/beats.ts';
import { clipEnd } from './tracks.ts';

/** The largest distance on screen at which a snap takes hold, in pixels. */
export const SNAP_PX = 8;

/** What things snap to: the start, the playhead, and the edges and shown beats of clips. */
export function snapPoints(clips: SequenceFields['clips'], playhead: number, except?: ReadonlySet<string>): number[] {
  return [0, playhead, ...clipSnapPoints(clips, except)];
}

export function clipSnapPoints(clips: SequenceFields['clips'], except?: ReadonlySet<string>): number[] {
  const points: number[] = [];
  for (const clip of listClips(clips)) {
    if (except?.has(clip.id)) continue;
    points.push(clip.start, clipEnd(clip));
    for (const beat of beatsOnTimeline(clip)) points.push(beat.t);
  }
  return points;
}

export type Snap = {
  /** What to add to the edges, in seconds. */
  delta: number;
  /** The time snapped to. */
  line: number | null;
};

/** Brings the edge that is nearest to a point onto it, when it is near enough at that zoom. */
export function snapDelta(edges: number[], points: number[], pps: number): Snap {
  let delta = Number.POSITIVE_INFINITY;
  let line: number | null = null;
  for (const edge of edges) {
    for (const point of points) {
      if (Math.abs(point - edge) >= Math.abs(delta)) continue;
      delta = point - edge;
      line = point;
    }
  }
  return Math.abs(delta) * pps <= SNAP_PX ? { delta, line } : { delta: 0, line: null };
}
