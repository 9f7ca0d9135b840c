/** What a right click on an empty stretch of the timeline offers. */

import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { type MenuRow, menuItems } from './menuItems.ts';

export function timelineMenuItems(t: Lookup, trackId?: string, time = 0): MenuItem[] {
  const gaps: MenuRow[] = trackId
    ? [
        {
          label: t('closeGap'),
          disabled: !store.gapToClose(trackId, time),
          run: () => store.closeGapAt(trackId, time),
        },
        { label: t('closeGaps'), run: () => store.closeGaps(trackId) },
        'separator',
      ]
    : [];
  return menuItems([...gaps, 'paste', 'splitAll', 'addMarker', 'separator', 'selectAll', 'fitTimeline'], t);
}
