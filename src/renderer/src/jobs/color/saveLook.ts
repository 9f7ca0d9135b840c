/** Saving the colours of a clip or of the whole video as a look, with a picture of it. */

import { isNeutral } from '#shared/color/grade.ts';
import { viewerShot } from '#window/engine/stills.ts';
import { colorTargetId, seenColor } from '#window/state/color/grade.ts';
import { keepLook } from '#window/state/color/looks.ts';
import { get } from '#window/state/core.ts';

/** In pixels. */
const WIDTH = 240;

/** The viewer's picture as a data URL; undefined while the film plays. */
function thumbnail(): string | undefined {
  const shot = viewerShot(get().project, WIDTH);
  if (!shot) return undefined;
  const canvas = document.createElement('canvas');
  canvas.width = shot.canvas.width;
  canvas.height = shot.canvas.height;
  canvas.getContext('2d')!.drawImage(shot.canvas, 0, 0);
  return canvas.toDataURL('image/webp', 0.8);
}

/** Saves a grade as a look. Returns the look's id; null when there is nothing to save. */
export function saveChain(name: string, from = colorTargetId()): string | null {
  const grade = seenColor(from);
  return grade && !isNeutral(grade) ? keepLook(name, grade, thumbnail()) : null;
}
