/** The fonts on offer that this computer has: the ready ones first, then all others. */

import { useEffect, useState } from 'react';
import { FREE_FONTS, familyList, installed, loadLocalFamilies, SYSTEM_FONTS } from '#window/engine/fonts.ts';
import { useT } from '#window/i18n/index.ts';
import css from './FontSelect.module.css';

function useLocalFamilies(): string[] {
  const [families, setFamilies] = useState<string[]>([]);
  useEffect(() => {
    loadLocalFamilies().then(setFamilies);
  }, []);
  return families;
}

type FontSelectProps = { value: string; onChange: (family: string) => void };

export function FontSelect({ value, onChange }: FontSelectProps) {
  const t = useT();
  const others = useLocalFamilies();
  const ready = [...SYSTEM_FONTS, ...FREE_FONTS].filter(installed);
  // A font of another computer stays chosen until someone picks another one.
  if (!ready.includes(value) && !others.includes(value)) ready.unshift(value);
  const option = (family: string) => (
    <option key={family} value={family} style={{ fontFamily: familyList(family) }}>
      {family === 'system-ui' ? t('systemFont') : family}
    </option>
  );
  return (
    <select
      className={css.font}
      aria-label={t('font')}
      value={value}
      style={{ fontFamily: familyList(value) }}
      onChange={(event) => {
        onChange(event.currentTarget.value);
        // Or Space would open the list again in place of playing.
        event.currentTarget.blur();
      }}
    >
      {ready.map(option)}
      {others.length > 0 && (
        <optgroup label={t('fontsOnComputer')}>
          {others.filter((family) => !ready.includes(family)).map(option)}
        </optgroup>
      )}
    </select>
  );
}
