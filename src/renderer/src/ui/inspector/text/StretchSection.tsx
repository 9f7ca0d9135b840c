/** Stretching the words of an Arabic text, and keying how they stretch and come back. */

import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_STRETCH, type TextStretch } from '#shared/text/stretch.ts';
import { useT } from '#window/i18n/index.ts';
import { runStretch, setStretch, toggleKeyRows } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { secondsText } from '../../parts/controls/numbers.ts';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { LabelledChips } from '../LabelledChips.tsx';
import css from './TextExtras.module.css';

/** In percent. */
const SLIDERS = [
  { field: 'amount', label: 'stAmount', min: 20, max: 400, step: 5 },
  { field: 'delay', label: 'stDelay', min: 0, max: 50, step: 1 },
  { field: 'bounce', label: 'stBounce', min: 0, max: 100, step: 5 },
] as const;

const EASES = ['linear', 'easy', 'out', 'bounce'] as const;
const GROWS = ['right', 'center', 'left'] as const;
/** Seconds that a stretch takes until another time is chosen. */
const RUN = 0.6;

export function StretchSection({ clip: { id, text } }: { clip: Clip }) {
  const t = useT();
  const stretch = text?.stretch;
  return (
    <Section title={t('stTitle')}>
      <Check label={t('stOn')} checked={!!stretch} onChange={(on) => setStretch(id, on ? {} : null)} />
      {stretch && (
        <>
          <Note>{t('stDots')}</Note>
          <Runs id={id} />
          <HowItStretches id={id} stretch={{ ...DEFAULT_STRETCH, ...stretch }} />
        </>
      )}
    </Section>
  );
}

function HowItStretches({ id, stretch }: { id: string; stretch: TextStretch }) {
  const t = useT();
  const change = (patch: Partial<TextStretch>) => setStretch(id, patch);
  return (
    <>
      {SLIDERS.filter(({ field }) => field !== 'bounce' || stretch.ease === 'bounce').map(
        ({ field, label, ...range }) => (
          <Row key={field}>
            <Slider
              label={t(label)}
              unit="%"
              value={Math.round(stretch[field] * 100)}
              onChange={(v) => setStretch(id, { [field]: v / 100 }, false)}
              {...range}
            />
          </Row>
        ),
      )}
      <LabelledChips
        label={t('stEase')}
        chips={EASES.map((value) => ({ value, label: t(`stEase_${value}`) }))}
        value={stretch.ease}
        onChange={(ease) => change({ ease })}
      />
      <LabelledChips
        label={t('stGrow')}
        chips={GROWS.map((value) => ({ value, label: t(`stGrow_${value}`) }))}
        value={stretch.grow}
        onChange={(grow) => change({ grow })}
      />
      <LabelledChips
        label={t('stWords')}
        chips={[
          { value: 'all', label: t('stWordsAll') },
          { value: 'longest', label: t('stWordsLongest') },
        ]}
        value={stretch.words}
        onChange={(words) => change({ words })}
      />
    </>
  );
}

/** The buttons that write keyframes. */
function Runs({ id }: { id: string }) {
  const t = useT();
  const [seconds, setSeconds] = useState(RUN);
  return (
    <>
      <Row>
        <Slider
          label={t('stTime')}
          min={0.15}
          max={3}
          step={0.05}
          value={seconds}
          display={secondsText}
          onChange={setSeconds}
        />
      </Row>
      <div className={css.tools}>
        <Button look="primary" onClick={() => runStretch(id, 'out', seconds)}>
          {t('stRunOut')}
        </Button>
        <Button onClick={() => runStretch(id, 'back', seconds)}>{t('stRunBack')}</Button>
        <Button onClick={() => runStretch(id, 'both', seconds)}>{t('stRunBoth')}</Button>
      </div>
      <Note>{t('stNote')}</Note>
      <div className={css.tools}>
        <Button look="quiet" shortcut="U" hint={t('keyRowsHint')} onClick={() => toggleKeyRows(true)}>
          {`${t('keyRows')} (U)`}
        </Button>
      </div>
    </>
  );
}
