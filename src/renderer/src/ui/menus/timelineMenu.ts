/** What a right click on an empty stretch of the timeline offers. */

import { gapAt } from '#shared/tracks.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { fitTimeline, shortcutFor } from '../commands.ts';

export function timelineMenuItems(t: Lookup, trackId?: string, time = 0): MenuItem[] {
  const gaps: MenuItem[] = trackId
    ? [
        {
          label: t('closeGap'),
          disabled: !gapAt(store.get().project, trackId, time),
          run: () => store.closeGapAt(trackId, time),
        },
        { label: t('closeGaps'), run: () => store.closeGaps(trackId) },
        'separator',
      ]
    : [];
  return [
    ...gaps,
    { label: t('paste'), shortcut: shortcutFor('paste'), run: store.paste },
    { label: t('splitAll'), shortcut: shortcutFor('splitAll'), run: () => store.splitAtPlayhead(true) },
    { label: t('addMarker'), shortcut: shortcutFor('addMarker'), run: store.toggleMarker },
    'separator',
    { label: t('selectAll'), shortcut: shortcutFor('selectAll'), run: store.selectAll },
    { label: t('fitTimeline'), shortcut: shortcutFor('fitTimeline'), run: fitTimeline },
  ];
}
