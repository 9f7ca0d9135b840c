/** What the windows that cut by sound have in common: their settings, and what comes of them. */

import { useMemo } from 'react';
import { type Clip, projectDuration } from '#shared/project.ts';
import { type SilenceSettings, SOFT_CUTS, totalLength } from '#shared/speech/silence.ts';
import { clock } from '#shared/timecode.ts';
import { lockedTracks, type Span } from '#shared/timeline/tracks.ts';
import { useT } from '#window/i18n/index.ts';
import { clipsCutAlong, useStore, type whyNotCuttable } from '#window/state/store.ts';
import { clipTitle } from '../parts/clipNames.ts';
import { Chips } from '../parts/controls/Chips.tsx';
import { Slider } from '../parts/controls/Scrub.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import css from './CutSettings.module.css';

const inMs = (seconds: number) => `${Math.round(seconds * 1000)} ms`;

const SLIDERS = {
  threshold: { label: 'silenceLevel', min: -70, max: -15, step: 1, display: (level: number) => `${level} dB` },
  minSilence: { label: 'silenceLength', min: 0.15, max: 2, step: 0.05, display: inMs },
  padding: { label: 'silencePadding', min: 0, max: 0.4, step: 0.01, display: inMs },
} as const;

type CutSliderProps = { field: keyof typeof SLIDERS; value: number; onChange: (value: number) => void };

export function CutSlider({ field, value, onChange }: CutSliderProps) {
  const t = useT();
  const { label, ...row } = SLIDERS[field];
  return (
    <div className={css.slider}>
      <Slider label={t(label)} value={value} onChange={onChange} {...row} />
    </div>
  );
}

export function SoftCut({ value, onChange }: { value: SilenceSettings['soft']; onChange: (seconds: number) => void }) {
  const t = useT();
  return (
    <div className={css.soft}>
      <span data-tip={t('softCutHint')}>{t('softCut')}</span>
      <Chips
        label={t('softCut')}
        chips={SOFT_CUTS.map((value) => ({ value, label: value ? `\u2066${inMs(value)}\u2069` : t('softOff') }))}
        value={value}
        onChange={onChange}
      />
    </div>
  );
}

/** What the cuts make of the film; it stands in the footer. `ranges` are those of the timeline. */
export function CutFigures({ ranges }: { ranges: readonly Span[] }) {
  const t = useT();
  const length = useStore(({ project }) => projectDuration(project));
  const removed = totalLength(ranges);
  const figures = [
    [t('cutsCount'), ranges.length],
    [t('removedTime'), clock(removed)],
    [t('newLength'), clock(Math.max(0, length - removed))],
  ];
  return (
    <dl className={css.figures}>
      {figures.map(([name, figure]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd className="ltr">{figure}</dd>
        </div>
      ))}
    </dl>
  );
}

type CutLimitsProps = {
  /** Why nothing can be cut. */
  refusal: ReturnType<typeof whyNotCuttable>;
  /** The clip whose sound is cut by, and where on the timeline. */
  talk: Clip;
  ranges: readonly Span[];
  /** The clips that keep step with the talk, by their ids: their tracks must not be locked. */
  inStep: ReadonlySet<string> | undefined;
};

/** What the cuts leave alone, and what they go through besides the talk. */
export function CutLimits({ refusal, talk, ranges, inStep }: CutLimitsProps) {
  const t = useT();
  const project = useStore((state) => state.project);
  const along = useMemo(() => clipsCutAlong(project, talk, ranges, inStep), [project, talk, ranges, inStep]);
  if (refusal) return <Alert>{t(refusal)}</Alert>;
  return (
    <>
      {along.length > 0 && (
        <Alert>
          {t('cutAlong')} <bdi>{[...new Set(along.map((clip) => clipTitle(clip, t)))].join(' · ')}</bdi>
        </Alert>
      )}
      {lockedTracks(project).size > 0 && <p className={css.note}>{t('autoCutLocked')}</p>}
    </>
  );
}
