/** Lines that the settings of many layers have. */

import type { ReactNode } from 'react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { Row } from '../panels/Section.tsx';
import { Slider } from './Scrub.tsx';

type ShareRowProps = {
  label: TextKey;
  /** Stored as a share, shown in percent. */
  value: number;
  min?: number;
  max?: number;
  end?: ReactNode;
  onChange: (value: number) => void;
};

export function ShareRow({ label, value, min = 0, max = 100, end, onChange }: ShareRowProps) {
  const t = useT();
  return (
    <Row end={end}>
      <Slider
        label={t(label)}
        min={min}
        max={max}
        unit="%"
        value={Math.round(100 * value)}
        onChange={(percent) => onChange(percent / 100)}
      />
    </Row>
  );
}

/** The pace of what moves by itself. */
export function PaceRow({
  value,
  max = 3,
  onChange,
}: {
  value: number;
  max?: number;
  onChange: (value: number) => void;
}) {
  const t = useT();
  return (
    <Row>
      <Slider label={t('speed')} min={0.25} max={max} step={0.05} unit="x" value={value} onChange={onChange} />
    </Row>
  );
}
