/** Ready motions that become keyframes of the clip. */

import { useState } from 'react';
import { MOTION_PRESETS, STRENGTHS } from '#shared/motion/motionPresets.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { storedWord } from '#window/state/storage.ts';
import { applyMotionPreset, toggleKeyRows } from '#window/state/store.ts';
import { COMMANDS, shortcutFor } from '../../commands.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { LabelledChips } from '../LabelledChips.tsx';
import { MotionStage } from './MotionStage.tsx';
import { usePointedChip } from './PreviewStage.tsx';

const keptMotionStrength = storedWord('zaverel.motionStrength', ...STRENGTHS);

const GROUPS = ['in', 'out', 'accent'] as const;

export function MotionPresetSection({ clip }: { clip: Clip }) {
  const t = useT();
  const [strength, setStrength] = useState(() => keptMotionStrength.read() ?? 'medium');
  const [pointed, onPoint] = usePointedChip();
  const [applied, setApplied] = useState<string | null>(null);
  const shown = MOTION_PRESETS.find(({ id }) => id === (pointed ?? applied)) ?? null;
  return (
    <Section title={t('mpTitle')}>
      <MotionStage
        clip={clip}
        preset={shown}
        strength={strength}
        pointed={pointed !== null}
        caption={shown ? `${t(`mp_${shown.id}`)} · ${t(`mp_${strength}`)}` : t('animHover')}
      />
      <Chips
        joined
        label={t('lsAmount')}
        chips={STRENGTHS.map((value) => ({ value, label: t(`mp_${value}`) }))}
        value={strength}
        onChange={(value) => {
          setStrength(value);
          keptMotionStrength.write(value);
        }}
      />
      {GROUPS.map((group) => (
        <LabelledChips
          key={group}
          label={t(`mpg_${group}`)}
          chips={MOTION_PRESETS.filter((row) => row.group === group).map(({ id }) => ({
            value: id,
            label: t(`mp_${id}`),
          }))}
          value={applied}
          onChange={(id) => {
            applyMotionPreset(clip.id, id, strength);
            setApplied(id);
          }}
          onPoint={onPoint}
        />
      ))}
      <Note>{t('mpNote')}</Note>
      <Button icon={COMMANDS.keyRows.icon} onClick={() => toggleKeyRows(true)}>
        {t('keyRows')} ({shortcutFor('keyRows')})
      </Button>
    </Section>
  );
}
