/** What the menu of a clip offers for a line of speech: cutting it at the playhead, and joining it with others. */

import type { Clip } from '#shared/project.ts';
import { isLine, joinableLines, splitIndexAt } from '#shared/text/lines.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import { get, mergeLines, mergeWithNeighbour, neighbourLine, splitLine } from '#window/state/store.ts';

/** `elsewhere`: the playhead is not inside the clip. */
export function lineItems(clip: Clip, elsewhere: boolean, t: Lookup): MenuItem[] {
  if (!isLine(clip)) return [];
  const { project, playhead, selection } = get();
  const at = elsewhere ? 0 : splitIndexAt(clip, playhead);
  const joinsPicked = selection.includes(clip.id) && joinableLines(project, selection).length > 0;
  return [
    { label: t('lineSplitHere'), disabled: at === 0, run: () => splitLine(clip.id, at) },
    joinsPicked
      ? { label: t('lineMerge'), run: () => mergeLines(selection) }
      : {
          label: t('lineMergeNext'),
          disabled: !neighbourLine(project, clip.id, 1),
          run: () => mergeWithNeighbour(clip.id, 1),
        },
  ];
}
