/** For tests: finds what must never be in a project, whatever was done to it. */

import type { Clip, Project, SequenceFields } from './project.ts';
import { clipEnd, TOUCH, trackAccepts, trackClips } from './timeline/tracks.ts';

/** The faults in all sequences of a project, in words. */
export function faultsIn(project: Project): string[] {
  return [project, ...Object.values(project.sequences)].flatMap((sequence) => [
    ...sequence.tracks.flatMap((track) => {
      const clips = trackClips(sequence, track.id);
      return clips.flatMap((clip, place) => [
        ...faultsOf(clip, sequence, project),
        ...(trackAccepts(track, clip.kind) ? [] : [`${clip.name} is on a wrong track`]),
        ...(place > 0 && clip.start < clipEnd(clips[place - 1]!) - TOUCH
          ? [`${clip.name} lies over another clip`]
          : []),
      ]);
    }),
    ...Object.values(sequence.clips)
      .filter((clip) => !sequence.tracks.some((track) => track.id === clip.trackId))
      .map((clip) => `${clip.name} has no track`),
  ]);
}

/** Whether each keyframe of a clip is later than the one before it. */
function areKeysInOrder({ keys = {} }: Clip): boolean {
  return Object.values(keys).every((list) => list.every(({ t }, i) => i === 0 || t > list[i - 1]!.t));
}

function faultsOf(clip: Clip, { fps }: SequenceFields, project: Project): string[] {
  const { name, start, duration, offset, speed, assetId, nest } = clip;
  const asset = project.assets[assetId ?? ''];
  const lastFrame = offset + (duration - 1 / fps) * speed;
  const isFault = {
    'begins before the start': start < 0 || offset < -TOUCH,
    'is shorter than a frame': duration < 1 / fps - TOUCH,
    'shows frames past the end of its file': asset && asset.kind !== 'image' && lastFrame > asset.duration + TOUCH,
    'has keyframes out of order': !areKeysInOrder(clip),
    'shows a file that is gone': assetId !== undefined && !asset,
    'shows a sequence that is gone': nest && nest.seqId !== project.seqId && !project.sequences[nest.seqId],
  };
  return Object.entries(isFault).flatMap(([fault, found]) => (found ? [`${name} at ${start} ${fault}`] : []));
}
