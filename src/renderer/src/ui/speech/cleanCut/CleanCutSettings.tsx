/** The settings of the clean cut that are seldom changed. */

import { SlidersHorizontal, X } from 'lucide-react';
import { useState } from 'react';
import type { CleanOptions } from '#shared/speech/cleanCut.ts';
import { DEFAULT_SILENCE } from '#shared/speech/silence.ts';
import { useT } from '#window/i18n/index.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Fold } from '../../parts/panels/Fold.tsx';
import { CutSlider, SoftCut } from '../CutSettings.tsx';
import css from './CleanCut.module.css';

type CleanCutSettingsProps = {
  options: CleanOptions;
  /** In dB; the measured one where none is set. */
  threshold: number | undefined;
  onChange: (patch: Partial<CleanOptions>) => void;
};

export function CleanCutSettings({ options, threshold = DEFAULT_SILENCE.threshold, onChange }: CleanCutSettingsProps) {
  const t = useT();
  const [open, setOpen] = useState(false);
  const { minSilence, padding, soft, fillerWords } = options;
  return (
    <Fold icon={SlidersHorizontal} title={t('cleanSettings')} open={open} onToggle={() => setOpen(!open)}>
      <div className={css.settings}>
        <CutSlider field="minSilence" value={minSilence} onChange={(value) => onChange({ minSilence: value })} />
        <CutSlider field="padding" value={padding} onChange={(value) => onChange({ padding: value })} />
        <CutSlider field="threshold" value={threshold} onChange={(value) => onChange({ threshold: value })} />
        <Check
          label={t('cleanAutoLevel')}
          checked={options.threshold === null}
          onChange={(on) => onChange({ threshold: on ? null : threshold })}
        />
        <SoftCut value={soft} onChange={(value) => onChange({ soft: value })} />
      </div>
      <FillerWords words={fillerWords} onChange={(words) => onChange({ fillerWords: words })} />
    </Fold>
  );
}

function FillerWords({ words, onChange }: { words: readonly string[]; onChange: (words: string[]) => void }) {
  const t = useT();
  const [typed, setTyped] = useState('');
  const add = () => {
    const word = typed.trim();
    if (word && !words.includes(word)) onChange([...words, word]);
    setTyped('');
  };
  return (
    <div className={css.fillers}>
      <h3>{t('cleanFillerWords')}</h3>
      <div>
        {words.map((word) => (
          <button
            key={word}
            type="button"
            aria-pressed
            aria-label={`${t('remove')}: ${word}`}
            data-tip={t('remove')}
            onClick={() => onChange(words.filter((other) => other !== word))}
          >
            {word}
            <X size={12} strokeWidth={1.75} />
          </button>
        ))}
        <input
          type="text"
          dir="auto"
          aria-label={t('cleanAddWord')}
          placeholder={t('cleanAddWord')}
          value={typed}
          onChange={({ currentTarget }) => setTyped(currentTarget.value)}
          onBlur={add}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
            // Enter would also press the dialog's own button.
            event.stopPropagation();
            add();
          }}
        />
      </div>
      <p className={css.hint}>{t('cleanFillerNote')}</p>
    </div>
  );
}
