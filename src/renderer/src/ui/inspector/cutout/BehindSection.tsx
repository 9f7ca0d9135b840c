/** Putting a layer between the person of a video and what is behind them. */

import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { isFootage, layerKind } from '#shared/layers/kind.ts';
import type { Ring } from '#shared/layers/person.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { useT } from '#window/i18n/index.ts';
import { setBehind, setRing, useStore } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { MatteStatus } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './Cutout.module.css';

export function BehindSection({ clip }: { clip: Clip }) {
  const t = useT();
  const [foundNone, setFoundNone] = useState(false);
  const { id, behind } = clip;
  return (
    <Section title={t('behindTitle')}>
      <Check
        label={t('behindOn')}
        checked={!!behind}
        onChange={(on) => setFoundNone(setBehind(id, on ? 'auto' : null) === null && on)}
      />
      {foundNone && !behind && <Alert>{t('behindNone')}</Alert>}
      {behind && (
        <>
          <Target clip={clip} target={behind.target} />
          <Note>{t('behindHint')}</Note>
        </>
      )}
      {layerKind(clip) === 'text' && <RingSettings clip={clip} />}
    </Section>
  );
}

const RING_SLIDERS = [
  { field: 'size', label: 'ringSize', min: 5, max: 60, unit: '%' },
  { field: 'tilt', label: 'ringTilt', min: 0, max: 100, unit: '%' },
] as const;

/** The words of a plain text can run round the person. */
function RingSettings({ clip: { id, ring } }: { clip: Clip }) {
  const t = useT();
  const slide = (patch: Partial<Ring>) => setRing(id, patch, false);
  return (
    <>
      <Check label={t('ringOn')} checked={!!ring} onChange={(on) => setRing(id, on ? {} : null)} />
      {ring && (
        <>
          {RING_SLIDERS.map(({ field, label, ...range }) => (
            <Row key={field}>
              <Slider
                label={t(label)}
                value={Math.round(ring[field] * 100)}
                onChange={(v) => slide({ [field]: v / 100 })}
                {...range}
              />
            </Row>
          ))}
          <Row>
            <Slider
              label={t('ringSpeed')}
              min={-1}
              max={1}
              step={0.05}
              value={ring.speed}
              display={(v) => (v === 0 ? t('ringStill') : `${v > 0 ? '↻' : '↺'} ${Math.abs(v).toFixed(2)}`)}
              onChange={(speed) => slide({ speed })}
            />
          </Row>
          <Row>
            <Slider
              label={t('ringStart')}
              min={-180}
              max={180}
              unit="°"
              value={ring.start}
              onChange={(start) => slide({ start })}
            />
          </Row>
          <Chips
            label={t('ringOn')}
            chips={[
              { value: 'top', label: t('ringBackTop') },
              { value: 'bottom', label: t('ringBackBottom') },
            ]}
            value={ring.back}
            onChange={(back) => setRing(id, { back })}
          />
          <Check label={t('ringRepeat')} checked={ring.repeat} onChange={(repeat) => setRing(id, { repeat })} />
        </>
      )}
    </>
  );
}

/** Whose person it is behind. */
function Target({ clip, target }: { clip: Clip; target: string }) {
  const t = useT();
  const footage = useStore(
    useShallow(({ project }) =>
      listClips(project.clips).filter((other) => isFootage(other) && !other.nest && other !== clip),
    ),
  );
  const front = footage.find(({ id }) => id === target);
  return (
    <>
      <Row label={t('behindOf')}>
        <select
          className={css.target}
          aria-label={t('behindOf')}
          value={front ? target : ''}
          onChange={(event) => setBehind(clip.id, event.currentTarget.value)}
        >
          {!front && <option value="" />}
          {footage.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      </Row>
      {!front && <Alert>{t('behindGone')}</Alert>}
      {front && !front.cutout && !front.chroma && <MatteStatus clip={front} use={PERSON_USE} />}
    </>
  );
}
