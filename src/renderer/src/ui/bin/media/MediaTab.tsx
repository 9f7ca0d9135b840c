/** The project's media: importing it, its folders and its cards. Files from outside can be dropped anywhere on it. */

import { Cloud, FolderPlus, FolderTree, LoaderCircle } from 'lucide-react';
import { useState } from 'react';
import type { Asset, MediaFolder } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import {
  addMediaFolder,
  importWithDialog,
  moveAssetsToFolder,
  openLinkWindow,
  sortMediaByKind,
  useStore,
} from '#window/state/store.ts';
import { shortcutFor } from '../../commands.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { importFiles } from '../../parts/input/importFiles.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { SequenceCards } from '../../sequences/SequenceCards.tsx';
import { ASSET_MIME } from '../../timeline/drops.ts';
import { dropTarget } from '../dropTarget.ts';
import { AssetGrid, type BinItem } from './AssetGrid.tsx';
import { ComingSummary } from './Coming.tsx';
import { FolderBox } from './FolderBox.tsx';
import css from './MediaTab.module.css';
import { QuickTools } from './QuickTools.tsx';

const drops = dropTarget({
  Files: ({ files }) => importFiles([...files]),
  [ASSET_MIME]: (data) => moveAssetsToFolder([data.getData(ASSET_MIME)], null),
});

export function MediaTab() {
  const empty = useStore(({ project, arriving }) => !arriving.length && !Object.keys(project.assets).length);
  return (
    <div className={css.tab} {...drops}>
      <div className={css.sources}>
        <ImportCard />
        <LinkCard />
      </div>
      <ComingSummary />
      <div className={css.scroll}>
        <SequenceCards />
        {empty ? <Empty /> : <MediaList />}
      </div>
    </div>
  );
}

function ImportCard() {
  const t = useT();
  const importing = useStore((state) => state.importing);
  return (
    <button
      type="button"
      className={css.import}
      aria-busy={importing > 0}
      {...tip(t('import'), shortcutFor('import'))}
      onClick={importWithDialog}
    >
      {importing ? <LoaderCircle size={16} strokeWidth={1.75} /> : <FolderPlus size={16} strokeWidth={1.75} />}
      <b>{t(importing ? 'importing' : 'import')}</b>
      <span>{importing || t('importDropLine')}</span>
    </button>
  );
}

function LinkCard() {
  const t = useT();
  return (
    <button type="button" className={css.link} data-tip={t('linkShortLine')} onClick={() => openLinkWindow()}>
      <Cloud size={16} strokeWidth={1.75} />
      {t('linkShort')}
    </button>
  );
}

function Empty() {
  const t = useT();
  return (
    <button type="button" className={css.empty} onClick={importWithDialog}>
      <FolderPlus size={28} strokeWidth={1.5} />
      <b>{t('importHint')}</b>
      <span>{t('importSub')}</span>
    </button>
  );
}

/** The media in order. Files that are still being imported already have the places that they will keep. */
function withArriving(assets: Asset[], arriving: string[]): BinItem[] {
  if (!arriving.length) return assets;
  const assetByPath = new Map<string, Asset | null>(arriving.map((path) => [path, null]));
  const others = assets.filter((asset) => !assetByPath.has(asset.path) || !assetByPath.set(asset.path, asset));
  return [...others, ...[...assetByPath].map(([path, asset]) => asset ?? path)];
}

/** What is in each folder, and what is in none. */
function groupMedia(items: BinItem[], mediaFolders: MediaFolder[] = []) {
  const folders = mediaFolders.map((folder): { folder: MediaFolder; items: BinItem[] } => ({ folder, items: [] }));
  const inFolder = new Map(folders.map((group) => [group.folder.id, group.items]));
  const loose: BinItem[] = [];
  for (const item of items) (inFolder.get((typeof item === 'object' && item.folder) || '') ?? loose).push(item);
  return { folders, loose };
}

function MediaList() {
  const t = useT();
  const assets = useStore((state) => state.project.assets);
  const mediaFolders = useStore((state) => state.project.mediaFolders);
  const [naming, setNaming] = useState<string | null>(null);
  const arriving = useStore((state) => state.arriving);
  const { folders, loose } = groupMedia(withArriving(Object.values(assets), arriving), mediaFolders);
  return (
    <>
      <div className={css.tools}>
        <Button look="quiet" icon={FolderPlus} onClick={() => setNaming(addMediaFolder())}>
          {t('folderAdd')}
        </Button>
        <Button look="quiet" icon={FolderTree} hint={t('folderSortHint')} onClick={sortMediaByKind}>
          {t('folderSort')}
        </Button>
      </div>
      <QuickTools />
      {folders.map((group) => (
        <FolderBox key={group.folder.id} {...group} naming={naming === group.folder.id} onNaming={setNaming} />
      ))}
      {loose.length > 0 && <AssetGrid items={loose} />}
      {folders.length > 0 && <p className={css.note}>{t('folderDragHint')}</p>}
    </>
  );
}
