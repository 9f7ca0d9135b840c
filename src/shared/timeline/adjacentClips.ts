/** Clips that meet on a track, and whether the transition on the cut between them is seen. */

import { countWhile } from '../binarySearch.ts';
import type { Clip, SequenceFields } from '../project.ts';
import { mapValues } from '../shape.ts';
import { clipEnd, TOUCH, trackClips } from './tracks.ts';

type Row = Pick<SequenceFields, 'clips' | 'fps'>;

/** Whether a clip begins where the one before it ends. */
export function areAdjacent(before: Clip, clip: Clip, fps: number): boolean {
  return clip.start - clipEnd(before) <= 1 / fps + TOUCH;
}

/** The clip that ends where this one begins, on the same track. */
export function clipBefore(sequence: Row, clip: Clip): Clip | undefined {
  const row = trackClips(sequence, clip.trackId);
  const before = row[countWhile(row, ({ start }) => start < clip.start) - 1];
  return before && areAdjacent(before, clip, sequence.fps) ? before : undefined;
}

/** Whether a clip's start shows a transition now: one between two clips isn't shown while the first of them is gone. */
export function hasTransition(sequence: Row, clip: Clip): boolean {
  const { transitionIn, disabled } = clip;
  if (!transitionIn || disabled) return false;
  const before = transitionIn.between && clipBefore(sequence, clip);
  return !transitionIn.between || (!!before && !before.disabled);
}

/** The clips with `between` set on the transitions that lie between two clips: earlier versions didn't save it. */
export function withOldTransitionsMarked(sequence: Row): Row['clips'] {
  return mapValues(sequence.clips, (clip) => {
    const { transitionIn } = clip;
    const isUnknown = transitionIn && transitionIn.between === undefined && clipBefore(sequence, clip);
    return isUnknown ? { ...clip, transitionIn: { ...transitionIn, between: true } } : clip;
  });
}
