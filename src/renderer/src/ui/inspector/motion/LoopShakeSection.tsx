/** Movement without new keyframes: repeating those of the clip once they are over, and a shake. */

import type { Shake } from '#shared/motion/motionPresets.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { setClipMotion } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { LabelledChips } from '../LabelledChips.tsx';

const NEW_SHAKE: Shake = { amount: 12, speed: 2, rotate: 0, zoom: 0 };

const SHAKE_SLIDERS = [
  { field: 'amount', label: 'lsAmount', min: 0, max: 120, step: 1, unit: ' px' },
  { field: 'speed', label: 'lsSpeed', min: 0.2, max: 12, step: 0.1, unit: '/s' },
  { field: 'rotate', label: 'lsRotate', min: 0, max: 20, step: 0.5, unit: '°' },
  { field: 'zoom', label: 'lsZoom', min: 0, max: 20, step: 0.5, unit: '%' },
] as const;

export function LoopShakeSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { loop, shake } = clip.motion ?? {};
  const { id } = clip;
  return (
    <Section title={t('lsTitle')}>
      <LabelledChips
        label={t('lsLoop')}
        chips={[
          { value: 'none', label: t('animNone') },
          { value: 'cycle', label: t('lsCycle') },
          { value: 'pingpong', label: t('lsPingpong') },
        ]}
        value={loop ?? 'none'}
        onChange={(value) => setClipMotion(id, { loop: value === 'none' ? null : value })}
      />
      <Note>{t('lsLoopNote')}</Note>
      <Check
        label={t('lsShake')}
        checked={!!shake}
        onChange={(on) => setClipMotion(id, { shake: on ? NEW_SHAKE : null })}
      />
      {shake &&
        SHAKE_SLIDERS.map(({ field, label, ...range }) => (
          <Row key={field}>
            <Slider
              label={t(label)}
              value={shake[field]}
              onChange={(value) => setClipMotion(id, { shake: { ...shake, [field]: value } })}
              {...range}
            />
          </Row>
        ))}
    </Section>
  );
}
