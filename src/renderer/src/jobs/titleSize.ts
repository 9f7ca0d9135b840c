/** Measures words for the store: new titles are at most as large as their longest word has room for. */

import { lineWidth } from '#window/engine/clipLayer/text.ts';
import { layOut } from '#window/engine/text/layout.ts';
import { fitTextsBy } from '#window/state/store.ts';

export function keepTitlesInFrame(): void {
  fitTextsBy((text, frame) => {
    const room = lineWidth(frame);
    return room / Math.max(...layOut(text, room).lines.map(({ w }) => w));
  });
}
