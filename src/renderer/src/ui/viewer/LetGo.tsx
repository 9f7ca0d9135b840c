/** Says which clips have lost the video that they followed, stuck to or lay behind. */

import { useEffect } from 'react';
import { useT } from '#window/i18n/index.ts';
import { useLetGo } from '#window/jobs/letGo.ts';
import { useStore } from '#window/state/store.ts';
import { clipLabel } from '../parts/clipNames.ts';
import { useNote } from '../parts/note.ts';
import css from './Viewer.module.css';

export function LetGo() {
  const t = useT();
  const { clips } = useLetGo();
  const [note, say] = useNote();
  // biome-ignore lint/correctness/useExhaustiveDependencies: said once of each edit.
  useEffect(() => {
    if (clips.length) say(clips.map((clip) => clipLabel(clip, t)).join(' · '));
  }, [clips]);
  const dir = useStore(({ lang }) => (lang === 'ar' ? 'rtl' : 'ltr'));
  if (!note) return null;
  return (
    <p role="status" className={css.letGo} dir={dir}>
      <bdi>{note}</bdi>: {t('trackLetGo')}
    </p>
  );
}
