/** The progress of an export that the assistant or another application has started, with a button that stops it. */

import { Square } from 'lucide-react';
import { stopFilm, useFilm } from '#window/assistant/film.ts';
import { useDir, useT } from '#window/i18n/index.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Progress } from '../parts/panels/JobStatus.tsx';
import css from './FilmNote.module.css';

export function FilmNote() {
  const t = useT();
  const dir = useDir();
  const { done, isCleaning } = useFilm();
  if (done === null) return null;
  return (
    <div className={css.film}>
      <Button icon={Square} onClick={stopFilm}>
        {t('chatStop')}
      </Button>
      <div dir={dir}>
        <Progress label={t(isCleaning ? 'exportCleaning' : 'exporting')} progress={done} />
      </div>
    </div>
  );
}
