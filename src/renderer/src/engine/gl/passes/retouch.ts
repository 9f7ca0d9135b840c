/** Retouches a face in a copy of a picture. The layer is then drawn from the copy: see `frame/retouchedFace.ts`. */

import { hexRgb01 } from '#shared/color/rgb.ts';
import type { FaceRegions, Region, Retouch } from '#shared/layers/retouch.ts';
import type { Compositor } from '../Compositor.ts';
import type { Target } from '../Gpu.ts';
import { RETOUCH_SHADER } from '../shaders/retouch.ts';

/** Returns the copy, which the caller gives back to the pool; null when there is no picture under `key`. */
export function retouch(comp: Compositor, key: string, face: FaceRegions, look: Retouch): Target | null {
  const picture = comp.picture(key);
  if (!picture) return null;
  const { gpu } = comp;
  const { gl } = gpu;
  const copy = comp.targets.take(picture.w, picture.h, true);
  gpu.into(copy);
  const at = gpu.use(RETOUCH_SHADER);
  /** In textures, y goes upwards. */
  const region = ([x, y, w, h]: Region) => [x, 1 - y, w, h] as const;
  gl.uniform1f(at('uAspect'), picture.w / picture.h);
  gl.uniform4f(at('uFace'), ...region(face.face));
  gl.uniform4f(at('uEyeL'), ...region(face.eyeL));
  gl.uniform4f(at('uEyeR'), ...region(face.eyeR));
  gl.uniform4f(at('uLips'), ...region(face.lips));
  gl.uniform4f(at('uInner'), ...region(face.inner));
  gl.uniform4f(at('uNose'), ...region(face.nose));
  const [leftX, leftY, rightX, rightY] = face.jaw;
  gl.uniform4f(at('uJaw'), leftX, 1 - leftY, rightX, 1 - rightY);
  gl.uniform3f(at('uShape'), look.eyes, look.nose, look.slim);
  gl.uniform3f(at('uPaint'), look.eyeLight, look.teeth, look.lips);
  gl.uniform3f(at('uLipColor'), ...hexRgb01(look.lipColor));
  gpu.draw(picture.tex);
  return copy;
}
