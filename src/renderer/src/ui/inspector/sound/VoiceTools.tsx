/** Making a voice better, shaping its sound, and playing with it. */

import { Sparkles } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import { type CleanSettings, hasEffect, hasEqualiser, VOICE_FX, type VoiceFx } from '#shared/sound/clean.ts';
import { EQ_BANDS, EQ_PRESETS } from '#shared/sound/eq.ts';
import { useT } from '#window/i18n/index.ts';
import { setSoundTools } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { CleanSoundStatus } from './CleanSoundStatus.tsx';

/** The strength that the tools start with. */
const ENHANCE = 0.85;
const EFFECT = 0.7;

type ToolsProps = { id: string; clean: CleanSettings | undefined };

export function VoiceTools({ clip }: { clip: Clip }) {
  const { id, clean } = clip;
  return (
    <>
      <Enhance clip={clip} />
      <Equaliser id={id} clean={clean} />
      <Effects id={id} clean={clean} />
    </>
  );
}

function Strength({ value, min, onChange }: { value: number; min: number; onChange: (share: number) => void }) {
  const t = useT();
  return (
    <Row>
      <Slider
        label={t('strength')}
        min={min}
        max={100}
        step={5}
        unit="%"
        value={Math.round(value * 100)}
        onChange={(percent) => onChange(percent / 100)}
      />
    </Row>
  );
}

function Enhance({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, clean } = clip;
  const enhance = clean?.enhance ?? 0;
  const change = (share: number) => setSoundTools(id, { enhance: share });
  return (
    <Section>
      <Button icon={Sparkles} aria-pressed={enhance > 0} onClick={() => change(enhance > 0 ? 0 : ENHANCE)}>
        {t('enhance')}
      </Button>
      {enhance > 0 ? <Strength value={enhance} min={10} onChange={change} /> : <Note>{t('enhanceHint')}</Note>}
      {clean && enhance > 0 && <CleanSoundStatus clip={clip} clean={clean} />}
    </Section>
  );
}

function Equaliser({ id, clean }: ToolsProps) {
  const t = useT();
  const gains: readonly number[] = clean?.eq ?? EQ_PRESETS[0].gains;
  const change = (eq: number[]) => setSoundTools(id, { eq: hasEqualiser(eq) ? eq : null });
  return (
    <Section title={t('eqTitle')}>
      <Chips
        label={t('eqTitle')}
        chips={EQ_PRESETS.map((preset, i) => ({ value: i, label: t(`eq_${preset.id}`) }))}
        value={EQ_PRESETS.findIndex((preset) => preset.gains.every((gain, band) => gain === gains[band]))}
        onChange={(i) => change([...EQ_PRESETS[i]!.gains])}
      />
      {EQ_BANDS.map((band, i) => (
        <Row key={band}>
          <Slider
            label={t(band)}
            min={-12}
            max={12}
            value={gains[i] ?? 0}
            display={(gain) => `${gain > 0 ? '+' : ''}${gain} dB`}
            onChange={(gain) => change(gains.with(i, gain))}
          />
        </Row>
      ))}
    </Section>
  );
}

function Effects({ id, clean }: ToolsProps) {
  const t = useT();
  const effect = hasEffect(clean?.effect) ? clean.effect : null;
  const pick = (fx: VoiceFx | 'none') =>
    setSoundTools(id, { effect: fx === 'none' ? null : { id: fx, amount: effect?.amount ?? EFFECT } });
  return (
    <Section title={t('fxTitle')}>
      <Chips<VoiceFx | 'none'>
        label={t('fxTitle')}
        chips={[{ value: 'none', label: t('fxNone') }, ...VOICE_FX.map((fx) => ({ value: fx, label: t(`fx_${fx}`) }))]}
        value={effect?.id ?? 'none'}
        onChange={pick}
      />
      {effect && (
        <Strength
          value={effect.amount}
          min={5}
          onChange={(amount) => setSoundTools(id, { effect: { id: effect.id, amount } })}
        />
      )}
    </Section>
  );
}
