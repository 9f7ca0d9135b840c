/** Cleaning a sound by hand, and whether the clean one is there yet. */

import { useSyncExternalStore } from 'react';
import type { Asset, Clip } from '#shared/project.ts';
import { basicActive, type CleanSettings, cleanActive, isImproved } from '#shared/sound/clean.ts';
import { cleanState, onCleanReady } from '#window/engine/loaded/cleaned.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { setClean, setHearOriginal, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/Button.tsx';
import { Check } from '../../parts/Check.tsx';
import { Chips } from '../../parts/Chips.tsx';
import { Note, Section } from '../Section.tsx';
import css from './Sound.module.css';
import { Status } from './Status.tsx';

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
  const asset = useStore(({ project }) => project.assets[clip.assetId ?? '']);
  const { id, clean } = clip;
  // Also when all of it was switched off by hand, but not when the record is there for the voice tools alone.
  const isOpen = !!clean && (basicActive(clean) || !cleanActive(clean));
  return (
    <Section>
      <Check label={t('cleanAudio')} checked={isOpen} onChange={(on) => setClean(id, on ? {} : null)} />
      {isOpen && <Basics id={id} clean={clean} />}
      {clean && asset && cleanActive(clean) && <Progress id={id} asset={asset} clean={clean} />}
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

function Progress({ id, asset, clean }: { id: string; asset: Asset; clean: CleanSettings }) {
  const t = useT();
  const hearsOriginal = useStore((state) => state.hearOriginal);
  const state = useSyncExternalStore(onCleanReady, () => cleanState(asset, clean, id));
  const working = isImproved(clean) ? 'enhanceWorking' : 'cleanWorking';
  return (
    <div className={css.last}>
      <Status>{t(({ working, ready: 'cleanReady', failed: 'cleanFailed' } as const)[state])}</Status>
      <Button aria-pressed={hearsOriginal} onClick={() => setHearOriginal(!hearsOriginal)}>
        {t('hearOriginal')}
      </Button>
    </div>
  );
}
