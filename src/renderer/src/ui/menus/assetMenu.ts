/** What a right click on a media file in the bin offers. */

import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';

function folderItems(assetId: string, t: Lookup): MenuItem[] {
  const { assets, mediaFolders = [] } = store.get().project;
  const asset = assets[assetId];
  if (!asset || !mediaFolders.length) return [];
  const others = mediaFolders.filter((folder) => folder.id !== asset.folder);
  return [
    'separator',
    ...others.map((folder) => ({
      label: `${t('folderMoveTo')} ${folder.name}`,
      run: () => store.moveAssetsToFolder([assetId], folder.id),
    })),
    ...(others.length < mediaFolders.length
      ? [{ label: t('folderMoveOut'), run: () => store.moveAssetsToFolder([assetId], null) }]
      : []),
  ];
}

export function assetMenuItems(assetId: string, t: Lookup): MenuItem[] {
  const asset = store.get().project.assets[assetId];
  const usable = !!asset && !asset.missing;
  return [
    { label: t('addToTimeline'), disabled: !usable, run: () => store.addAssetClip(assetId) },
    { label: t('insertHere'), disabled: !usable, run: () => store.addAssetClip(assetId, { insert: true }) },
    { label: t('quickCutMenu'), disabled: !store.cuttableAsset(assetId), run: () => store.openQuickCut(assetId) },
    {
      label: t('carouselWith'),
      disabled: !usable || asset.kind === 'audio',
      run: () => store.set({ carouselPick: { clipId: null, picked: [assetId] } }),
    },
    { label: t('openLocation'), disabled: !asset, run: () => asset && store.api.showInFolder(asset.path) },
    ...folderItems(assetId, t),
    'separator',
    { label: t('remove'), run: () => store.removeAsset(assetId) },
  ];
}
