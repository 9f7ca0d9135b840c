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
import { visiblePart } from '#window/engine/gl/visiblePart.ts';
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

/** Where a name is in its lower third: at the side where reading starts. */
function nameIn(piece: UiPiece, duration: number, view: Size): Pick<Seen, 'x' | 'width'> {
  const picture = new UiCanvas();
  picture.render(piece, duration / 2, duration, shorterSide(view), view, Number.NaN, 2);
  const { x, across } = visiblePart(picture.canvas);
  const end = 1 / uiSpec(piece.kind).mx;
  const [left, right] = [Math.max(-end, x - across), Math.min(end, x + across)];
  const half = picture.width / 2;
  return { x: (half * (left + right)) / 2, width: half * (right - left) };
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
