/** The retouched face of a video clip: a changed copy of its picture, which the clip is then drawn from. */

import { faceRegions, retouchOn } from '#shared/layers/retouch.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { sampleRow } from '#shared/tracking/motionTrack.ts';
import { retouch } from '../gl/passes/retouch.ts';
import { footageTrack } from '../tracking/placementSteps.ts';
import type { ClipLayer, Frame } from './frame.ts';

/** The place in a track's row that is 0 where the face was not seen; its parts then stay where they were last. */
const SEEN = 5;

/** The same layer while there is nothing to change, or no face. */
export function withRetouchedFace({ comp, project, t }: Frame, clip: Clip, layer: ClipLayer): ClipLayer {
  const look = clip.kind === 'video' && retouchOn(clip.retouch) ? clip.retouch : null;
  const found = look && footageTrack(project, clip, look.track);
  if (!found) return layer;
  const row = sampleRow(found.track, keyTime(clip, t));
  const face = row[SEEN]! > 0.5 ? faceRegions(row) : null;
  const copy = face && retouch(comp, layer.key, face, look);
  if (!copy) return layer;
  const key = `retouched:${clip.id}`;
  comp.lend(key, copy);
  return { ...layer, key };
}
