/** Paints a motion-graphics piece on a canvas of its own, and paints it again only when it has changed. */

import type { Size } from '#shared/geometry.ts';
import type { UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import { uiState } from '#shared/pieces/state.ts';
import { clearSurface, newSurface, type Surface } from '../drawing/surface.ts';
import { LastLook } from '../LastLook.ts';
import { drawerOf, type PieceDrawer } from './drawers.ts';
import { type MgKit, type PieceMoment, strokeIcon } from './drawing.ts';
import { THEMES } from './themes.ts';

/**
 * Returns the size of a piece's layer in a frame whose shorter side is `side`. `view` is the frame, for backgrounds.
 */
export function uiSize({ kind }: Pick<UiPiece, 'kind'>, side: number, view?: Size): Size {
  const { w, h, mx, my, enter } = uiSpec(kind);
  const even = (length: number) => Math.max(32, 2 * Math.round(length / 2));
  if (enter === 'full') return { width: even(view?.width ?? side), height: even(view?.height ?? side) };
  return { width: even(w * side * mx), height: even(h * side * my) };
}

type Unpainted = Omit<MgKit, 'ctx' | 'icon'>;

/** With less opacity than this, nothing is drawn. */
const UNSEEN = 0.002;

export class UiCanvas {
  /** The size of the layer. The canvas can have more or fewer pixels. */
  width = 2;
  height = 2;
  private readonly ctx = newSurface();
  private readonly look = new LastLook();
  private ground: Surface | null = null;
  private readonly groundLook = new LastLook();

  get canvas(): HTMLCanvasElement {
    return this.ctx.canvas;
  }

  /**
   * Draws the piece `local` seconds after its clip's start. Returns whether the picture has changed. `at` is the
   * timeline second whose sound a sound wave shows; with NaN it shows a made-up one. `detail` is the number of canvas
   * pixels for each pixel of the layer.
   */
  render(piece: UiPiece, local: number, duration: number, side: number, view?: Size, at = local, detail = 1): boolean {
    const st = uiState(piece, local, duration);
    const now: PieceMoment = { piece, st, local, duration, at };
    const drawer = drawerOf(piece.kind);
    const size = uiSize(piece, side, view);
    const k = detail * (drawer?.detail?.(piece) ?? 1);
    const moment = drawer?.moment ? drawer.moment(now) : Math.round(60 * local);
    const steps = Object.values(st).map((value) => (typeof value === 'number' ? Math.round(1000 * value) : value));
    if (!this.look.changes(piece, duration, side, size, k, steps, st.alpha > 0 && moment)) return false;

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
    const kit: Unpainted = {
      ...now,
      ...{ W, H, cw, ch, rtl: st.rtl },
      x0: (W - cw) / 2,
      y0: (H - ch) / 2,
      th: Object.hasOwn(THEMES, piece.theme) ? THEMES[piece.theme] : THEMES.light,
    };
    ctx.save();
    ctx.globalAlpha = st.alpha;
    // The whole layer moves up, and grows from its centre.
    ctx.translate(W / 2, H / 2 + st.dy * ch);
    ctx.scale(st.scale, st.scale);
    ctx.translate(-W / 2, -H / 2);
    if (drawer.ground) ctx.drawImage(this.groundOf(drawer.ground, kit), 0, 0);
    paintOn(ctx, drawer.draw, kit);
    ctx.restore();
    return true;
  }

  /** Returns the still background of a piece. It is painted again only when the piece or its size has changed. */
  private groundOf(paint: PieceDrawer['draw'], kit: Unpainted): HTMLCanvasElement {
    const { piece, W, H, cw, ch } = kit;
    this.ground ??= newSurface();
    if (this.groundLook.changes(piece, W, H, cw, ch)) {
      clearSurface(this.ground, { width: W, height: H });
      paintOn(this.ground, paint, kit);
    }
    return this.ground.canvas;
  }
}

function paintOn(ctx: Surface, paint: PieceDrawer['draw'], kit: Unpainted): void {
  // Otherwise letters change their size in steps.
  ctx.textRendering = 'geometricPrecision';
  paint({ ...kit, ctx, icon: (...drawn) => strokeIcon(ctx, ...drawn) });
}
