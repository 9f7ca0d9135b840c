/** Draws 3D titles over everything drawn so far. Their shadow falls on it, and glass letters refract it. */

import { hexRgb } from '#shared/color/rgb.ts';
import { MATERIALS_3D, type Text3D, text3dPose, text3dSolid } from '#shared/layers/text3d.ts';
import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import { TEXT3D_SHADER } from '../shaders/text3d.ts';
import { type ProjectedPoint, redrawRegion } from './redraw.ts';

/** Places and lengths are in project pixels; the place is the text's centre, from the frame's centre, y downwards. */
export type Text3DDraw = {
  /** Texture key of the distance field. */
  key: string;
  /** The size that the field covers at scale 1, and the project pixels for each of its pixels. */
  width: number;
  height: number;
  fieldScale: number;
  fontSize: number;
  x: number;
  y: number;
  scale: number;
  /** Degrees, clockwise. */
  rotation: number;
  opacity: number;
  /** Seconds since the clip's start, for its movement. */
  time: number;
  look: Text3D;
};

export function text3d(comp: Compositor, { look, ...text }: Text3DDraw): void {
  const field = comp.picture(text.key);
  if (!field || !(text.opacity > 0 && text.scale > 0)) return;
  const { gpu, projectW, projectH } = comp;
  const { gl } = gpu;
  const { scale } = text;
  const [width, height] = [(text.width * scale) / 2, (text.height * scale) / 2];
  const solid = text3dSolid(look, text.fontSize);
  const half = solid.half * scale;
  const pose = text3dPose(look, text.time);
  const axes = axesOf(pose.turn, pose.tilt, (text.rotation * Math.PI) / 180);
  const far = 1 - clamp(look.perspective, 0, 1);
  const camera = Math.min(projectW, projectH) * (1.2 + 6 * far ** 2);
  const corners = cornersOf(axes, [width, height, half], camera).map(
    ([x, y, w]): ProjectedPoint => [text.x + x, text.y + y, w],
  );
  const around = 2 * half + (look.material === 'neon' ? 1.3 : 0.2) * height;

  redrawRegion(comp, corners, around, (scene) => {
    const at = gpu.use(TEXT3D_SHADER);
    gl.uniform3f(at('uFrame'), projectW, projectH, projectW / scene.w);
    gl.uniform2f(at('uCentre'), text.x, text.y);
    gl.uniform4f(at('uSolid'), width, height, half, solid.bevel * scale);
    gl.uniform1f(at('uFieldScale'), text.fieldScale * scale);
    gl.uniformMatrix3fv(at('uPose'), false, axes.flat());
    gl.uniform3f(at('uView'), camera, Math.min(1, text.opacity), text.time);

    const lamp = [Math.cos(pose.lightAngle), -Math.sin(pose.lightAngle), 0.9] as const;
    const length = Math.hypot(...lamp);
    gl.uniform4f(at('uLamp'), lamp[0] / length, lamp[1] / length, lamp[2] / length, look.lightPower);
    gl.uniform1f(at('uShadow'), look.shadow);
    gl.uniform1i(at('uMaterial'), Math.max(0, MATERIALS_3D.indexOf(look.material)));
    gl.uniform3f(at('uColor'), ...hexRgb(look.color));
    gpu.bind(1, field.tex);
    gpu.draw(scene.tex);
  });
}

type Vector = [x: number, y: number, z: number];

/** Returns the text's axes in the frame: turned about the vertical one, tilted, and then rotated on the screen. */
function axesOf(turn: number, tilt: number, rotation: number): [x: Vector, y: Vector, z: Vector] {
  const turned = ([x, y, z]: Vector): Vector => {
    const across = x * Math.cos(turn) + z * Math.sin(turn);
    const depth = z * Math.cos(turn) - x * Math.sin(turn);
    const down = y * Math.cos(tilt) - depth * Math.sin(tilt);
    return [
      across * Math.cos(rotation) - down * Math.sin(rotation),
      across * Math.sin(rotation) + down * Math.cos(rotation),
      y * Math.sin(tilt) + depth * Math.cos(tilt),
    ];
  };
  return [turned([1, 0, 0]), turned([0, 1, 0]), turned([0, 0, 1])];
}

/** Projects the corners of the box around the letters to the frame, relative to its centre. */
function cornersOf(axes: Vector[], halfSize: Vector, camera: number): ProjectedPoint[] {
  const SIDES = [-1, 1];
  return SIDES.flatMap((right) =>
    SIDES.flatMap((below) =>
      SIDES.map((front): ProjectedPoint => {
        const sides = [right, below, front];
        const along = (i: number) => axes.reduce((sum, axis, n) => sum + axis[i]! * sides[n]! * halfSize[n]!, 0);
        const w = (camera - along(2)) / camera;
        return [along(0) / w, along(1) / w, w];
      }),
    ),
  );
}
