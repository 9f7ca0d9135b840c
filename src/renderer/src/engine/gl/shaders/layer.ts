/**
 * The shaders for colour nodes and for layers with effects. They share one source, whose parts are in the neighbouring
 * files, and uniforms switch on what is needed. Some variants leave out whole parts, which is faster on many GPUs.
 */

import { COLOR_PART } from './colorMaths.ts';
import { CORRECTION_PART, CORRECTION_UNIFORMS } from './correction.ts';
import { CUTOUT_PART, CUTOUT_UNIFORMS, MATTE_PART } from './cutout.ts';
import { NODE_PART, NODE_UNIFORMS } from './node.ts';
import { REVEAL_PART, REVEAL_UNIFORMS } from './reveal.ts';
import { QUAD_VERTEX, type Shader } from './shader.ts';

export const TEXTURE_UNIT = {
  picture: 0,
  curves: 1,
  lut: 2,
  matte: 3,
  cut: 4,
  clipMask: 6,
  chromaSource: 7,
  under: 8,
  taken: 9,
};

const UNIFORMS = {
  uMatrix: 'mat3',
  uTex: 'sampler2D',
  /** A node is drawn over the whole target: opacity and clip mask then limit its strength, and not the picture. */
  uWhole: 'bool',
  uOpacity: 'float',
  uUseClipMask: 'bool',
  /** Its alpha is the opacity of the picture. */
  uClipMask: 'sampler2D',
  uUseNode: 'bool',
  ...CORRECTION_UNIFORMS,
  ...NODE_UNIFORMS,
  ...CUTOUT_UNIFORMS,
  ...REVEAL_UNIFORMS,
};

const MAIN_PART = `
void main() {
  vec2 at = samplePoint();
  vec4 pixel = texture(uTex, at);
  float mask = uUseClipMask ? texture(uClipMask, at).a : 1.0;
  float shown = uWhole ? 1.0 : mask * uOpacity * revealAlpha();
  if (uUseFlash) {
    outColor = vec4(uFlash.rgb, 1.0) * flashShape(at) * shown;
    return;
  }
  float cut = cutAlpha(at) * chromaAlpha(at);
  if (uUseChroma && uChromaView) {
    outColor = vec4(vec3(cut * mask * pixel.a), 1.0);
    return;
  }
  vec3 c = cleanEdge(withoutSpill(straight(pixel)), cut, at);
  if (uKeepSelection) {
    outColor = vec4(vec3(selection(c, at)), 1.0);
    return;
  }
  if (uUseNode) {
    vec3 source = refines() ? cleanEdge(withoutSpill(straight(refined(pixel, at))), cut, at) : c;
    c = throughNode(c, source, at, uWhole ? uAmount * uOpacity * mask : uAmount);
  }
  outColor = vec4(c * pixel.a, pixel.a) * cut * shown;
}
`;

export type LayerUniform = keyof typeof UNIFORMS;

const CUTOUTS: LayerUniform[] = ['uUseCut', 'uUseChroma', 'uUseFlash', 'uReveal'];
const SELECTIONS: LayerUniform[] = ['uSelect', 'uTaken', 'uKeepSelection', 'uView', 'uMix'];

/** For a layer with a cut-out and a colour node: the complete shader. */
export const CUTOUT_NODE_SHADER: Shader<LayerUniform> = {
  vertex: QUAD_VERTEX,
  fragment: [COLOR_PART, MATTE_PART, CORRECTION_PART, NODE_PART, CUTOUT_PART, REVEAL_PART, MAIN_PART].join('\n'),
  uniforms: UNIFORMS,
  units: {
    uTex: TEXTURE_UNIT.picture,
    uCurves: TEXTURE_UNIT.curves,
    uLut: TEXTURE_UNIT.lut,
    uMatte: TEXTURE_UNIT.matte,
    uCut: TEXTURE_UNIT.cut,
    uClipMask: TEXTURE_UNIT.clipMask,
    uChromaSource: TEXTURE_UNIT.chromaSource,
    uUnder: TEXTURE_UNIT.under,
    uTakenFrom: TEXTURE_UNIT.taken,
  },
};

export const CUTOUT_SHADER: Shader<LayerUniform> = { ...CUTOUT_NODE_SHADER, without: ['uUseNode', ...SELECTIONS] };
export const NODE_SHADER: Shader<LayerUniform> = { ...CUTOUT_NODE_SHADER, without: CUTOUTS };
/** For a node without a selection. */
export const CORRECTION_SHADER: Shader<LayerUniform> = { ...CUTOUT_NODE_SHADER, without: [...CUTOUTS, ...SELECTIONS] };

const leanerShaders = new Map<string, Shader<LayerUniform>>();

/** Returns a variant of the shader without the parts that the `unused` uniforms switch on. */
export function leanerShader(shader: Shader<LayerUniform>, unused: LayerUniform[]): Shader<LayerUniform> {
  const left = [...(shader.without ?? []), ...unused];
  const key = left.join();
  const made = leanerShaders.get(key) ?? { ...shader, without: left };
  leanerShaders.set(key, made);
  return made;
}
