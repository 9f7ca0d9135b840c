/**
 * Tells the store how to measure texts and layers, so that it can keep new ones inside the frame. Only the engine can
 * measure them.
 */

import type { Size } from '#shared/geometry.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import type { Clip, Project } from '#shared/project.ts';
import { layOutCaption } from '#window/engine/caption/layout.ts';
import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { maxLineWidth } from '#window/engine/clipLayer/text.ts';
import { ICON_FILL } from '#window/engine/icons/IconCanvas.ts';
import { lowerPlace } from '#window/engine/pieces/lower.ts';
import { layOutText, textMargins } from '#window/engine/text/layout.ts';
import { lookPad } from '#window/engine/text/look.ts';
import { measureLayersBy, type Seen } from '#window/state/layers/frameChange.ts';
import { fitTextsBy } from '#window/state/store.ts';

/** What is seen of a layer, without the room that its shadows and moves have. */
function seenIn(view: Project, clip: Clip): Seen {
  const { ui, icon, text, caption, glass } = clip;
  // The layer of a caption is as wide for a short line as for a long one.
  if (text && caption?.words.length) return layOutCaption(clip, text, caption, view.width).said;
  const { width, height } = sizeOf(view, clip);
  if (ui) {
    const { mx, my } = uiSpec(ui.kind);
    if (ui.kind !== 'lower') return { width: width / mx, height: height / my };
    const name = lowerPlace(ui);
    return { x: (name.x * width) / mx, width: (name.width * width) / mx, height: height / my };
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
