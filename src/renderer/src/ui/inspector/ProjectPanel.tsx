/** The frame of the open sequence: its size and its rate. */

import { type KeyboardEvent, useState } from 'react';
import type { Size } from '#shared/geometry.ts';
import { evenDim } from '#shared/project.ts';
import { readNumber } from '#shared/typedNumber.ts';
import { useT } from '#window/i18n/index.ts';
import { setProjectFormat, useStore } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { FRAME_RATES, isValidSide, SIZES } from '../parts/formats.ts';
import { Note, Section } from '../parts/panels/Section.tsx';
import css from './ProjectPanel.module.css';

export function ProjectPanel() {
  const t = useT();
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  const fps = useStore((state) => state.project.fps);
  return (
    <div className={css.panel}>
      <Note>{t('selectClip')}</Note>
      <Section title={t('format')}>
        <div className={css.sizes} role="radiogroup" aria-label={t('format')}>
          {SIZES.map((size) => (
            <SizeChip
              key={size.id}
              label={size.label}
              width={size.width}
              height={size.height}
              chosen={size.width === width && size.height === height}
            />
          ))}
        </div>
        <CustomSize key={`${width}×${height}`} width={width} height={height} />
      </Section>
      <Section title={t('frameRate')}>
        <Chips
          joined
          label={t('frameRate')}
          chips={FRAME_RATES.map((value) => ({ value, label: String(value) }))}
          value={fps}
          onChange={(rate) => setProjectFormat(width, height, rate)}
        />
      </Section>
    </div>
  );
}

/** The longer side of a drawn frame, in pixels. */
const OUTLINE = 18;

function SizeChip({ label, width, height, chosen }: Size & { label: string; chosen: boolean }) {
  const scale = OUTLINE / Math.max(width, height);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a chip is pressed like a button, also when it is already chosen
    <button type="button" role="radio" aria-checked={chosen} onClick={() => setProjectFormat(width, height)}>
      <i style={{ width: width * scale, height: height * scale }} />
      <span className="ltr">{label}</span>
    </button>
  );
}

function CustomSize({ width, height }: Size) {
  const t = useT();
  const [typed, setTyped] = useState([String(width), String(height)]);
  const [w = 0, h = 0] = typed.map((text) => Math.round(readNumber(text) ?? 0));
  const usable = isValidSide(w) && isValidSide(h) && (w !== width || h !== height);
  const apply = () => {
    if (!usable) return;
    setProjectFormat(w, h);
    setTyped([w, h].map((length) => String(evenDim(length))));
  };
  const side = (index: number, label: string) => (
    <input
      type="text"
      inputMode="numeric"
      aria-label={label}
      value={typed[index]}
      onChange={(event) => setTyped(typed.with(index, event.currentTarget.value))}
    />
  );
  return (
    <div className={css.custom} onKeyDown={(event: KeyboardEvent) => event.key === 'Enter' && apply()}>
      <span>{t('resolution')}</span>
      <div className="ltr">
        {side(0, t('kfMaskW'))}×{side(1, t('kfMaskH'))}
      </div>
      <Button disabled={!usable} onClick={apply}>
        {t('apply')}
      </Button>
    </div>
  );
}
