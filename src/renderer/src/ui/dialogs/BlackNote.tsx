/** Before a film is made: where it would be black. */

import { useMemo } from 'react';
import type { Project } from '#shared/project.ts';
import { clock } from '#shared/timecode.ts';
import { blackStretches } from '#shared/timeline/black.ts';
import type { Span } from '#shared/timeline/tracks.ts';
import { useT } from '#window/i18n/index.ts';
import { seek, set } from '#window/state/store.ts';
import css from './BlackNote.module.css';

/** More of them are a way of cutting, or can't be gone through here. */
const MOST = 6;

/** A moment too short for two times has one. */
function spanText(start: number, end: number): string {
  const times = [clock(start), clock(end)];
  return times[0] === times[1] ? clock(start) : times.join(' – ');
}

type BlackNoteProps = {
  project: Project;
  /** What the film is made of; null for all of it. */
  part: Span | null;
};

export function BlackNote({ project, part }: BlackNoteProps) {
  const t = useT();
  const all = useMemo(() => blackStretches(project), [project]);
  const { start: from, end: to } = part ?? { start: 0, end: Number.POSITIVE_INFINITY };
  const black = all.filter(({ start, end }) => start < to && end > from);
  if (black.length === 0) return null;
  const goTo = (time: number) => {
    set({ exportOpen: false });
    seek(time);
  };
  return (
    <div className={css.black}>
      <span>{t('exportBlack')}</span>
      <ul>
        {black.slice(0, MOST).map(({ start, end }) => (
          <li key={start}>
            <button type="button" dir="ltr" title={t('exportBlackHint')} onClick={() => goTo(Math.max(start, from))}>
              {spanText(Math.max(start, from), Math.min(end, to))}
            </button>
          </li>
        ))}
        {black.length > MOST && <li>…</li>}
      </ul>
    </div>
  );
}
