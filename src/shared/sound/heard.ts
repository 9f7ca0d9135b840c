/** Which clips are heard: a sound that was placed for a clip is silent while that isn't seen. */

import { audibleClips } from '../motion/clipTime.ts';
import type { Clip, Project } from '../project.ts';
import { hasTransition } from '../timeline/adjacentClips.ts';
import { belongingsIn } from '../timeline/clipRefs.ts';
import { hiddenTracks } from '../timeline/tracks.ts';

type Sequence = Pick<Project, 'tracks' | 'clips' | 'fps'>;

/** Returns a test for whether a sound is silent because the clip that it was placed for isn't seen. */
export function silencedIn(sequence: Sequence): (clip: Clip) => boolean {
  const belongings = belongingsIn(sequence.clips);
  const hidden = hiddenTracks(sequence);
  return ({ id }) => {
    const { owner, lies } = belongings.get(id) ?? {};
    if (!owner || lies === 'takenOut') return false;
    return !!owner.disabled || hidden.has(owner.trackId) || (lies === 'onCut' && !hasTransition(sequence, owner));
  };
}

/** Every clip that is heard at some time. */
export function heardClips(project: Sequence & Pick<Project, 'assets'>): Clip[] {
  const isSilenced = silencedIn(project);
  return audibleClips(project).filter((clip) => !isSilenced(clip));
}
