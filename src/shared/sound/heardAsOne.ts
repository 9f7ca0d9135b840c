import { partsNotSplitOff } from '../layers/whole.ts';
import type { Clip, SequenceFields } from '../project.ts';
import { talkOf } from '../timeline/talk/talk.ts';

/** The parts of a cut recording that sound as one with a clip, itself among them: up to where a hand has split it. */
export function partsHeardAsOne(clips: SequenceFields['clips'], clip: Clip): readonly Clip[] {
  const { parts = [] } = talkOf(clips, clip.id) ?? {};
  if (!parts.includes(clip)) return [clip];
  return partsNotSplitOff(
    parts.toSorted((a, b) => a.start - b.start),
    clip,
  );
}
