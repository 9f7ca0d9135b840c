/** The fonts on offer that this computer has. */

import { FREE_FONTS, familyList, installed, SYSTEM_FONTS } from '#window/engine/fonts.ts';
import { useT } from '#window/i18n/index.ts';
import css from './FontSelect.module.css';

type FontSelectProps = { value: string; onChange: (family: string) => void };

export function FontSelect({ value, onChange }: FontSelectProps) {
  const t = useT();
  const families = [...SYSTEM_FONTS, ...FREE_FONTS].filter(installed);
  // A font of another computer stays chosen until someone picks another one.
  if (!families.includes(value)) families.unshift(value);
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
      {families.map((family) => (
        <option key={family} value={family} style={{ fontFamily: familyList(family) }}>
          {family === 'system-ui' ? t('systemFont') : family}
        </option>
      ))}
    </select>
  );
}
