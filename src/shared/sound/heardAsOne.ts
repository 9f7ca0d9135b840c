import { partsNotSplitOff } from '../layers/whole.ts';
import type { Clip, SequenceFields } from '../project.ts';
import { talkOf } from '../timeline/talk/talk.ts';

/**
 * The parts of a cut recording that are heard as one sound with this clip, which is among them. They end where somebody
 * has split the recording by hand.
 */
export function partsHeardAsOne(clips: SequenceFields['clips'], clip: Clip): readonly Clip[] {
  const { parts = [] } = talkOf(clips, clip.id) ?? {};
  if (!parts.includes(clip)) return [clip];
  return partsNotSplitOff(
    parts.toSorted((a, b) => a.start - b.start),
    clip,
  );
}
