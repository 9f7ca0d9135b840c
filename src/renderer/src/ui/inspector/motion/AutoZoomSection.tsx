/** A zoom that comes closer while someone talks, found by how loud the clip is. */

import { LoaderCircle, ZoomIn } from 'lucide-react';
import { useState } from 'react';
import { voiceAsset } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { all, number, oneOf, record } from '#shared/shape.ts';
import { type AutoZoomSettings, DEFAULT_AUTOZOOM } from '#shared/speech/autozoom.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { storedJson } from '#window/state/storage.ts';
import { applyAutoZoom, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { secondsText } from '../../parts/controls/numbers.ts';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './AutoZoom.module.css';

const SLIDERS = [
  { field: 'amount', label: 'azAmount', min: 3, max: 40, step: 1, display: (n: number) => `${n}%` },
  { field: 'ease', label: 'azEase', min: 0.1, max: 1.2, step: 0.05, display: secondsText },
  { field: 'threshold', label: 'azThreshold', min: -65, max: -20, step: 1, display: (n: number) => `${n} dB` },
  { field: 'pause', label: 'azPause', min: 0.2, max: 1.5, step: 0.05, display: secondsText },
] as const;

const settingsShape = record<AutoZoomSettings>(
  { mode: oneOf('smooth', 'jump'), ...all(number, 'amount', 'ease', 'threshold', 'pause') },
  {},
  DEFAULT_AUTOZOOM,
);

const keptAutoZoom = storedJson('zaverel.autoZoom', settingsShape);

export function AutoZoomSection({ clip }: { clip: Clip }) {
  const t = useT();
  const asset = useStore(({ project }) => voiceAsset(project, clip));
  const [settings, setSettings] = useState(() => keptAutoZoom.read() ?? DEFAULT_AUTOZOOM);
  /** The number of phrases once they are found. */
  const [outcome, setOutcome] = useState<'azListening' | 'azUnread' | number | null>(null);
  const listening = outcome === 'azListening';

  if (!asset?.hasAudio || asset.missing) {
    return (
      <Section title={t('azTitle')}>
        <Note>{t('azNoSound')}</Note>
      </Section>
    );
  }

  const change = (patch: Partial<AutoZoomSettings>) => {
    const next = { ...settings, ...patch };
    setSettings(next);
    keptAutoZoom.write(next);
  };
  const run = async () => {
    if (listening) return;
    setOutcome('azListening');
    const levels = await loadLevels(asset);
    setOutcome(levels ? applyAutoZoom(clip.id, levels, settings) : 'azUnread');
  };
  const sliders = SLIDERS.filter(({ field }) => field !== 'ease' || settings.mode === 'smooth');
  return (
    <Section title={t('azTitle')}>
      <Chips
        joined
        label={t('azTitle')}
        chips={[
          { value: 'smooth', label: t('azSmooth') },
          { value: 'jump', label: t('azJump') },
        ]}
        value={settings.mode}
        onChange={(mode) => change({ mode })}
      />
      <div className={css.sliders}>
        {sliders.map(({ field, label, ...row }) => (
          <Row key={field}>
            <Slider
              label={t(label)}
              value={settings[field]}
              onChange={(value) => change({ [field]: value })}
              {...row}
            />
          </Row>
        ))}
      </div>
      <Button icon={listening ? LoaderCircle : ZoomIn} aria-busy={listening} onClick={run}>
        {t(listening ? 'azListening' : 'azRun')}
      </Button>
      {outcome !== null && !listening && (
        <div role="status">
          <Note>{typeof outcome === 'string' ? t(outcome) : fill(t(outcome ? 'azDone' : 'azNone'), outcome)}</Note>
        </div>
      )}
      <Note>{t('azNote')}</Note>
    </Section>
  );
}
