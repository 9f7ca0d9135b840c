/** What the dialogs that cut by sound share: their settings, and what the cuts will do. */

import { useMemo } from 'react';
import { type Clip, projectDuration } from '#shared/project.ts';
import { type SilenceSettings, SOFT_CUTS, totalLength } from '#shared/speech/silence.ts';
import { clock } from '#shared/timecode.ts';
import { lockedTracks, type Span } from '#shared/timeline/tracks.ts';
import { type Lookup, useT } from '#window/i18n/index.ts';
import { clipsCutAlong, useStore, type whyNotCuttable } from '#window/state/store.ts';
import { clipTitle } from '../parts/clipNames.ts';
import { Chips } from '../parts/controls/Chips.tsx';
import { Slider } from '../parts/controls/Scrub.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import css from './CutSettings.module.css';

const MS = 1000;

/** `scale`: what is shown and typed for 1. Times are kept in seconds, and shown in milliseconds. */
const SLIDERS = {
  threshold: { label: 'silenceLevel', scale: 1, unit: ' dB', min: -70, max: -15, step: 1 },
  minSilence: { label: 'silenceLength', scale: MS, unit: ' ms', min: 150, max: 2000, step: 50 },
  padding: { label: 'silencePadding', scale: MS, unit: ' ms', min: 0, max: 400, step: 10 },
} as const;

type CutSliderProps = { field: keyof typeof SLIDERS; value: number; onChange: (value: number) => void };

export function CutSlider({ field, value, onChange }: CutSliderProps) {
  const t = useT();
  const { label, scale, ...row } = SLIDERS[field];
  return (
    <div className={css.slider}>
      <Slider
        label={t(label)}
        value={Math.round(value * scale)}
        onChange={(shown) => onChange(shown / scale)}
        {...row}
      />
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
        chips={SOFT_CUTS.map((value) => ({ value, label: value ? `\u2066${value * MS} ms\u2069` : t('softOff') }))}
        value={value}
        onChange={onChange}
      />
    </div>
  );
}

/** How many cuts there are and how long the film will be, for the dialog's footer. `ranges` are in timeline seconds. */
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

/** Says that these clips are cut along with the talk. */
export function cutAlongText(clips: readonly Clip[], t: Lookup): string {
  const names = new Set(clips.map((clip) => clipTitle(clip, t)));
  return `${t('cutAlong')} \u2068${[...names].join(' · ')}\u2069`;
}

type CutLimitsProps = {
  /** Why nothing can be cut. */
  refusal: ReturnType<typeof whyNotCuttable>;
  /** The clip by whose sound is cut, and the cuts in timeline seconds. */
  talk: Clip;
  ranges: readonly Span[];
  /** The ids of the clips that have to stay in sync with the talk: their tracks must not be locked. */
  inStep: ReadonlySet<string> | undefined;
};

/** Says what the cuts leave alone, and what else they go through besides the talk. */
export function CutLimits({ refusal, talk, ranges, inStep }: CutLimitsProps) {
  const t = useT();
  const project = useStore((state) => state.project);
  const alsoCut = useMemo(() => clipsCutAlong(project, talk, ranges, inStep), [project, talk, ranges, inStep]);
  if (refusal) return <Alert>{t(refusal)}</Alert>;
  return (
    <>
      {alsoCut.length > 0 && <Alert>{cutAlongText(alsoCut, t)}</Alert>}
      {lockedTracks(project).size > 0 && <p className={css.note}>{t('autoCutLocked')}</p>}
    </>
  );
}
