/** Paints an animated icon on a canvas of its own, and paints it again only when it has changed. */

import type { Size } from '#shared/geometry.ts';
import { type Icon, iconShineAt } from '#shared/layers/icon.ts';
import { clamp } from '#shared/numbers.ts';
import { LastLook } from '../LastLook.ts';
import { geo } from './geometry.ts';
import type { PartMotion, PartState } from './motions.ts';
import { accentParts, iconStates, pivotOf, recipeOf } from './pose.ts';
import { iconParts } from './shapes.ts';

/** The share of the canvas that the icon fills. The rest is room for its movement. */
export const ICON_FILL = 0.6;
const GRID = 24;
/** Lines that are shorter or fainter than this aren't drawn. */
const UNSEEN = 0.002;

/** Returns the side of an icon's layer in a frame whose shorter side is `side`. */
function layerSide(side: number): number {
  return Math.max(64, Math.round(0.42 * side));
}

export function iconSize(side: number): Size {
  const own = layerSide(side);
  return { width: own, height: own };
}

export class IconCanvas {
  /** The size of the layer. The canvas can have more pixels. */
  width = 0;
  height = 0;
  private readonly ctx = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  /** A copy of the icon, for its glow. */
  private copy: CanvasRenderingContext2D | null = null;
  private readonly look = new LastLook();

  get canvas(): HTMLCanvasElement {
    return this.ctx.canvas;
  }

  /**
   * Draws the icon `local` seconds after its clip's start. Returns whether the picture has changed. `detail` is the
   * number of canvas pixels for each pixel of the layer.
   */
  render(icon: Icon, local: number, side: number, detail = 1): boolean {
    const pose = iconStates(icon, local);
    const shineAt = iconShineAt(icon, local);
    const shineStep = shineAt === null ? null : Math.round(shineAt * 400);
    if (!this.look.changes(side, detail, icon, pose, shineStep)) return false;

    const { ctx, canvas } = this;
    this.width = this.height = layerSide(side);
    const size = Math.round(this.width * detail);
    if (canvas.width !== size) canvas.width = canvas.height = size;
    ctx.resetTransform();
    ctx.clearRect(0, 0, size, size);

    ctx.save();
    const margin = ((1 - ICON_FILL) / 2) * size;
    const unit = (ICON_FILL * size) / GRID;
    ctx.setTransform(unit, 0, 0, unit, margin, margin);
    ctx.lineWidth = icon.stroke;
    ctx.lineCap = ctx.lineJoin = 'round';
    applyState(ctx, pose.whole, pose.wholePivot);
    const recipe = recipeOf(icon);
    const accented = accentParts(icon);
    iconParts(icon.name).forEach((d, i) => {
      const color = accented.has(i) ? icon.accent : icon.color;
      strokePart(ctx, d, pose.parts[i]!, recipe?.parts?.[i], color, pose.whole.alpha);
    });
    recipe?.extras?.forEach(({ d, move }, i) => {
      const color = icon.useAccent ? icon.accent : icon.color;
      strokePart(ctx, d, pose.extras[i]!, move, color, pose.whole.alpha);
    });
    ctx.restore();

    if (shineAt !== null) shineOver(ctx, size, shineAt, Math.min(1, icon.shine ?? 0));
    const glow = clamp(icon.glow ?? 0, 0, 1);
    if (glow > 0) this.glowBehind(size, glow);
    return true;
  }

  private glowBehind(size: number, glow: number): void {
    const { ctx } = this;
    this.copy ??= document.createElement('canvas').getContext('2d')!;
    const { canvas } = this.copy;
    // Setting the size also clears the canvas.
    canvas.width = canvas.height = size;
    this.copy.drawImage(ctx.canvas, 0, 0);
    ctx.save();
    ctx.globalCompositeOperation = 'destination-over';
    ctx.filter = `blur(${(size * (0.012 + 0.03 * glow)).toFixed(1)}px)`;
    ctx.globalAlpha = 0.6 + 0.4 * glow;
    ctx.drawImage(canvas, 0, 0);
    if (glow > 0.5) ctx.drawImage(canvas, 0, 0);
    ctx.restore();
  }
}

function applyState(ctx: CanvasRenderingContext2D, { dx, dy, rot, sx, sy }: PartState, [x, y]: [number, number]): void {
  ctx.translate(x + dx, y + dy);
  ctx.rotate((rot * Math.PI) / 180);
  ctx.scale(sx, sy);
  ctx.translate(-x, -y);
}

function strokePart(
  ctx: CanvasRenderingContext2D,
  d: string,
  state: PartState,
  motion: PartMotion | undefined,
  color: string,
  opacity: number,
): void {
  if (state.alpha <= UNSEEN || state.draw <= UNSEEN) return;
  const { path, len, box } = geo(d);
  ctx.save();
  applyState(ctx, state, pivotOf(motion?.pivot, box));
  ctx.globalAlpha = clamp(opacity * state.alpha, 0, 1);
  ctx.strokeStyle = color;
  if (state.draw < 0.999) {
    const drawn = len * state.draw;
    ctx.setLineDash([drawn, len + 1]);
    if (motion?.fromEnd) ctx.lineDashOffset = drawn - len;
  }
  ctx.stroke(path);
  ctx.restore();
}

/** Draws a streak of light over the icon's lines only. */
function shineOver(ctx: CanvasRenderingContext2D, size: number, at: number, strength: number): void {
  const [from, to] = [size * (at - 0.16), size * (at + 0.16)];
  const light = ctx.createLinearGradient(from, from, to, to);
  light.addColorStop(0, '#fff0');
  light.addColorStop(0.5, `rgb(255 255 255 / ${0.95 * strength})`);
  light.addColorStop(1, '#fff0');
  ctx.save();
  ctx.globalCompositeOperation = 'source-atop';
  ctx.fillStyle = light;
  ctx.fillRect(0, 0, size, size);
  ctx.restore();
}
