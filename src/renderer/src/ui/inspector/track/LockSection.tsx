/** Keeps a face or an object of a video in place, or stabilises a shaky camera. */

import { Unlink, Vibrate } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { useT } from '#window/i18n/index.ts';
import { lockFace, lockingBox, setLock, stabilise, unlock } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { TrackStatus } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { PickSubject } from './PickSubject.tsx';
import css from './Track.module.css';

export function LockSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, lock } = clip;
  return (
    <Section title={t('lockTitle')}>
      <Note>{t('lockHint')}</Note>
      <PickSubject faceLabel="lockFace" onFace={() => lockFace(id)} box={lockingBox(id)} />
      <div className={css.choices}>
        <Button
          icon={Vibrate}
          hint={t('steadyHint')}
          aria-pressed={lock?.mode === 'smooth'}
          onClick={() => stabilise(id)}
        >
          {t('steadyOn')}
        </Button>
      </div>
      {lock && <Settings clip={clip} lock={lock} />}
    </Section>
  );
}

function Settings({ clip: { id, assetId = '' }, lock }: { clip: Clip; lock: Lock }) {
  const t = useT();
  const { mode, track, smooth, fill } = lock;
  return (
    <>
      <TrackStatus held assetId={assetId} link={{ track, pending: false }} />
      {mode === 'smooth' ? (
        <Note>{t('steadyHint')}</Note>
      ) : (
        <>
          <Chips
            joined
            label={t('lockTitle')}
            chips={[
              { value: 'centre', label: t('lockCentre') },
              { value: 'steady', label: t('lockSteady') },
            ]}
            value={mode}
            onChange={(value) => setLock(id, { mode: value })}
          />
          <Note>{t(mode === 'centre' ? 'lockCentreHint' : 'lockSteadyHint')}</Note>
        </>
      )}
      <Row>
        <Slider
          label={t(mode === 'smooth' ? 'steadyStrength' : 'lockSmooth')}
          min={0}
          max={1}
          step={0.05}
          value={smooth}
          display={(share) => `${Math.round(share * 100)}%`}
          onChange={(value) => setLock(id, { smooth: value })}
        />
      </Row>
      <Check label={t('lockFill')} checked={fill} onChange={(on) => setLock(id, { fill: on })} />
      <div className={css.choices}>
        <Button icon={Unlink} onClick={() => unlock(id)}>
          {t('lockOff')}
        </Button>
      </div>
    </>
  );
}
