/** Retouches the face in a video clip: finds it with its motion track, and draws the clip from a changed copy. */

import { faceRegions, retouchOn } from '#shared/layers/retouch.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { sampleRow } from '#shared/tracking/motionTrack.ts';
import { retouch } from '../gl/passes/retouch.ts';
import { footageTrack } from '../tracking/placementSteps.ts';
import type { ClipLayer, Frame } from './frame.ts';

/** This value of a track's row is 0 where the face wasn't found. */
const SEEN = 5;

/** Returns the layer with the retouched picture, or the same layer if there is no retouch or no face. */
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
