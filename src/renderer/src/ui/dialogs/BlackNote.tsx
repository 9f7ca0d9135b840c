/** The export dialog's note on where the film would be black. */

import { useMemo } from 'react';
import type { Project } from '#shared/project.ts';
import { clock } from '#shared/timecode.ts';
import { blackStretches } from '#shared/timeline/black.ts';
import type { Span } from '#shared/timeline/tracks.ts';
import { useT } from '#window/i18n/index.ts';
import { seek, set } from '#window/state/store.ts';
import css from './BlackNote.module.css';

/** Only so many stretches are listed: a film with more of them has them on purpose. */
const MOST = 6;

/** The start and the end, or one time where both read the same. */
function spanText(start: number, end: number): string {
  const times = [clock(start), clock(end)];
  return times[0] === times[1] ? clock(start) : times.join(' – ');
}

type BlackNoteProps = {
  project: Project;
  /** The part that is exported; null for the whole film. */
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
