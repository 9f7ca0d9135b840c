/** Bakes a grade into a LUT: draws a picture of all lattice colours with the shader that grades pictures. */

import type { Grade } from '#shared/color/grade.ts';
import type { LutData } from '#shared/color/lut.ts';
import type { ColorPass } from '#shared/color/passes.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture } from '../Gpu.ts';
import { drawNodeIntoTarget } from './nodes.ts';

/**
 * Bakes only the grade's own correction, at its strength, without effects that depend on a pixel's place or neighbours.
 * Don't call it between the passes of a frame.
 */
export function bakeLut(comp: Compositor, grade: Grade, size = 33): LutData {
  const { gpu } = comp;
  const { gl } = gpu;
  const w = size * size;
  const lattice: Picture = { tex: gpu.newTexture(0, gl.NEAREST), w, h: size };
  gpu.uploadRaw(() => gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, w, size, 0, gl.RGBA, gl.FLOAT, latticeColors(size)));
  const exact = !!gl.getExtension('EXT_color_buffer_float');
  const target = gpu.newTarget(w, size, exact ? gl.RGBA32F : gl.RGBA8);
  const pixels = exact ? new Float32Array(w * size * 4) : new Uint8Array(w * size * 4);

  const colorOnly = { ...grade, vignette: 0, sharpen: 0, grain: 0, soften: 0 };
  const pass: ColorPass = {
    grade: colorOnly,
    mask: null,
    amount: grade.baseAmount ?? 1,
    view: false,
    mix: 0,
    first: false,
  };
  const run = { amount: 1, mask: null, mattes: {}, keptSelections: new Map() };
  try {
    gpu.into(target);
    drawNodeIntoTarget(comp, run, pass, lattice);
    gpu.read(0, 0, w, size, pixels);
  } finally {
    gpu.deleteTarget(target);
    gl.deleteTexture(lattice.tex);
  }

  const data = new Float32Array(size ** 3 * 3);
  eachPoint(size, (texel, point) => {
    for (let channel = 0; channel < 3; channel++) {
      data[point * 3 + channel] = pixels[texel * 4 + channel]! / (exact ? 1 : 255);
    }
  });
  return { size, data };
}

function latticeColors(size: number): Float32Array {
  const colors = new Float32Array(size ** 3 * 4);
  eachPoint(size, (texel, _point, r, g, b) => {
    colors.set([r / (size - 1), g / (size - 1), b / (size - 1), 1], texel * 4);
  });
  return colors;
}

/** The lattice as a picture: a tile for each step of blue, side by side; in a tile red runs across and green up. */
function eachPoint(size: number, visit: (texel: number, point: number, r: number, g: number, b: number) => void): void {
  let point = 0;
  for (let b = 0; b < size; b++) {
    for (let g = 0; g < size; g++) {
      for (let r = 0; r < size; r++) visit((g * size + b) * size + r, point++, r, g, b);
    }
  }
}
