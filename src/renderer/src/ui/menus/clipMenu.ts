/** What a right click on a clip offers, on the timeline and on the viewer. */

import type { MouseEvent } from 'react';
import type { Clip } from '#shared/project.ts';
import { clipEnd, TOUCH } from '#shared/tracks.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';

const { get, set } = store;

const SOFT_CUT = 0.02;

/** Moves the picked clips into a sequence of their own and offers its name for typing. */
function nestAndName(): void {
  const id = store.nestSelection();
  if (id) set({ binTab: 'media', renaming: { id, where: 'bin' } });
}

function clipMenuItems(clip: Clip, t: Lookup): MenuItem[] {
  const { project, playhead, selection } = get();
  const asset = clip.assetId ? project.assets[clip.assetId] : undefined;
  const picked = selection.includes(clip.id) ? selection : [clip.id];
  const under = playhead > clip.start + TOUCH && playhead < clipEnd(clip) - TOUCH;
  const sound = clip.kind === 'audio';
  const heard = (clip.kind === 'video' || sound) && !!asset?.hasAudio;
  const nest = clip.nest;

  return [
    { label: t('copy'), shortcut: shortcutFor('copy'), run: store.copySelection },
    { label: t('cut'), shortcut: shortcutFor('cut'), run: store.cutSelection },
    { label: t('copyAttrs'), shortcut: shortcutFor('copyAttrs'), run: store.copyAttributes },
    {
      label: t('pasteAttrs'),
      shortcut: shortcutFor('pasteAttrs'),
      disabled: !store.hasAttributes(),
      run: store.pasteAttributes,
    },
    { label: t('delete'), shortcut: shortcutFor('delete'), run: () => store.deleteSelection() },
    'separator',
    { label: t('split'), shortcut: shortcutFor('split'), disabled: !under, run: () => store.splitAtPlayhead() },
    {
      label: t('deleteLeft'),
      shortcut: shortcutFor('deleteLeft'),
      disabled: !under,
      run: () => store.trimToPlayhead('left'),
    },
    {
      label: t('deleteRight'),
      shortcut: shortcutFor('deleteRight'),
      disabled: !under,
      run: () => store.trimToPlayhead('right'),
    },
    { label: t('duplicate'), shortcut: shortcutFor('duplicate'), run: store.duplicateSelection },
    'separator',
    { label: t('mirror'), disabled: sound, run: store.mirrorSelection },
    { label: t('rotate90'), disabled: sound, run: store.rotateSelection },
    { label: t('freeze'), tag: t('soon'), disabled: true },
    { label: t('reverse'), tag: t('soon'), disabled: true },
    { label: t('crop'), tag: t('soon'), disabled: true },
    'separator',
    {
      label: t(clip.detached ? 'restoreAudio' : 'extractAudio'),
      shortcut: shortcutFor('extractAudio'),
      disabled: clip.kind !== 'video' || !asset?.hasAudio,
      run: store.toggleDetachAudio,
    },
    { label: t('smoothCuts'), disabled: !heard, run: () => store.smoothCuts(picked, SOFT_CUT) },
    {
      label: t(clip.disabled ? 'activate' : 'deactivate'),
      shortcut: shortcutFor('deactivate'),
      run: store.toggleDisabled,
    },
    { label: t('nest'), run: nestAndName },
    ...(nest ? [{ label: t('openNested'), run: () => store.openSequence(nest.seqId) }] : []),
    'separator',
    { label: t('openLocation'), disabled: !asset, run: () => asset && store.api.showInFolder(asset.path) },
  ];
}

/** A right click on a clip picks it, unless it is picked among others. */
export function openClipMenu(event: MouseEvent, clip: Clip, t: Lookup): void {
  event.preventDefault();
  event.stopPropagation();
  if (!get().selection.includes(clip.id)) store.select([clip.id]);
  store.openMenu(event.clientX, event.clientY, clipMenuItems(clip, t));
}
