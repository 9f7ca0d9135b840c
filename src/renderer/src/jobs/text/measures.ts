/**
 * Tells the store how to measure texts and layers, so that it can keep new ones inside the frame. Only the engine can
 * measure them.
 */

import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { maxLineWidth } from '#window/engine/clipLayer/text.ts';
import { layOutText } from '#window/engine/text/layout.ts';
import { measureLayersBy } from '#window/state/layers/frameChange.ts';
import { fitTextsBy } from '#window/state/store.ts';

export function provideMeasures(): void {
  measureLayersBy((view, clip) => layerSize(new Map(), view, clip));
  // New titles are at most as large as their longest word has room for.
  fitTextsBy((text, frame) => {
    const room = maxLineWidth(frame);
    return room / Math.max(...layOutText(text, room).lines.map(({ w }) => w));
  });
}
