/** Choosing a font among those that the computer has, each shown in its own letters. */

import { ChevronDown, Search, Star } from 'lucide-react';
import { type KeyboardEvent, useCallback, useDeferredValue, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { FREE_FONTS, familyList, hasArabic, installed, loadLocalFamilies, SYSTEM_FONTS } from '#window/engine/fonts.ts';
import { useDir, useT } from '#window/i18n/index.ts';
import { fontUsed, toggleFontFav, useStore } from '#window/state/store.ts';
import { useFocusReturn } from '../input/focusReturn.ts';
import { LongList } from '../lists/LongList.tsx';
import { drawWhenSeen } from '../pictures/drawWhenSeen.ts';
import { IconButton } from './Button.tsx';
import { Chips } from './Chips.tsx';
import css from './FontPicker.module.css';

const SYSTEM = 'system-ui';

type FontPickerProps = {
  value: string;
  onChange: (family: string) => void;
  name?: string;
  /** The name of the choice '', where a font can be left out. */
  same?: string;
  /** Groups the fonts by where they come from. */
  byOrigin?: boolean;
};

export function FontPicker({ value, onChange, name = 'font', same = '', byOrigin = false }: FontPickerProps) {
  const t = useT();
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = useCallback(() => setOpen(false), []);
  const shown = value === SYSTEM ? t('systemFont') : value || same;
  // Measured ahead of time: otherwise the list would open late.
  useEffect(() => measureIdly(READY, installed), []);
  return (
    <>
      <button
        ref={button}
        type="button"
        name={name}
        className={css.button}
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-label={`${t('font')}: ${shown}`}
        onClick={() => setOpen(!open)}
      >
        <bdi style={{ fontFamily: familyList(value) }}>{shown}</bdi>
        <ChevronDown size={14} />
      </button>
      {open &&
        button.current &&
        createPortal(
          <FontList
            value={value}
            same={same}
            byOrigin={byOrigin}
            button={button.current}
            onPick={(family) => {
              if (family) fontUsed(family);
              onChange(family);
              close();
            }}
            onClose={close}
          />,
          document.body,
        )}
    </>
  );
}

const READY = [...FREE_FONTS, ...SYSTEM_FONTS];

/** Every font on offer: the ready ones that are there first, then all others of the computer. */
function useFamilies(): string[] {
  const [ready] = useState(() => READY.filter(installed));
  const [families, setFamilies] = useState(ready);
  useEffect(() => {
    let wanted = true;
    loadLocalFamilies().then((local) => {
      if (wanted && local.length > 0) setFamilies([...new Set([...ready, ...local])]);
    });
    return () => {
      wanted = false;
    };
  }, [ready]);
  return families;
}

/** Milliseconds of an idle moment that are left to others. */
const SPARE = 4;

/**
 * Calls `measure`, which keeps its answers, for all families, in idle moments. `tell` gets the number that is done.
 * Returns a function that cancels the rest.
 */
function measureIdly(
  families: readonly string[],
  measure: (family: string) => boolean,
  tell?: (done: number) => void,
): () => void {
  let done = 0;
  const measureSome = (moment: IdleDeadline) => {
    do {
      measure(families[done]!);
      done++;
    } while (done < families.length && moment.timeRemaining() > SPARE);
    tell?.(done);
    if (done < families.length) next = requestIdleCallback(measureSome);
  };
  let next = requestIdleCallback(measureSome);
  return () => cancelIdleCallback(next);
}

/** The families that have Arabic letters. */
function useArabic(families: string[], wanted: boolean): string[] {
  const [found, setFound] = useState<string[]>([]);
  useEffect(() => {
    if (!wanted) return;
    return measureIdly(families, hasArabic, (done) => setFound(families.slice(0, done).filter(hasArabic)));
  }, [families, wanted]);
  return found;
}

type Filter = 'all' | 'favs' | 'arabic';
type FontSection = { title?: string; families: string[] };

function useSections(search: string, filter: Filter, byOrigin: boolean): FontSection[] {
  const t = useT();
  const all = useFamilies();
  const arabic = useArabic(all, filter === 'arabic');
  const favourites = useStore((state) => state.fontFavs);
  const recent = useStore((state) => state.fontRecent);
  const favs = favourites.filter((family) => all.includes(family));
  const words = search.trim().toLowerCase();
  if (filter !== 'all' || words) {
    const among = { all, favs, arabic }[filter];
    return [{ families: among.filter((family) => family.toLowerCase().includes(words)) }];
  }
  if (byOrigin) {
    const ready = [...FREE_FONTS, ...SYSTEM_FONTS];
    return [
      { title: t('fontFavs'), families: favs },
      { title: t('freeFonts'), families: all.filter((family) => FREE_FONTS.includes(family)) },
      { title: t('systemFonts'), families: all.filter((family) => SYSTEM_FONTS.includes(family)) },
      { title: t('fontsOnComputer'), families: all.filter((family) => !ready.includes(family)) },
    ];
  }
  return [
    { title: t('fontFavs'), families: favs },
    { title: t('fontRecent'), families: recent.filter((family) => all.includes(family) && !favs.includes(family)) },
    { title: t('fontAll'), families: all },
  ];
}

type FontListProps = Pick<FontPickerProps, 'value' | 'same' | 'byOrigin'> & {
  button: HTMLElement;
  onPick: (family: string) => void;
  onClose: () => void;
};

function FontList({ value, same, byOrigin = false, button, onPick, onClose }: FontListProps) {
  const t = useT();
  const dir = useDir();
  const box = useRef<HTMLDivElement>(null);
  const [list, setList] = useState<Element | null>(null);
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<Filter>('all');
  const sections = useSections(useDeferredValue(search), filter, byOrigin).filter(
    ({ families }) => families.length > 0,
  );
  useFocusReturn();

  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    const closeFromOutside = ({ target }: Event) => {
      if (target instanceof Node && !box.current?.contains(target) && !button.contains(target)) onClose();
    };
    for (const event of ['pointerdown', 'wheel'])
      addEventListener(event, closeFromOutside, { signal, capture: true, passive: true });
    addEventListener('resize', onClose, { signal });
    return () => listeners.abort();
  }, [button, onClose]);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // No key typed here is a command of the editor's.
    event.stopPropagation();
    if (event.key === 'Escape') onClose();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input, [data-family]')];
    stops[stops.indexOf(document.activeElement as HTMLElement) + step]?.focus();
  };

  return (
    <div
      ref={box}
      className={css.list}
      style={placeBy(button, dir === 'rtl')}
      role="dialog"
      aria-label={t('font')}
      dir={dir}
      onKeyDown={onKeyDown}
    >
      <label className={css.search}>
        <Search size={14} />
        <input
          // biome-ignore lint/a11y/noAutofocus: the list was opened to find something in it
          autoFocus
          type="search"
          dir={search ? 'auto' : undefined}
          spellCheck={false}
          placeholder={t('fontSearch')}
          value={search}
          onChange={(event) => setSearch(event.currentTarget.value)}
        />
      </label>
      <Chips
        label={t('fontAll')}
        chips={[
          { value: 'all', label: t('fontAll') },
          { value: 'favs', label: `★ ${t('fontFavs')}` },
          { value: 'arabic', label: t('fontArabic') },
        ]}
        value={filter}
        onChange={setFilter}
      />
      <div ref={setList} className={css.scroll}>
        {same && filter === 'all' && !search && (
          <button type="button" data-family="" aria-current={!value} onClick={() => onPick('')}>
            {same}
          </button>
        )}
        {list &&
          sections.map(({ title, families }) => (
            <section key={title ?? ''}>
              {title && <h3>{title}</h3>}
              <LongList list={list} row={ROW}>
                {families.map((family) => (
                  <FontRow key={family} family={family} chosen={family === value} onPick={onPick} />
                ))}
              </LongList>
            </section>
          ))}
        {sections.length === 0 && <p>{t(filter === 'favs' ? 'fontNoFavs' : 'fontNone')}</p>}
      </div>
    </div>
  );
}

/** Pixels. */
const WIDTH = 292;
const HEIGHT = 420;
const GAP = 4;
const ROW = 30;

/** Below the button, or above it where there is more room. */
function placeBy(button: HTMLElement, rtl: boolean) {
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const x = Math.max(GAP, Math.min(rtl ? right - WIDTH : left, innerWidth - WIDTH - GAP));
  const below = innerHeight - bottom;
  const fits = below > HEIGHT || below > top;
  const side = fits ? { top: bottom + GAP } : { bottom: innerHeight - top + GAP };
  return { ...side, left: x, width: WIDTH, maxHeight: Math.min(HEIGHT, (fits ? below : top) - 2 * GAP) };
}

type FontRowProps = { family: string; chosen: boolean; onPick: (family: string) => void };

function FontRow({ family, chosen, onPick }: FontRowProps) {
  const t = useT();
  const isFavourite = useStore((state) => state.fontFavs.includes(family));
  const [arabic, setArabic] = useState(false);
  const whenSeen = useCallback(
    (row: HTMLLIElement) => drawWhenSeen(row, () => setArabic(family !== SYSTEM && hasArabic(family))),
    [family],
  );
  return (
    <li ref={whenSeen} className={css.row}>
      <IconButton
        small
        icon={Star}
        label={t('favourite')}
        active={isFavourite}
        tabIndex={-1}
        onClick={() => toggleFontFav(family)}
      />
      <button
        type="button"
        data-family={family}
        aria-current={chosen}
        style={{ fontFamily: familyList(family) }}
        onClick={() => onPick(family)}
      >
        <bdi>{family === SYSTEM ? t('systemFont') : family}</bdi>
        {arabic && <span>أبجد</span>}
      </button>
    </li>
  );
}
