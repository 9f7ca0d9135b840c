/**
 * The gallery of icons, by name or by subject. An icon moves while the pointer is on it; a press adds it to the film.
 */

import { Sparkles } from 'lucide-react';
import { memo, useDeferredValue, useEffect, useMemo, useState } from 'react';
import { DEFAULT_ICON } from '#shared/layers/icon.ts';
import { IconCanvas } from '#window/engine/icons/IconCanvas.ts';
import { hasRecipe } from '#window/engine/icons/recipes.ts';
import { useT } from '#window/i18n/index.ts';
import { addIconClip, type EditorState, get, pickedClip, set, updateIcon, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { IconThumb } from '../../parts/pictures/IconThumb.tsx';
import css from './IconsPanel.module.css';
import { ICON_GROUPS, type IconGroup, listedIcons } from './search.ts';

const FIRST = 240;
const MORE = 480;

export function IconsPanel() {
  const t = useT();
  const [group, setGroup] = useState<IconGroup>('moving');
  const [query, setQuery] = useState('');
  const [limit, setLimit] = useState(FIRST);
  // Deferred, so that typing stays fast while the list still belongs to the previous search.
  const shown = useDeferredValue(query);
  const names = useMemo(() => listedIcons(group, shown), [group, shown]);
  const isChanging = useStore((state) => toChange(state) !== null);
  useEffect(() => () => set({ changingIcon: null }), []);
  return (
    <div className="column">
      <input
        type="search"
        // While it is empty, its placeholder has the interface's direction.
        dir={query ? 'auto' : undefined}
        spellCheck={false}
        aria-label={t('iconSearch')}
        placeholder={t('iconSearch')}
        value={query}
        onChange={({ currentTarget }) => {
          setQuery(currentTarget.value);
          setLimit(FIRST);
        }}
      />
      {!query.trim() && (
        <Chips
          label={t('iconsTab')}
          chips={ICON_GROUPS.map((value) => ({ value, label: t(`iconGroup_${value}`) }))}
          value={group}
          onChange={(chosen) => {
            setGroup(chosen);
            setLimit(FIRST);
          }}
        />
      )}
      {isChanging && <Note>{t('iconPick')}</Note>}
      <ul className={css.grid}>
        {names.slice(0, limit).map((name) => (
          <Cell key={name} name={name} />
        ))}
      </ul>
      {names.length > limit && (
        <Button onClick={() => setLimit(limit + MORE)}>{`${t('iconMore')} (${names.length - limit})`}</Button>
      )}
      {names.length === 0 && <Note>{t('iconNone')}</Note>}
      <Note>{t('iconFoot')}</Note>
    </div>
  );
}

/** The picked clip whose icon is to be replaced; null when a press adds a new icon. */
function toChange(state: EditorState): string | null {
  const { changingIcon } = state;
  return changingIcon && pickedClip(state)?.id === changingIcon ? changingIcon : null;
}

function pick(name: string): void {
  const id = toChange(get());
  if (id) updateIcon(id, { name });
  else addIconClip(name);
}

const Cell = memo(function Cell({ name }: { name: string }) {
  const [over, setOver] = useState(false);
  return (
    <li>
      <button
        type="button"
        {...tip(name)}
        onPointerEnter={() => setOver(true)}
        onPointerLeave={() => setOver(false)}
        onClick={() => pick(name)}
      >
        {over ? <Moving name={name} /> : <IconThumb name={name} size={26} />}
        {hasRecipe(name) && <Sparkles className={css.mark} size={9} />}
      </button>
    </li>
  );
});

/** The shorter side of the frame that the icon is drawn for. It makes the canvas about twice as fine as it is shown. */
const SIDE = 220;

function Moving({ name }: { name: string }) {
  const play = (place: HTMLElement) => {
    const picture = new IconCanvas();
    const icon = { ...DEFAULT_ICON, name, color: getComputedStyle(place).color };
    place.append(picture.canvas);
    const began = performance.now();
    let next = requestAnimationFrame(function move(now) {
      picture.render(icon, Math.max(0, now - began) / 1000, SIDE);
      next = requestAnimationFrame(move);
    });
    return () => {
      cancelAnimationFrame(next);
      picture.canvas.remove();
    };
  };
  return <span ref={play} className={css.moving} />;
}
