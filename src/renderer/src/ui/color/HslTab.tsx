/** Hue, saturation and brightness of one band of colours at a time. */

import { useState } from 'react';
import { HSL_BANDS } from '#shared/color/grade.ts';
import { useT } from '#window/i18n/index.ts';
import { tip } from '../parts/panels/Tooltip.tsx';
import { type TabProps, useEdit } from './edit.ts';
import { GradeSlider } from './GradeSlider.tsx';
import css from './HslTab.module.css';

const SLIDERS = [
  { part: 'h', label: 'hue', track: 'hue' },
  { part: 's', label: 'saturation', track: 'sat' },
  { part: 'l', label: 'brightness' },
] as const;

export function HslTab({ grade }: TabProps) {
  const t = useT();
  const { edit } = useEdit();
  const [band, setBand] = useState(0);
  const shift = grade.hsl[band]!;
  return (
    <div>
      <div className={css.bands} role="radiogroup" aria-label={t('nodeUseHsl')}>
        {HSL_BANDS.map(({ key, swatch }, index) => {
          const { h, s, l } = grade.hsl[index]!;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a band is pressed like a button, also when it is already chosen
            <button
              key={key}
              type="button"
              role="radio"
              aria-checked={index === band}
              data-used={h !== 0 || s !== 0 || l !== 0}
              style={{ background: swatch }}
              {...tip(t(`band_${key}`))}
              onClick={() => setBand(index)}
              onDoubleClick={() =>
                edit(({ hsl }) => {
                  hsl[index] = { h: 0, s: 0, l: 0 };
                })
              }
            />
          );
        })}
      </div>
      {SLIDERS.map(({ part, label, ...look }) => (
        <GradeSlider
          key={part}
          label={t(label)}
          {...look}
          value={shift[part]}
          onChange={(value) =>
            edit(({ hsl }) => {
              hsl[band]![part] = value;
            }, false)
          }
        />
      ))}
    </div>
  );
}
