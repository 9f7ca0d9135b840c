/**
 * Places masks, and the shapes of colour nodes, at a moment: by their keyframes, and by the subject that they follow.
 */

import type { ColorShape, Grade } from '#shared/color/grade.ts';
import { keyedMask, type Mask } from '#shared/layers/mask.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { grown } from '#shared/tracking/lock.ts';
import { sampleTrack } from '#shared/tracking/motionTrack.ts';
import { getTrack } from '../loaded/tracks.ts';

type Followed = Pick<Mask, 'x' | 'y' | 'w' | 'h' | 'follow'>;

/**
 * Moves and scales a shape with the subject in the clip's own footage. While the track is loading, it stays where it
 * is.
 */
function followSubject<Shape extends Followed>(project: Project, clip: Clip, shape: Shape, t: number): Shape {
  const { follow } = shape;
  if (!follow || follow.pending) return shape;
  const file = project.assets[clip.assetId ?? '']?.tracks?.[follow.track];
  const track = file && getTrack(file.path);
  if (!track) return shape;
  const subject = sampleTrack(track, footageTime(clip, t));
  const size = grown(follow, subject.h);
  return {
    ...shape,
    x: subject.x - 0.5 + shape.x * size,
    y: subject.y - 0.5 + shape.y * size,
    w: shape.w * size,
    h: shape.h * size,
  };
}

/** Returns a clip's mask as it is at timeline second `t`. */
export function maskAt(project: Project, clip: Clip, mask: Mask, t: number): Mask {
  return followSubject(project, clip, keyedMask(clip, mask, t), t);
}

/** Returns the shape of one of the clip's colour nodes as it is at timeline second `t`. */
export function shapeAt(project: Project, clip: Clip, shape: ColorShape, t: number): ColorShape {
  return followSubject(project, clip, shape, t);
}

/** Returns the grade with its shapes at their subjects. If none follows a subject, that is the same record. */
export function withTrackedShapes<G extends Grade | undefined>(project: Project, clip: Clip, grade: G, t: number): G {
  if (!grade?.layers?.some(({ mask }) => mask.shape.follow)) return grade;
  const layers = grade.layers.map((layer) => {
    const shape = shapeAt(project, clip, layer.mask.shape, t);
    return shape === layer.mask.shape ? layer : { ...layer, mask: { ...layer.mask, shape } };
  });
  return { ...grade, layers };
}
