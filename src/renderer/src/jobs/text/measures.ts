/**
 * Tells the store how to measure texts and layers, so that it can keep new ones inside the frame. Only the engine can
 * measure them.
 */

import { type Size, shorterSide } from '#shared/geometry.ts';
import type { UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import type { Clip, Project } from '#shared/project.ts';
import { CAPTION_MARGIN, type CaptionLayout, layOutCaption } from '#window/engine/caption/layout.ts';
import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { maxLineWidth } from '#window/engine/clipLayer/text.ts';
import { ICON_FILL } from '#window/engine/icons/IconCanvas.ts';
import { UiCanvas } from '#window/engine/pieces/UiCanvas.ts';
import { layOutText, textMargins } from '#window/engine/text/layout.ts';
import { lookPad } from '#window/engine/text/look.ts';
import { measureLayersBy, type Seen } from '#window/state/layers/frameChange.ts';
import { fitTextsBy } from '#window/state/store.ts';

/** Where the words of a caption are. Its layer is as wide for a short line as for a long one. */
function wordsIn({ width, height, pages }: CaptionLayout, fontSize: number): Seen {
  const words = pages.flatMap((page) => page.words);
  const left = Math.min(...words.map(({ x }) => x));
  const right = Math.max(...words.map(({ x, w }) => x + w));
  return { x: (left + right - width) / 2, width: right - left, height: height - 2 * CAPTION_MARGIN * fontSize };
}

/** A name is looked for in a small picture of its lower third: pixels for each pixel of the layer. */
const DETAIL = 0.25;

/** Kept, as the same piece is often measured for one frame after the other. */
let picture: UiCanvas | null = null;

/** Where a name is in its lower third: at the side where reading starts. */
function nameIn(piece: UiPiece, duration: number, view: Size): Pick<Seen, 'x' | 'width'> {
  picture ??= new UiCanvas();
  picture.render(piece, duration / 2, duration, shorterSide(view), view, Number.NaN, DETAIL);
  const { width, height } = picture.canvas;
  const pixels = picture.canvas.getContext('2d')!.getImageData(0, 0, width, height).data;
  let [first, last] = [width, 0];
  new Uint32Array(pixels.buffer).forEach((pixel, i) => {
    if (pixel === 0) return;
    first = Math.min(first, i % width);
    last = Math.max(last, (i % width) + 1);
  });
  // Beyond its own room there are only shadows.
  const room = width / uiSpec(piece.kind).mx;
  const [left, right] = [Math.max(first, (width - room) / 2), Math.min(last, (width + room) / 2)];
  return { x: (left + right - width) / 2 / DETAIL, width: Math.max(0, right - left) / DETAIL };
}

/** What is seen of a layer, without the room that its shadows and moves have. */
function seenIn(view: Project, clip: Clip): Seen {
  const { ui, icon, text, caption, glass, duration } = clip;
  if (text && caption?.words.length) return wordsIn(layOutCaption(clip, text, caption, view.width), text.fontSize);
  const { width, height } = sizeOf(view, clip);
  if (ui) {
    const { mx, my } = uiSpec(ui.kind);
    return { width: width / mx, height: height / my, ...(ui.kind === 'lower' && nameIn(ui, duration, view)) };
  }
  if (icon) return { width: ICON_FILL * width, height: ICON_FILL * height };
  if (!text || glass) return { width, height };
  // The box behind a text fills its margins.
  const margin = text.bgColor ? lookPad(text) : textMargins(text);
  return { width: width - 2 * margin.x, height: height - 2 * margin.y };
}

function sizeOf(view: Project, clip: Clip): Size {
  return layerSize(new Map(), view, clip);
}

export function provideMeasures(): void {
  measureLayersBy(sizeOf, seenIn);
  // New titles are at most as large as their longest word has room for.
  fitTextsBy((text, frame) => {
    const room = maxLineWidth(frame);
    return room / Math.max(...layOutText(text, room).lines.map(({ w }) => w));
  });
}
