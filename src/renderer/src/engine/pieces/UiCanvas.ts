/** A piece's own canvas, which is drawn again only when the piece has to look different. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import { uiState } from '#shared/pieces/state.ts';
import { drawerOf } from './drawers.ts';
import { icon, type PieceMoment } from './drawing.ts';
import { THEMES } from './themes.ts';

type Size = { width: number; height: number };

/** The size of a piece's layer in a frame whose shorter side is `side`; only backgrounds ask for the frame itself. */
export function uiSize({ kind }: Pick<UiPiece, 'kind'>, side: number, view?: Size): Size {
  const { w, h, mx, my, enter } = uiSpec(kind);
  const even = (length: number) => Math.max(32, 2 * Math.round(length / 2));
  if (enter === 'full') return { width: even(view?.width ?? side), height: even(view?.height ?? side) };
  return { width: even(w * side * mx), height: even(h * side * my) };
}

/** Fainter than this, nothing is seen. */
const UNSEEN = 0.002;

export class UiCanvas {
  /** Of the layer: the canvas may be coarser or finer. */
  width = 2;
  height = 2;
  private readonly ctx = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  private last = '';

  get canvas(): HTMLCanvasElement {
    return this.ctx.canvas;
  }

  /**
   * Draws the piece as it is `local` seconds after its clip's start; answers whether that changed the picture. `at` is the
   * timeline's time, for what is heard then; NaN has a sound wave show a made-up sound. `detail` is the number of pixels
   * for each one of the layer.
   */
  render(piece: UiPiece, local: number, duration: number, side: number, view?: Size, at = local, detail = 1): boolean {
    const st = uiState(piece, local, duration);
    const now: PieceMoment = { piece, st, local, duration, at };
    const drawer = drawerOf(piece.kind);
    const size = uiSize(piece, side, view);
    const k = detail * (drawer?.detail?.(piece) ?? 1);
    const moment = drawer?.moment ? drawer.moment(now) : Math.round(60 * local);
    const steps = Object.values(st).map((value) => (typeof value === 'number' ? Math.round(1000 * value) : value));
    const key = JSON.stringify([piece, duration, side, size, k, steps, st.alpha > 0 && moment]);
    if (key === this.last) return false;
    this.last = key;

    const { ctx, canvas } = this;
    this.width = size.width;
    this.height = size.height;
    const W = Math.max(2, Math.round(size.width * k));
    const H = Math.max(2, Math.round(size.height * k));
    if (canvas.width !== W || canvas.height !== H) {
      canvas.width = W;
      canvas.height = H;
    }
    ctx.resetTransform();
    ctx.clearRect(0, 0, W, H);
    if (!drawer || st.alpha <= UNSEEN) return true;

    const { w, h, enter } = uiSpec(piece.kind);
    const [cw, ch] = enter === 'full' ? [W, H] : [w * side * k, h * side * k];
    ctx.save();
    // Letters grow and shrink without steps.
    ctx.textRendering = 'geometricPrecision';
    ctx.globalAlpha = st.alpha;
    // The whole layer is lifted, and grows from its middle.
    ctx.translate(W / 2, H / 2 + st.dy * ch);
    ctx.scale(st.scale, st.scale);
    ctx.translate(-W / 2, -H / 2);
    drawer.draw({
      ...now,
      ...{ ctx, W, H, cw, ch, rtl: st.rtl },
      x0: (W - cw) / 2,
      y0: (H - ch) / 2,
      th: Object.hasOwn(THEMES, piece.theme) ? THEMES[piece.theme] : THEMES.light,
      icon: (...drawn) => icon(ctx, ...drawn),
    });
    ctx.restore();
    return true;
  }
}
