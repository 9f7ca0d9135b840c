/** The tables of grades as textures: LUTs and tone curves. `passes/nodes.ts` draws with them. */

import { CURVE_SAMPLES, curveTexture } from '#shared/color/curves.ts';
import type { Grade } from '#shared/color/grade.ts';
import type { LutData } from '#shared/color/lut.ts';
import type { Gpu } from './Gpu.ts';
import { LruCache } from './LruCache.ts';
import { TEXTURE_UNIT } from './shaders/layer.ts';

const MOST_OF_EACH = 24;

export class GradeTextures {
  private readonly gpu: Gpu;
  private readonly luts: LruCache<{ tex: WebGLTexture; data: LutData }>;
  private readonly strips: LruCache<WebGLTexture>;

  constructor(gpu: Gpu) {
    this.gpu = gpu;
    this.luts = new LruCache(MOST_OF_EACH, ({ tex }) => gpu.gl.deleteTexture(tex));
    this.strips = new LruCache(MOST_OF_EACH, (tex) => gpu.gl.deleteTexture(tex));
  }

  /** Returns the texture of a LUT. It is uploaded once, and again when its file was read again. */
  lut(id: string, data: LutData): WebGLTexture {
    const known = this.luts.get(id);
    if (known?.data === data) return known.tex;

    const { gl } = this.gpu;
    const { size } = data;
    const tex = this.gpu.newTexture(TEXTURE_UNIT.lut, gl.LINEAR, gl.TEXTURE_3D);
    this.gpu.uploadRaw(() =>
      gl.texImage3D(gl.TEXTURE_3D, 0, gl.RGB16F, size, size, size, 0, gl.RGB, gl.FLOAT, data.data),
    );
    this.luts.set(id, { tex, data });
    return tex;
  }

  curves(grade: Grade): WebGLTexture {
    const key = JSON.stringify(grade.curves);
    const known = this.strips.get(key);
    if (known) return known;

    const { gl } = this.gpu;
    const tex = this.gpu.newTexture(TEXTURE_UNIT.curves);
    this.gpu.uploadRaw(() =>
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA16F, CURVE_SAMPLES, 1, 0, gl.RGBA, gl.FLOAT, curveTexture(grade)),
    );
    this.strips.set(key, tex);
    return tex;
  }
}
