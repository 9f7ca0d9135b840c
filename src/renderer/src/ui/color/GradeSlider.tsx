/** A slider of the colour panel: what it changes runs from −1 to 1, and is shown from −100 to 100. */

import type { ReactNode } from 'react';
import { useT } from '#window/i18n/index.ts';
import { inOneStep } from '#window/state/store.ts';
import { Slider } from '../parts/controls/Scrub.tsx';
import { Row } from '../parts/panels/Section.tsx';
import css from './GradeSlider.module.css';

type GradeSliderProps = {
  label: string;
  value: number;
  /** Called within an undo step, so it must not begin one of its own. */
  onChange: (value: number) => void;
  /** From 0 up only. */
  unipolar?: boolean;
  /** The colours that its two ends lead to. */
  track?: 'temp' | 'tint' | 'sat' | 'hue';
  /** The keyframe button. */
  end?: ReactNode;
};

export function GradeSlider({ label, value, onChange, unipolar = false, track, end }: GradeSliderProps) {
  const t = useT();
  const name = (
    <button
      type="button"
      className={css.name}
      tabIndex={-1}
      data-tip={t('sliderReset')}
      onDoubleClick={() => inOneStep(() => onChange(0))}
    >
      {label}
    </button>
  );
  return (
    <Row end={end}>
      <div className={css.slider} data-track={track ?? (unipolar ? undefined : 'middle')}>
        <Slider
          label={label}
          lead={name}
          min={unipolar ? 0 : -100}
          max={100}
          value={Math.round(value * 100)}
          onChange={(v) => onChange(v / 100)}
        />
      </div>
    </Row>
  );
}
