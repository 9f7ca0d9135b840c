/** A generated piece as a card of a gallery shows it. */

import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import { UiCanvas } from '#window/engine/pieces/UiCanvas.ts';
import type { ThumbScene } from '../../parts/pictures/thumbScene.ts';

/** Seconds, as all that follow: how long a card's clip is, and when it shows best what it is. */
const LENGTH = 3;
const STILL = 2.25;
/** What tells something over time takes longer. */
const LONGER: Partial<Record<PieceKind, number>> = { chatScreen: 6, notifs: 6, article: 6, chart: 4, post: 4 };
/** That the piece stays away before it comes again. */
const PAUSE = 0.6;

export function pieceClip({ kind }: Pick<UiPiece, 'kind'>): number {
  return LONGER[kind] ?? LENGTH;
}

export function pieceStill(piece: Pick<UiPiece, 'kind' | 'style'>): number {
  if (piece.style === 'countdown') return 1.2;
  if (piece.kind === 'bg') return 0.8;
  const length = pieceClip(piece);
  return length === LENGTH ? STILL : 0.78 * length;
}

/** Canvas pixels. */
const WIDTH = 300;
/** What fills the frame is shown on a phone's. */
const PHONE = { width: 180, height: 320 };

/** All cards are drawn with the same one: a picture is copied off it at once. */
let sharedCanvas: UiCanvas | null = null;

export function pieceScene(piece: UiPiece): ThumbScene {
  const { w, mx, enter } = uiSpec(piece.kind);
  const view = enter === 'full' ? PHONE : undefined;
  const side = view?.width ?? WIDTH / (w * mx);
  const length = pieceClip(piece);
  return {
    rest: pieceStill(piece),
    round: length + PAUSE,
    paint(context, t) {
      sharedCanvas ??= new UiCanvas();
      sharedCanvas.render(piece, t, length, side, view, Number.NaN);
      const { width, height } = sharedCanvas;
      // This clears it, too.
      Object.assign(context.canvas, { width, height });
      context.drawImage(sharedCanvas.canvas, 0, 0, width, height);
    },
  };
}
