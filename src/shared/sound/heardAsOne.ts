/** Which clips are one sound to whoever hears the film, though it lies on the timeline in parts. */

import { isSame } from '../isSame.ts';
import { partsNotSplitOff } from '../layers/whole.ts';
import { listClips, playsSound } from '../motion/clipTime.ts';
import type { Clip, Project } from '../project.ts';
import { partsOfClip } from '../timeline/clipParts.ts';
import { changesWith } from '../timeline/tracks.ts';

type Lanes = Pick<Project, 'clips' | 'tracks'>;

function inTimeOrder(clips: readonly Clip[]): Clip[] {
  return clips.toSorted((a, b) => a.start - b.start);
}

/**
 * The clips that play the same recording as a clip, itself among them, in time order; none when it is gone. However a
 * recording was cut, copied or switched off, nobody wants half a voice.
 */
export function partsOfRecording(project: Lanes, id: string): readonly Clip[] {
  const clip = project.clips[id];
  if (!clip) return [];
  const isOpen = changesWith(project, clip);
  const isPart = (other: Clip) =>
    !!clip.assetId && other.assetId === clip.assetId && playsSound(other) && isOpen(other);
  return inTimeOrder(listClips(project.clips).filter((other) => other === clip || isPart(other)));
}

/** The parts that the program's cuts have left of a sound, in time order: up to where the user has split it. */
export function partsUpToSplit(project: Lanes, id: string): readonly Clip[] {
  const clip = project.clips[id];
  if (!clip) return [];
  return partsNotSplitOff(inTimeOrder(partsOfClip(project.clips, clip)), clip).filter(changesWith(project, clip));
}

/**
 * The parts that have one volume with a clip, itself among them: those of music out of which time was cut for a talk.
 * What the user has split off has a volume of its own, and so has each part of a talk.
 */
export function partsAsLoud(project: Lanes, clip: Clip): readonly Clip[] {
  if (clip.kind !== 'audio') return [clip];
  const parts = partsUpToSplit(project, clip.id);
  return parts.some(({ linkedTo, stay }) => linkedTo || stay?.talk) ? [clip] : parts;
}

/** Of those, the ones on which the clip's volume line goes on. Ducked music has another line in each part. */
export function partsOnVolumeLine(project: Lanes, clip: Clip): readonly Clip[] {
  const goesOn = ({ id, duck, keys }: Clip) => id === clip.id || (!duck && isSame(keys?.volume, clip.keys?.volume));
  return partsAsLoud(project, clip).filter(goesOn);
}
