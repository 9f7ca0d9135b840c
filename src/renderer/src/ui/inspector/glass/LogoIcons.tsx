/** Finds an icon for a panel's logo. */

import { useState } from 'react';
import { iconExists } from '#window/engine/icons/shapes.ts';
import { useT } from '#window/i18n/index.ts';
import { namesFor } from '../../bin/icons/search.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { IconThumb } from '../../parts/pictures/IconThumb.tsx';
import css from './Glass.module.css';

/** Offered before anything is searched for. */
const HANDY = [
  'star',
  'heart',
  'play',
  'user',
  'crown',
  'zap',
  'check',
  'bell',
  'camera',
  'sparkles',
  'thumbs-up',
  'eighth-notes',
  'flame',
  'gift',
  'phone',
  'mail',
  'map-pin',
  'shopping-cart',
].filter(iconExists);
const MOST = 36;

type Props = { chosen: string | null; onPick: (icon: string) => void };

export function LogoIcons({ chosen, onPick }: Props) {
  const t = useT();
  const [search, setSearch] = useState('');
  const found = search.trim() ? namesFor(search).slice(0, MOST) : HANDY;
  return (
    <>
      <input
        type="search"
        dir={search ? 'auto' : undefined}
        spellCheck={false}
        aria-label={t('glassLogoSearch')}
        placeholder={t('glassLogoSearch')}
        value={search}
        onChange={(event) => setSearch(event.currentTarget.value)}
      />
      <div className={css.icons}>
        {found.map((name) => (
          <button key={name} type="button" aria-pressed={name === chosen} {...tip(name)} onClick={() => onPick(name)}>
            <IconThumb name={name} />
          </button>
        ))}
      </div>
    </>
  );
}
