/** The clips that the user keeps for every project, and their looks. */

import { Bookmark, Star } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useT } from '#window/i18n/index.ts';
import { saveToLibrary } from '#window/jobs/saveToLibrary.ts';
import { type EditorState, get, loadLibrary, set, storableClips, useLibrary, useStore } from '#window/state/store.ts';
import { ChainCards } from '../../color/looks/ChainCards.tsx';
import { clipLabel } from '../../parts/clipNames.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Naming } from '../../parts/controls/Naming.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { ItemCard } from './ItemCard.tsx';
import css from './Mine.module.css';

export function ItemsPane() {
  const t = useT();
  const { items, loaded } = useLibrary();
  const [search, setSearch] = useState('');
  const [onlyFavs, setOnlyFavs] = useState(false);
  useEffect(() => {
    loadLibrary();
  }, []);
  const words = search.trim().toLowerCase();
  const shown = items.filter((item) => (item.fav || !onlyFavs) && item.name.toLowerCase().includes(words));
  return (
    <div className={css.pane}>
      <SavePicked />
      <NestsStay />
      {items.length > 0 && (
        <div className={css.search}>
          <input
            type="search"
            dir={search ? 'auto' : undefined}
            aria-label={t('libSearch')}
            placeholder={t('libSearch')}
            value={search}
            onChange={(event) => setSearch(event.currentTarget.value)}
          />
          <IconButton icon={Star} label={t('favourites')} active={onlyFavs} onClick={() => setOnlyFavs(!onlyFavs)} />
        </div>
      )}
      {loaded && shown.length === 0 && <Note>{t(items.length > 0 ? 'libNothing' : 'libEmpty')}</Note>}
      {shown.length > 0 && (
        <ul className={css.grid}>
          {shown.map((item) => (
            <ItemCard key={item.id} item={item} />
          ))}
        </ul>
      )}
      <ChainCards />
    </div>
  );
}

function picksNest({ selection, project }: EditorState): boolean {
  return selection.some((id) => project.clips[id]?.nest);
}

/** Says that picked nested sequences can't be saved in the library. */
function NestsStay() {
  const t = useT();
  return useStore(picksNest) && <Note>{t('nestsNotKept')}</Note>;
}

function SavePicked() {
  const t = useT();
  const picked = useStore(
    useShallow(({ selection, project }) => storableClips(selection, project).map(({ id }) => id)),
  );
  const hasNests = useStore(picksNest);
  const proposed = useStore((state) => state.libraryNaming);
  /** What is being named, with the name that is proposed. */
  const [named, setNamed] = useState<{ ids: string[]; proposed: string } | null>(null);
  useEffect(() => {
    if (proposed === null) return;
    setNamed({ ids: storableClips(get().selection).map(({ id }) => id), proposed });
    set({ libraryNaming: null });
  }, [proposed]);

  if (named)
    return (
      <Naming
        key={named.ids.join()}
        hasCross
        label={t('libName')}
        proposed={named.proposed}
        onSave={(name) => saveToLibrary(name, named.ids)}
        onLeave={() => setNamed(null)}
      />
    );
  if (picked.length === 0) return hasNests ? null : <Note>{t('libSaveHint')}</Note>;
  return (
    <Button
      icon={Bookmark}
      onClick={() => {
        const first = get().project.clips[picked[0]!];
        setNamed({ ids: picked, proposed: first ? clipLabel(first, t) : '' });
      }}
    >
      {t('libSave')} {picked.length > 1 && <span className="ltr">({picked.length})</span>}
    </Button>
  );
}
