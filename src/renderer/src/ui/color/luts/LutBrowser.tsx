/** The colour tab of the bin: the node board, and every look and LUT there is to put on the picture. */

import { ChevronDown, FolderInput, FolderPlus, Layers, RefreshCw, Search, X } from 'lucide-react';
import { startTransition, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flag, map } from '#shared/shape.ts';
import { fileLutId, forgetLut, retryFailedLuts } from '#window/engine/loaded/luts.ts';
import { useT } from '#window/i18n/index.ts';
import { storedJson } from '#window/state/storage.ts';
import {
  addAdjustmentClip,
  addLutFolder,
  api,
  importLutFiles,
  reasonOf,
  refreshLuts,
  removeLutFolder,
  scanLutLibrary,
  useStore,
} from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { type Chip, Chips } from '../../parts/controls/Chips.tsx';
import { splitInBlocks, useNear } from '../../parts/lists/near.ts';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { NodeBoard } from '../board/NodeBoard.tsx';
import { RefusedLuts } from '../RefusedLuts.tsx';
import { followFrame } from './cardPictures.ts';
import css from './LutBrowser.module.css';
import { LutCard } from './LutCard.tsx';
import {
  favouriteSection,
  type LutFilter,
  type LutItem,
  type LutSection,
  lutSections,
  shownSections,
} from './lutSections.ts';
import { useColumns } from './useColumns.ts';

export function LutBrowser() {
  const browser = useRef<HTMLDivElement>(null);
  const [list, setList] = useState<Element | null>(null);
  // In a transition: the node board is shown at once, and the library follows.
  useEffect(() => startTransition(() => setList(browser.current)), []);
  useEffect(followFrame, []);
  return (
    <div ref={browser} className={css.browser}>
      <NodeBoard />
      {list && <Library list={list} />}
    </div>
  );
}

/** Which sections the user has opened or closed. */
const keptLutSections = storedJson('zaverel.lutSections', map(flag));

/** A card's least width and its height, and the space between two, in pixels. */
const CARD = { width: 88, height: 78 };
const GAP = 8;
/** How many rows are mounted and unmounted together. */
const ROWS = 5;

function Library({ list }: { list: Element }) {
  const t = useT();
  const sections = useSections();
  const favs = useStore((state) => state.lutFavs);
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<LutFilter>('all');
  const [opened, setOpened] = useState(() => keptLutSections.read() ?? {});
  const { problem, attempt } = useAttempts();
  const [refused, setRefused] = useState<string[]>([]);
  const library = useRef<HTMLDivElement>(null);
  const columns = useColumns(library, CARD.width, GAP);

  const remove = useCallback(
    (path: string) =>
      attempt(async () => {
        await api.deleteLut(path);
        forgetLut(fileLutId(path));
        await refreshLuts();
      }),
    [attempt],
  );
  const favourites = favouriteSection(sections, favs, t('favourites'));
  const shown = shownSections(sections, filter, search, favourites);
  const count = sections.reduce((sum, { items }) => sum + items.length, 0);
  const marked = new Set(favs);
  return (
    <div ref={library} className={css.library}>
      <div className={css.find}>
        <Button
          icon={Layers}
          hint={t('adjustHint')}
          aria-label={t('addAdjustment')}
          onClick={() => addAdjustmentClip()}
        >
          <span>{t('addAdjustment')}</span>
        </Button>
        <SearchBox count={count} search={search} onSearch={setSearch} />
        <Filters sections={sections} filter={filter} onFilter={setFilter} />
        <Tools attempt={attempt} onRefused={setRefused} />
      </div>
      {refused.length > 0 && <RefusedLuts names={refused} />}
      {problem !== null && <Alert hint={problem}>{t('lutFilesFailed')}</Alert>}
      {shown.length === 0 && <Note>{t('noLutsFound')}</Note>}
      {shown.map((section) => {
        const isOpen = search.trim() !== '' || filter === 'fav' || (opened[section.id] ?? !section.startClosed);
        const toggle = () => {
          const next = { ...opened, [section.id]: !isOpen };
          keptLutSections.write(next);
          setOpened(next);
        };
        return (
          <section key={section.id}>
            <Head section={section} isOpen={isOpen} onToggle={toggle} attempt={attempt} />
            {isOpen && section.items.length === 0 && (
              <Note>{t(section.filter === 'fav' ? 'noFavourites' : 'noLutsYet')}</Note>
            )}
            {isOpen &&
              splitInBlocks(section.items, ROWS * columns).map((items) => (
                <Block
                  key={items[0]!.id}
                  list={list}
                  items={items}
                  columns={columns}
                  marked={marked}
                  onDelete={remove}
                />
              ))}
          </section>
        );
      })}
    </div>
  );
}

function useSections(): LutSection[] {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const own = useStore((state) => state.userLuts);
  const library = useStore((state) => state.lutLibrary);
  return useMemo(() => lutSections(lang, t, own, library), [lang, t, own, library]);
}

type Attempt = (action: () => Promise<unknown>) => void;

/** Runs what may fail in the host, and keeps the message of the last error. */
function useAttempts(): { problem: string | null; attempt: Attempt } {
  const [problem, setProblem] = useState<string | null>(null);
  const attempt = useCallback<Attempt>((action) => {
    setProblem(null);
    action().catch((error) => setProblem(reasonOf(error)));
  }, []);
  return { problem, attempt };
}

type SearchBoxProps = { count: number; search: string; onSearch: (text: string) => void };

function SearchBox({ count, search, onSearch }: SearchBoxProps) {
  const t = useT();
  const label = `${t('searchLuts')} (${count})`;
  return (
    <div className={css.search}>
      <Search size={14} />
      <input
        type="text"
        // While it is empty, its placeholder has the interface's direction.
        dir={search ? 'auto' : undefined}
        aria-label={label}
        placeholder={label}
        value={search}
        onChange={({ currentTarget }) => {
          // Scrolls the results into view, which a low pane would hide.
          currentTarget.scrollIntoView();
          onSearch(currentTarget.value);
        }}
      />
      {search && <IconButton small icon={X} label={t('clearSearch')} onClick={() => onSearch('')} />}
    </div>
  );
}

type FiltersProps = { sections: LutSection[]; filter: LutFilter; onFilter: (filter: LutFilter) => void };

function Filters({ sections, filter, onFilter }: FiltersProps) {
  const t = useT();
  const chips: Chip<LutFilter>[] = [
    { value: 'all', label: t('all') },
    { value: 'fav', label: '★', hint: t('favourites') },
    { value: 'zaverel', label: t('appName') },
    { value: 'mine', label: t('myLuts') },
    { value: 'folder', label: t('lutFolders') },
    { value: 'premiere', label: 'Premiere' },
    { value: 'photoshop', label: 'Photoshop' },
    { value: 'resolve', label: 'Resolve' },
  ];
  const isOffered = ({ value }: Chip<LutFilter>) =>
    ['all', 'fav', 'mine'].includes(value) || sections.some((each) => each.filter === value && each.items.length > 0);
  return <Chips label={t('looks')} chips={chips.filter(isOffered)} value={filter} onChange={onFilter} />;
}

type ToolsProps = { attempt: Attempt; onRefused: (names: string[]) => void };

function Tools({ attempt, onRefused }: ToolsProps) {
  const t = useT();
  const scanning = useStore((state) => state.lutScanning);
  const rescan = async () => {
    retryFailedLuts();
    await Promise.all([refreshLuts(), scanLutLibrary()]);
  };
  const importFiles = () => {
    onRefused([]);
    return importLutFiles(onRefused);
  };
  return (
    <div className={css.tools}>
      <IconButton
        small
        icon={FolderInput}
        label={t('importLut')}
        data-tip={t('importLutHint')}
        onClick={() => attempt(importFiles)}
      />
      <IconButton
        small
        icon={FolderPlus}
        label={t('addLutFolder')}
        data-tip={t('addLutFolderHint')}
        onClick={() => attempt(addLutFolder)}
      />
      <IconButton
        small
        icon={RefreshCw}
        label={t('rescanLuts')}
        aria-busy={scanning}
        disabled={scanning}
        onClick={() => attempt(rescan)}
      />
    </div>
  );
}

type HeadProps = { section: LutSection; isOpen: boolean; onToggle: () => void; attempt: Attempt };

function Head({ section: { title, items, folder, removable }, isOpen, onToggle, attempt }: HeadProps) {
  const t = useT();
  return (
    <header className={css.head}>
      <button type="button" aria-expanded={isOpen} data-tip={folder} onClick={onToggle}>
        <ChevronDown size={14} />
        <b dir="auto">{title}</b>
        <span>{items.length}</span>
      </button>
      {removable && folder !== undefined && (
        <IconButton
          small
          icon={X}
          label={t('removeLutFolder')}
          onClick={() => attempt(() => removeLutFolder(folder))}
        />
      )}
    </header>
  );
}

type BlockProps = {
  list: Element;
  items: LutItem[];
  columns: number;
  marked: ReadonlySet<string>;
  onDelete: (path: string) => void;
};

/** Some rows of cards, mounted only while they are near the view. */
function Block({ list, items, columns, marked, onDelete }: BlockProps) {
  const block = useRef<HTMLDivElement>(null);
  const near = useNear(block, list);
  const rows = Math.ceil(items.length / columns);
  return (
    <div
      ref={block}
      className={css.block}
      style={{
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        height: rows * (CARD.height + GAP) - GAP,
        gap: GAP,
      }}
    >
      {near &&
        items.map((item) => (
          <LutCard key={item.id} item={item} isFavourite={marked.has(item.id)} onDelete={onDelete} />
        ))}
    </div>
  );
}
