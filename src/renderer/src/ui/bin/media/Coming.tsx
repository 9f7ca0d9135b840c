/** The progress of files that are being downloaded from shared links: on each media card, and in a line above them. */

import { Cloud } from 'lucide-react';
import { sizeText } from '#shared/links.ts';
import { DISK_FULL, LINK_ENDED } from '#shared/media.ts';
import { fill, type TextKey, useT } from '#window/i18n/index.ts';
import { comingAssets, useCloud, useStore } from '#window/state/store.ts';
import css from './Coming.module.css';

function wordFor(error: string | undefined): TextKey {
  if (error === DISK_FULL) return 'diskFull';
  if (error === LINK_ENDED) return 'linkEnded';
  return error === undefined || error === 'stopped' ? 'linkUsable' : 'linkRetrying';
}

/** Of the file at a path; `total` is its size in bytes. */
export function ComingBadge({ path, total }: { path: string; total: number }) {
  const t = useT();
  const progress = useCloud((state) => state.progress[path]);
  const { received = 0, error } = progress ?? {};
  const percent = Math.min(100, Math.round((received / (progress?.total || total || 1)) * 100));
  const word = t(wordFor(error));
  if (error === LINK_ENDED) {
    return (
      <p className={css.ended} data-tip={t('linkEndedHint')}>
        {word}
      </p>
    );
  }
  return (
    <div
      className={css.badge}
      data-troubled={error !== undefined}
      role="progressbar"
      aria-label={word}
      aria-valuenow={percent}
      style={{ '--done': `${percent}%` }}
    >
      <Cloud size={12} strokeWidth={1.75} />
      <span className="ltr">{percent}%</span>
      <span>{word}</span>
    </div>
  );
}

export function ComingSummary() {
  const assets = useStore((state) => state.project.assets);
  const coming = comingAssets(assets);
  if (coming.length === 0) return null;
  return <Summary files={coming.map(({ path, cloud }) => ({ path, total: cloud?.total ?? 0 }))} />;
}

function Summary({ files }: { files: { path: string; total: number }[] }) {
  const t = useT();
  const ended = useCloud(({ progress }) => files.filter(({ path }) => progress[path]?.error === LINK_ENDED).length);
  const left = useCloud(({ progress }) =>
    files.reduce((sum, { path, total }) => {
      const { received = 0, error } = progress[path] ?? {};
      return error === LINK_ENDED ? sum : sum + Math.max(0, total - received);
    }, 0),
  );
  const lacksRoom = useCloud(({ progress }) => files.some(({ path }) => progress[path]?.error === DISK_FULL));
  if (ended === files.length) return null;
  return (
    <div className={css.summary}>
      <b>
        <Cloud size={15} strokeWidth={1.75} />
        {fill(t('linkComing'), files.length - ended)}
      </b>
      <span>
        {t('linkLeft')} <span className="ltr">{sizeText(left)}</span> ·{' '}
        {lacksRoom && <strong>{t('diskFull')} · </strong>}
        <em>{t('linkWorkNow')}</em>
      </span>
    </div>
  );
}
