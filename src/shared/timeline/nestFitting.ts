/**
 * Fits nest clips to a sequence that was edited: where they showed it to its end they still do, and later clips close up.
 * `nest.ts` has what nests show.
 */

import { listClips } from '../motion/clipTime.ts';
import type { Project, Sequence, SequenceFields } from '../project.ts';
import { isPlacedSoundIn } from './clipRefs.ts';
import { nestedIn, seqClips, seqOrder, stashOf } from './sequences.ts';
import { type EditedSequence, linesSaidIn } from './talk/nestedLines.ts';
import { withLinesPlaced } from './talk/spokenLines.ts';
import { compareSequences } from './talk/talkChanges.ts';
import { clipEnd, lockedTracks, TOUCH } from './tracks.ts';
import { rippleFollowers, trimInDraft } from './trimming.ts';

type Clips = SequenceFields['clips'];

/** When the last clip ends. Sounds that were placed for clips may last longer. */
function lengthOf(clips: Clips): number {
  const isPlaced = isPlacedSoundIn(clips);
  return Math.max(0, ...listClips(clips).flatMap((clip) => (isPlaced(clip) ? [] : clipEnd(clip))));
}

/** The sequence `said` with all its clips fitted that show the edited one, and its lines where that says them. */
function withFittedClips<T extends SequenceFields>(said: T, { before, after }: EditedSequence): T {
  const lengthBefore = lengthOf(before.clips);
  const length = lengthOf(after.clips);
  const frame = 1 / said.fps;
  const locked = lockedTracks(said);
  const fitted = { ...said };
  for (const { id, nest, trackId } of listClips(said.clips)) {
    if (nest?.seqId !== after.id || locked.has(trackId)) continue;
    const clip = fitted.clips[id]!;
    // A nest that shows only the beginning of a sequence stays as it is while that is long enough.
    const showsEnd = clip.offset + clip.duration > Math.min(lengthBefore, length) - frame - TOUCH;
    if (!showsEnd || length <= clip.offset || Math.abs(length - lengthBefore) <= TOUCH) continue;
    const frames = Math.max(1, Math.ceil((length - clip.offset) * said.fps - TOUCH));
    trimInDraft(fitted, clip, 'right', clip.start + frames * frame, rippleFollowers(fitted, clip));
  }
  return withLinesPlaced(fitted, said, after.id);
}

function sequenceOf(project: Project, id: string): Sequence {
  return project.sequences[id] ?? stashOf(project);
}

/** The project with one of its sequences changed. */
function withSequence(project: Project, id: string, fields: Partial<SequenceFields>): Project {
  const sequence = project.sequences[id];
  if (!sequence) return { ...project, ...fields };
  return { ...project, sequences: { ...project.sequences, [id]: { ...sequence, ...fields } } };
}

/** The project after an edit, with all nest clips fitted that show an edited sequence. */
export function withNestsFitted(now: Project, before: Project): Project {
  const edited = seqOrder(now).filter((id) => seqClips(now, id) !== seqClips(before, id));
  let fitted = now;
  // A sequence that was fitted may be shown by others again.
  for (const id of edited)
    for (const outer of seqClips(before, id) ? nestedIn(fitted, id) : []) {
      const sequence = sequenceOf(fitted, outer);
      const [was, after] = [sequenceOf(before, id), sequenceOf(fitted, id)];
      const changes = compareSequences(was, after);
      if (!changes) continue;
      const edit = { before: was, after, changes };
      const { outer: said, unsaid } = linesSaidIn(sequence, edit, now.assets);
      const { tracks, clips, unsaid: hidden } = withFittedClips(said, edit);
      if (said === sequence && clips === sequence.clips) continue;
      if (!edited.includes(outer)) edited.push(outer);
      fitted = withSequence(fitted, outer, { tracks, clips, unsaid: hidden });
      if (unsaid.length) fitted = withSequence(fitted, id, { unsaid: [...(edit.after.unsaid ?? []), ...unsaid] });
    }
  return fitted === now ? now : Object.freeze(fitted);
}
