/** What a right click on a sequence offers, on its tab and on its card. */

import { nestedIn, seqOrder } from '#shared/timeline/sequences.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';

export function sequenceMenu(id: string, where: 'tab' | 'bin', t: Lookup): MenuItem[] {
  const { project } = store.get();
  const used = nestedIn(project, id).length > 0;
  return [
    { label: t('seqOpen'), disabled: id === project.seqId, run: () => store.openSequence(id) },
    ...(where === 'bin'
      ? [{ label: t('seqInsert'), disabled: !store.canNest(id), run: () => store.addNestClip(id) }]
      : []),
    { label: t('seqRename'), run: () => store.set({ renaming: { id, where } }) },
    { label: t('seqDuplicate'), run: () => store.duplicateSequence(id) },
    ...(where === 'tab'
      ? [{ label: t('seqClose'), disabled: project.openTabs.length < 2, run: () => store.closeSequenceTab(id) }]
      : []),
    'separator',
    {
      label: t('seqDelete'),
      disabled: used || seqOrder(project).length < 2,
      ...(used && { tag: t('seqUsed') }),
      run: () => store.deleteSequence(id),
    },
  ];
}
