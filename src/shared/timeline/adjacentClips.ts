/** Cuts: where clips of a track meet, and whether the transition on one is seen. */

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

/** Whether there is a transition at a clip's start now: one between two clips rests while the first is gone. */
export function hasTransition(sequence: Row, clip: Clip): boolean {
  const { transitionIn, disabled } = clip;
  if (!transitionIn || disabled) return false;
  const before = transitionIn.between && clipBefore(sequence, clip);
  return !transitionIn.between || (!!before && !before.disabled);
}

/** The clips of a project in which an earlier version didn't write which transitions are between two clips. */
export function withOldTransitionsMarked(sequence: Row): Row['clips'] {
  return mapValues(sequence.clips, (clip) => {
    const { transitionIn } = clip;
    const isUnknown = transitionIn && transitionIn.between === undefined && clipBefore(sequence, clip);
    return isUnknown ? { ...clip, transitionIn: { ...transitionIn, between: true } } : clip;
  });
}
