/** A generated piece as a card of a gallery shows it. */

import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import { UiCanvas } from '#window/engine/pieces/UiCanvas.ts';
import type { ThumbScene } from '../../parts/pictures/thumbScene.ts';

/** In seconds, like the constants below: the length of a card's clip, and the moment that a still card shows. */
const LENGTH = 3;
const STILL = 2.25;
/** Kinds that need more time. */
const LONGER: Partial<Record<PieceKind, number>> = { chatScreen: 6, notifs: 6, article: 6, chart: 4, post: 4 };
/** The pause before the piece plays again. */
const PAUSE = 0.6;

function pieceClip({ kind }: Pick<UiPiece, 'kind'>): number {
  return LONGER[kind] ?? LENGTH;
}

function pieceStill(piece: Pick<UiPiece, 'kind' | 'style'>): number {
  if (piece.style === 'countdown') return 1.2;
  if (piece.kind === 'bg') return 0.8;
  const length = pieceClip(piece);
  return length === LENGTH ? STILL : 0.78 * length;
}

/** Canvas pixels. */
const WIDTH = 300;
/** Pieces that fill the frame are drawn on an upright one. */
const PHONE = { width: 180, height: 320 };

/** One canvas for all cards: each copies its picture at once. */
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
      // Setting the size also clears the canvas.
      Object.assign(context.canvas, { width, height });
      context.drawImage(sharedCanvas.canvas, 0, 0, width, height);
    },
  };
}
