/** Frames to put round the picked pictures and videos. */

import { useState } from 'react';
import { isFootage } from '#shared/layers/kind.ts';
import { FRAME_STYLES, type FrameStyle } from '#shared/layers/photoFrame.ts';
import { useT } from '#window/i18n/index.ts';
import { type EditorState, get, setPhotoFrame, useStore } from '#window/state/store.ts';
import { Note } from '../parts/panels/Section.tsx';
import { showNoteAt } from '../parts/panels/Tooltip.tsx';
import { FrameThumb } from './FrameThumb.tsx';
import css from './PhotoFrame.module.css';

/** The picked clips that can wear a frame. */
function pickedFootage({ selection, project }: EditorState): string[] {
  // Ids without a clip in the project are dropped first, so `isFootage` is called only with a clip
  // that exists.
  return selection.filter((id) => project.clips[id] && isFootage(project.clips[id]));
}

export function PhotoFrameGallery() {
  const t = useT();
  // The selector gives a boolean because `pickedFootage` builds a new array on each call. The
  // gallery then renders again for it only when the answer flips.
  const hasPicked = useStore((state) => pickedFootage(state).length > 0);
  // Leaving a card clears this only while it still names that card, so a late leave can't stop the
  // thumbnail of the card entered next.
  const [over, setOver] = useState<FrameStyle | null>(null);
  const put = (style: FrameStyle, card: Element) => {
    // The selection is read at the click, not taken from the last render, so the frame goes to
    // what is picked at that moment.
    const picked = pickedFootage(get());
    if (picked.length > 0) setPhotoFrame(picked, { style });
    else showNoteAt(card, t('framePickFirst'));
  };
  return (
    <div className={css.gallery}>
      <div className={css.grid}>
        {FRAME_STYLES.map((style) => (
          <button
            key={style}
            type="button"
            data-tip={t('frameHint')}
            onPointerEnter={() => setOver(style)}
            onPointerLeave={() => setOver((now) => (now === style ? null : now))}
            onClick={({ currentTarget }) => put(style, currentTarget)}
          >
            <FrameThumb style={style} live={over === style} />
            {t(`frame_${style}`)}
          </button>
        ))}
      </div>
      {!hasPicked && <Note>{t('framePickFirst')}</Note>}
    </div>
  );
}
