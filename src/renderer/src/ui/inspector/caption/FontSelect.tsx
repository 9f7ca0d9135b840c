/** A plain list of the fonts that the computer has: favourites first, then the ready ones, then all others. */

import { useState } from 'react';
import { FREE_FONTS, familyList, installed, loadLocalFamilies, SYSTEM_FONTS } from '#window/engine/fonts.ts';
import { useT } from '#window/i18n/index.ts';
import { fontUsed, useStore } from '#window/state/store.ts';
import css from './Caption.module.css';

type FontSelectProps = {
  /** The field's accessible name. */
  label: string;
  value: string;
  onChange: (family: string) => void;
  /** What choosing none is called, where that can be done. */
  same?: string;
  name?: string;
};

export function FontSelect({ label, value, onChange, same, name = 'font' }: FontSelectProps) {
  const t = useT();
  const favourites = useStore((state) => state.fontFavs);
  const [local, setLocal] = useState<string[]>([]);
  // The computer tells of its fonts only after a press.
  const askForMore = () => loadLocalFamilies().then((families) => families.length > local.length && setLocal(families));

  const free = FREE_FONTS.filter(installed);
  const system = SYSTEM_FONTS.filter(installed);
  const groups = [
    { title: `★ ${t('fontFavs')}`, families: favourites },
    { title: t('freeFonts'), families: free },
    { title: t('systemFonts'), families: system },
    { title: t('fontsOnComputer'), families: local.filter((family) => ![...free, ...system].includes(family)) },
  ].filter(({ families }) => families.length > 0);
  const option = (family: string) => (
    <option key={family} value={family} style={{ fontFamily: familyList(family) }}>
      {family === 'system-ui' ? t('systemFont') : family}
    </option>
  );
  return (
    <select
      name={name}
      className={css.font}
      aria-label={label}
      value={value}
      style={{ fontFamily: familyList(value) }}
      onFocus={askForMore}
      onPointerDown={askForMore}
      onChange={({ currentTarget }) => {
        if (currentTarget.value) fontUsed(currentTarget.value);
        onChange(currentTarget.value);
      }}
    >
      {same && <option value="">{same}</option>}
      {value && !groups.some(({ families }) => families.includes(value)) && option(value)}
      {groups.map(({ title, families }) => (
        <optgroup key={title} label={title}>
          {families.map(option)}
        </optgroup>
      ))}
    </select>
  );
}
