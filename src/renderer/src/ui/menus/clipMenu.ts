/** What a right click on a clip offers, on the timeline and on the viewer. */

import type { MouseEvent } from 'react';
import type { Clip } from '#shared/project.ts';
import { clipEnd, TOUCH } from '#shared/timeline/tracks.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { clipLabel } from '../parts/clipNames.ts';
import { lineItems } from './lineItems.ts';
import { menuItems } from './menuItems.ts';

export function clipMenuItems(clip: Clip, t: Lookup): MenuItem[] {
  const { project, playhead } = store.get();
  const asset = project.assets[clip.assetId ?? ''];
  const elsewhere = { disabled: playhead <= clip.start + TOUCH || playhead >= clipEnd(clip) - TOUCH };
  const later = { tag: t('soon'), disabled: true };
  const { nest } = clip;
  return menuItems(
    [
      'copy',
      'cut',
      'copyAttrs',
      'pasteAttrs',
      'delete',
      'separator',
      ['split', elsewhere],
      ['deleteLeft', elsewhere],
      ['deleteRight', elsewhere],
      'duplicate',
      { label: t('libSave'), disabled: !!nest, run: () => store.nameForLibrary(clipLabel(clip, t)) },
      { label: t('staggerMenu'), disabled: store.get().selection.length < 2, run: store.openStagger },
      { label: t('cleanCutMenu'), disabled: !store.talks(clip), run: () => store.openCleanCut(clip.id) },
      {
        label: t('autoCapMenu'),
        disabled: !!nest || (clip.kind !== 'video' && clip.kind !== 'audio'),
        run: store.openAutoCaption,
      },
      ...lineItems(clip, elsewhere.disabled, t),
      'separator',
      'mirror',
      'rotate90',
      { label: t('freeze'), ...later },
      { label: t('reverse'), ...later },
      { label: t('crop'), ...later },
      'separator',
      ['extractAudio', { label: t(clip.detached ? 'restoreAudio' : 'extractAudio') }],
      'smoothCuts',
      ['deactivate', { label: t(clip.disabled ? 'activate' : 'deactivate') }],
      'nest',
      ...(nest ? [{ label: t('openNested'), run: () => store.openSequence(nest.seqId) }] : []),
      'separator',
      { label: t('openLocation'), disabled: !asset, run: () => asset && store.api.showInFolder(asset.path) },
    ],
    t,
  );
}

/** A right click on a clip picks it, unless it is picked among others. */
export function openClipMenu(event: MouseEvent, clip: Clip, t: Lookup): void {
  event.preventDefault();
  event.stopPropagation();
  // The commands in the menu, and their keys, are for clips: so no keyframes stay picked.
  store.set({ keySel: null });
  if (!store.get().selection.includes(clip.id)) store.selectWhole(clip.id);
  store.openMenu(event.clientX, event.clientY, clipMenuItems(clip, t));
}
