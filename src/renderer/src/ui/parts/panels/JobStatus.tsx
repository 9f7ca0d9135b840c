/** The progress and the problems of the mattes and motion tracks that a clip waits for. */

import type { ReactNode } from 'react';
import type { Clip } from '#shared/project.ts';
import type { FollowLink } from '#shared/tracking/follow.ts';
import { type MatteUse, matteId, matteJobKey } from '#shared/tracking/mattes.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { type Lookup, type TextKey, useT } from '#window/i18n/index.ts';
import { retryMatte } from '#window/jobs/tracking/mattes.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../controls/Button.tsx';
import { Alert } from './Alert.tsx';
import css from './JobStatus.module.css';

type Problems = Partial<Record<string, TextKey>>;

const PROBLEMS: Problems = { 'no-helper': 'matteNoHelper', stopped: 'matteStopped' };
const MATTE_PROBLEMS: Problems = {
  ...PROBLEMS,
  'nothing-there': 'matteNothing',
  'no-face': 'matteNoFace',
  'not-flat': 'matteNotFlat',
};
const TRACK_PROBLEMS: Problems = {
  ...PROBLEMS,
  'nothing-there': 'trackLost',
  'no-face': 'trackNoFace',
  'no-motion': 'steadyNothing',
  'no-footage': 'trackNoFootage',
};

/** Problems that a second try can't solve. */
const FINAL = ['nothing-there', 'not-flat'];

/** The text for a problem's code. An unknown code is returned as it is. */
export function matteProblem(code: string, t: Lookup): string {
  const text = MATTE_PROBLEMS[code];
  return text ? t(text) : code;
}

export function trackProblem(code: string, t: Lookup): string {
  const text = TRACK_PROBLEMS[code];
  return text ? t(text) : code;
}

/** The state of one matte of a clip. It shows nothing once the matte is there, unless nobody was found. */
export function MatteStatus({ clip, use }: { clip: Clip; use: MatteUse }) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[clip.assetId ?? '']);
  const job = useStore(({ matteJobs }) => matteJobs[matteJobKey(clip.assetId ?? '', matteId(use))]);
  if (!asset) return null;
  if (job?.error !== undefined) {
    const retry = <Button onClick={() => retryMatte(asset.id, use)}>{t('retry')}</Button>;
    return <Alert action={!FINAL.includes(job.error) && retry}>{matteProblem(job.error, t)}</Alert>;
  }
  if (job) return <Progress label={t('matteWorking')} progress={job.progress} />;
  const matte = asset.mattes?.[matteId(use)];
  if (matte?.empty) {
    // With an empty cut-out, nothing of the clip is seen.
    return use === clip.cutout ? <Alert>{t('matteNobody')}</Alert> : <Line>{t('matteNobody')}</Line>;
  }
  if (matte) return null;
  return <Line>{t(asset.missing ? 'missing' : 'matteQueued')}</Line>;
}

type TrackStatusProps = {
  assetId: string;
  link: Pick<FollowLink, 'track' | 'pending'>;
  /** The subject is held in place, and not followed. */
  held?: boolean;
};

export function TrackStatus({ assetId, link, held = false }: TrackStatusProps) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[assetId]);
  const job = useStore(({ trackJobs }) => trackJobs[trackJobKey(assetId, link.track)]);
  if (job?.error !== undefined) return <Alert>{trackProblem(job.error, t)}</Alert>;
  if (job) return <Progress label={t('trackWorking')} progress={job.progress} />;
  const untracked = asset && !asset.tracks?.[link.track] ? asset : null;
  if (untracked?.missing) return <Line>{t('missing')}</Line>;
  // A file from a link is tracked once it is here.
  if (link.pending || untracked?.cloud?.pending) return <Progress label={t('trackWorking')} progress={0} />;
  return <Line isGood>{t(readyText(link.track, held))}</Line>;
}

function readyText(track: string, held: boolean): TextKey {
  if (track.startsWith('camera')) return 'steadyReady';
  if (track.startsWith('face')) return held ? 'lockOnFace' : 'trackOnFace';
  return held ? 'lockOnObject' : 'trackOnObject';
}

function Line({ isGood, children }: { isGood?: boolean; children: ReactNode }) {
  return (
    <p className={css.line} data-good={isGood}>
      {children}
    </p>
  );
}

type ProgressProps = {
  label: string;
  /** 0 to 1. */
  progress: number;
  /** Stands under the bar in place of the label and the percentage. */
  children?: ReactNode;
};

export function Progress({ label, progress, children }: ProgressProps) {
  const done = Math.round(progress * 100);
  return (
    <div className={css.progress}>
      <div role="progressbar" aria-label={label} aria-valuenow={done} style={{ '--done': `${done}%` }} />
      <Line>
        {children ?? (
          <>
            {label} <span className="ltr">{done}%</span>
          </>
        )}
      </Line>
    </div>
  );
}
