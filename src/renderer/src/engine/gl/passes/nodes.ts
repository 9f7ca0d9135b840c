/** Draws colour nodes. Each is one pass, which corrects a picture within the node's selection. */

import { type Grade, HSL_BANDS, hasSelection, usesCurves, usesHsl, usesLut, usesWheels } from '#shared/color/grade.ts';
import type { ColorPass } from '#shared/color/passes.ts';
import { wheelVectors } from '#shared/color/wheels.ts';
import type { Compositor } from '../Compositor.ts';
import type { Gpu, Picture, Target, Uniforms } from '../Gpu.ts';
import { bindClipMask, type Mattes, setSelection } from '../selection.ts';
import {
  CORRECTION_SHADER,
  CUTOUT_NODE_SHADER,
  type LayerUniform,
  leanerShader,
  NODE_SHADER,
  TEXTURE_UNIT,
} from '../shaders/layer.ts';
import { type Shader, WHOLE_TARGET } from '../shaders/shader.ts';

type At = Uniforms<LayerUniform>;

/** The settings and state while one grade is drawn. */
export type NodeRun = {
  /** The strength of the grade, 0 to 1. */
  amount: number;
  /** Texture key of a picture whose alpha limits the grade. */
  mask: string | null;
  mattes: Mattes;
  /** The selections of nodes that later nodes use, by node id. */
  keptSelections: Map<string, Target>;
};

/**
 * Draws the passes one after another, starting from `input`. Returns the result, which the caller gives back to the
 * pool; null when there was nothing to draw.
 */
export function drawNodes(comp: Compositor, run: NodeRun, passes: ColorPass[], input: Picture): Target | null {
  let result: Target | null = null;
  /** The input of the current node, or of every member of the current group. Null is `input`, also for `result`. */
  let base: Target | null = null;
  for (const pass of passes) {
    if (pass.keyOut !== undefined) {
      run.keptSelections.set(pass.keyOut, drawNode(comp, run, pass, result ?? input, null));
      continue;
    }
    const alone = pass.mix === 0;
    if (alone || pass.first) {
      if (base) comp.targets.giveBack(base);
      base = result;
    }
    const next = drawNode(comp, run, pass, base ?? input, alone ? null : (result ?? input));
    if (result && result !== base) comp.targets.giveBack(result);
    result = next;
  }
  if (base) comp.targets.giveBack(base);
  return result;
}

/** Call it when the grade is drawn: gives the targets of its selections back. */
export function releaseNodeSelections(comp: Compositor, { keptSelections }: NodeRun): void {
  for (const selection of keptSelections.values()) comp.targets.giveBack(selection);
}

function drawNode(comp: Compositor, run: NodeRun, pass: ColorPass, input: Picture, under: Picture | null): Target {
  const target = comp.targets.take(input.w, input.h, pass.keyOut !== undefined);
  comp.gpu.into(target);
  drawNodeIntoTarget(comp, run, pass, input, under);
  return target;
}

/** Draws a node over the whole current target. `under` is the result of the earlier members of its group. */
export function drawNodeIntoTarget(
  comp: Compositor,
  run: NodeRun,
  pass: ColorPass,
  input: Picture,
  under: Picture | null = null,
): void {
  const { gpu } = comp;
  const at = gpu.use(nodeShader(gpu, pass));
  gpu.gl.uniformMatrix3fv(at('uMatrix'), false, WHOLE_TARGET);
  gpu.gl.uniform1i(at('uWhole'), 1);
  gpu.gl.uniform1f(at('uOpacity'), run.amount);
  bindClipMask(comp, at, run.mask);
  setNode(comp, at, run, pass, input, under);
  gpu.draw(input.tex);
}

/** Returns the smallest shader that can draw a node. `shaped` is for a layer with a cut-out, a flash or a reveal. */
export function nodeShader({ isSoftware }: Gpu, pass: ColorPass, shaped = false): Shader<LayerUniform> {
  const { mask, mix, keyOut, view, grade } = pass;
  const everywhere = mix === 0 && keyOut === undefined && !view && !(mask && hasSelection(mask));
  const shader = shaped ? CUTOUT_NODE_SHADER : everywhere ? CORRECTION_SHADER : NODE_SHADER;
  return isSoftware ? leanerShader(shader, unusedBy(grade)) : shader;
}

/** Lists the parts of the shader that a grade doesn't need. A GPU skips them; without one, they cost time. */
function unusedBy(grade: Grade): LayerUniform[] {
  const unused: LayerUniform[] = [];
  if (!usesWheels(grade)) unused.push('uUseWheels');
  if (!usesHsl(grade)) unused.push('uUseHsl');
  if (!usesCurves(grade)) unused.push('uUseCurves');
  if (!usesLut(grade)) unused.push('uUseLut');
  if (!grade.soften) unused.push('uSoften');
  if (!grade.vignette && !grade.sharpen && !grade.grain) unused.push('uFinish');
  return unused;
}

export function setNode(
  comp: Compositor,
  at: At,
  { mattes, keptSelections }: NodeRun,
  pass: ColorPass,
  input: Picture,
  under: Picture | null,
): void {
  const { gpu } = comp;
  const { gl } = gpu;
  gl.uniform1i(at('uUseNode'), 1);
  gl.uniform2f(at('uTexel'), 1 / input.w, 1 / input.h);
  setCorrection(comp, at, pass.grade);
  setSelection(comp, at, pass.mask, input, mattes);
  gl.uniform1f(at('uAmount'), pass.amount);
  gl.uniform1i(at('uView'), Number(pass.view));
  gl.uniform1i(at('uKeepSelection'), Number(pass.keyOut !== undefined));

  gl.uniform1i(at('uMix'), pass.mix);
  if (under) gpu.bind(TEXTURE_UNIT.under, under.tex);

  const taken = pass.keyIn && keptSelections.get(pass.keyIn.id);
  gl.uniform1i(at('uTaken'), taken ? (pass.keyIn?.invert ? -1 : 1) : 0);
  if (taken) gpu.bind(TEXTURE_UNIT.taken, taken.tex);
}

const bands = new Float32Array(HSL_BANDS.length * 3);

function setCorrection(comp: Compositor, at: At, grade: Grade): void {
  const { gl } = comp.gpu;
  gl.uniform4f(at('uBasic'), grade.exposure, grade.contrast, grade.saturation, grade.vibrance);
  gl.uniform4f(at('uTones'), grade.highlights, grade.shadows, grade.whites, grade.blacks);
  gl.uniform4f(at('uBalance'), grade.temp, grade.tint, grade.brilliance, grade.fade);
  gl.uniform4f(at('uFinish'), grade.vignette, grade.sharpen, grade.grain, comp.seed);
  gl.uniform1f(at('uSoften'), Math.min(1, Math.max(0, grade.soften ?? 0)));

  const wheels = usesWheels(grade);
  gl.uniform1i(at('uUseWheels'), Number(wheels));
  if (wheels) {
    const { lift, gamma, gain, offset } = wheelVectors(grade);
    gl.uniform3fv(at('uLift'), lift);
    gl.uniform3fv(at('uGamma'), gamma);
    gl.uniform3fv(at('uGain'), gain);
    gl.uniform3fv(at('uOffset'), offset);
  }

  const hsl = usesHsl(grade);
  gl.uniform1i(at('uUseHsl'), Number(hsl));
  if (hsl) {
    grade.hsl.forEach(({ h, s, l }, i) => {
      bands[i * 3] = h;
      bands[i * 3 + 1] = s;
      bands[i * 3 + 2] = l;
    });
    gl.uniform3fv(at('uHsl'), bands);
  }

  const curves = usesCurves(grade);
  gl.uniform1i(at('uUseCurves'), Number(curves));
  if (curves) comp.gpu.bind(TEXTURE_UNIT.curves, comp.gradeTextures.curves(grade));

  const lut = grade.lut && grade.lut.intensity > 0 ? comp.lutProvider(grade.lut.id) : null;
  gl.uniform1i(at('uUseLut'), Number(!!lut));
  if (grade.lut && lut) {
    comp.gpu.bind(TEXTURE_UNIT.lut, comp.gradeTextures.lut(grade.lut.id, lut), gl.TEXTURE_3D);
    gl.uniform2f(at('uLutLook'), lut.size, grade.lut.intensity);
    gl.uniform1i(at('uLutFirst'), Number(grade.lut.first));
  }
}
