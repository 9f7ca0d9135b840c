/** Cleaning a sound by hand. */

import type { Clip } from '#shared/project.ts';
import { basicActive, type CleanSettings, cleanActive, isImproved } from '#shared/sound/clean.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { setClean } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { CleanSoundStatus } from './CleanSoundStatus.tsx';
import css from './Sound.module.css';

const NOISE_LEVELS = ['noiseOff', 'noiseLight', 'noiseMedium', 'noiseStrong'] as const;

type Switch = { field: 'hum' | 'deess' | 'level'; label: TextKey };

const SWITCHES: Record<CleanSettings['mode'], readonly Switch[]> = {
  voice: [
    { field: 'hum', label: 'cleanHum' },
    { field: 'deess', label: 'cleanDeess' },
    { field: 'level', label: 'cleanLevel' },
  ],
  music: [
    { field: 'level', label: 'cleanLevelMusic' },
    { field: 'hum', label: 'cleanHum' },
  ],
};

export function CleanSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, clean } = clip;
  // It stays open when all of it was switched off by hand, but not when only the voice tools use the record.
  const isOpen = !!clean && (basicActive(clean) || !cleanActive(clean));
  return (
    <Section>
      <Check label={t('cleanAudio')} checked={isOpen} onChange={(on) => setClean(id, on ? {} : null)} />
      {isOpen && <Basics id={id} clean={clean} />}
      {clean && cleanActive(clean) && (isOpen || !isImproved(clean)) && <CleanSoundStatus clip={clip} clean={clean} />}
    </Section>
  );
}

function Basics({ id, clean }: { id: string; clean: CleanSettings }) {
  const t = useT();
  const { mode, denoise } = clean;
  return (
    <>
      <Chips
        joined
        label={t('cleanAudio')}
        chips={[
          { value: 'voice', label: t('cleanVoice') },
          { value: 'music', label: t('cleanMusic') },
        ]}
        value={mode}
        onChange={(picked) => setClean(id, { mode: picked })}
      />
      {mode === 'voice' && (
        <>
          <span className={css.label}>{t('cleanNoise')}</span>
          <Chips
            joined
            label={t('cleanNoise')}
            chips={NOISE_LEVELS.map((label, value) => ({ value, label: t(label) }))}
            value={denoise}
            onChange={(level) => setClean(id, { denoise: level })}
          />
        </>
      )}
      {SWITCHES[mode].map(({ field, label }) => (
        <Check key={field} label={t(label)} checked={clean[field]} onChange={(on) => setClean(id, { [field]: on })} />
      ))}
      {mode === 'music' && <Note>{t('cleanMusicNote')}</Note>}
    </>
  );
}
