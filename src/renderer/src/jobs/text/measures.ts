/**
 * Tells the store how to measure texts and layers, so that it can keep new ones inside the frame. Only the engine can
 * measure them.
 */

import type { Size } from '#shared/geometry.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import type { Clip } from '#shared/project.ts';
import { CAPTION_MARGIN } from '#window/engine/caption/layout.ts';
import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { maxLineWidth } from '#window/engine/clipLayer/text.ts';
import { layOutText, textMargins } from '#window/engine/text/layout.ts';
import { measureLayersBy } from '#window/state/layers/frameChange.ts';
import { fitTextsBy } from '#window/state/store.ts';

/** What is seen of a layer of that size, without the room that its shadows and moves have. */
function seenSize({ width, height }: Size, { ui, text, caption, glass }: Clip): Size {
  if (ui) {
    const { mx, my } = uiSpec(ui.kind);
    return { width: width / mx, height: height / my };
  }
  if (!text || glass) return { width, height };
  const around = CAPTION_MARGIN * text.fontSize;
  const margin = caption ? { x: around, y: around } : textMargins(text);
  return { width: width - 2 * margin.x, height: height - 2 * margin.y };
}

export function provideMeasures(): void {
  measureLayersBy((view, clip) => layerSize(new Map(), view, clip), seenSize);
  // New titles are at most as large as their longest word has room for.
  fitTextsBy((text, frame) => {
    const room = maxLineWidth(frame);
    return room / Math.max(...layOutText(text, room).lines.map(({ w }) => w));
  });
}
