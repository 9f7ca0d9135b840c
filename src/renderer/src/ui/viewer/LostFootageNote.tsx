/** Says which clips have lost the video that they followed, stuck to or lay behind. */

import { useEffect } from 'react';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { useLostFootage } from '#window/jobs/tracking/lostFootage.ts';
import { useStore } from '#window/state/store.ts';
import { clipLabel } from '../parts/clipNames.ts';
import { useNote } from '../parts/panels/useNote.ts';
import css from './Viewer.module.css';

export function LostFootageNote() {
  const t = useT();
  const { clips, inFront } = useLostFootage();
  const [note, say] = useNote();
  // biome-ignore lint/correctness/useExhaustiveDependencies: said once of each edit.
  useEffect(() => {
    if (clips.length + inFront.length) say('');
  }, [clips, inFront]);
  const dir = useStore(({ lang }) => (lang === 'ar' ? 'rtl' : 'ltr'));
  if (note === null) return null;
  const line = (those: Clip[], text: TextKey) =>
    those.length > 0 && (
      <div>
        <bdi>{those.map((clip) => clipLabel(clip, t)).join(' · ')}</bdi>: {t(text)}
      </div>
    );
  return (
    <div role="status" className={css.letGo} dir={dir}>
      {line(clips, 'trackLetGo')}
      {line(inFront, 'behindLetGo')}
    </div>
  );
}
