/** Which clip is being edited: its picture, what it is and how long it lasts. */

import type { ReactNode } from 'react';
import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Clip } from '#shared/project.ts';
import { seqInfo } from '#shared/sequences.ts';
import { timecode } from '#shared/timecode.ts';
import { type Lookup, useT } from '#window/i18n/index.ts';
import { openSequence, useStore } from '#window/state/store.ts';
import { Button } from '../parts/Button.tsx';
import { clipIcon } from '../timeline/clipLabel.ts';
import css from './ClipHead.module.css';

function clipTitle(
  { caption, icon, ui, drawing, glass, carousel, split, text3d, text, name }: Clip,
  t: Lookup,
): string {
  if (caption) return t('motionCaptions');
  if (icon) return t('icon');
  if (ui) return t(`ui_${ui.kind}`);
  if (drawing) return t('drawing');
  if (glass) return t('glass');
  if (carousel) return t('carousel');
  if (split) return t('splitTitle');
  if (text3d) return t('text3d');
  return text ? t('text') : name;
}

type ClipHeadProps = { clip: Clip; thumb: string | undefined; children: ReactNode };

export function ClipHead({ clip, thumb, children }: ClipHeadProps) {
  const t = useT();
  const { nest } = clip;
  const fps = useStore((state) => state.project.fps);
  const sequence = useStore((state) => nest && seqInfo(state.project, nest.seqId)?.name);
  const title = sequence ?? clipTitle(clip, t);
  const Icon = clipIcon(clip);
  return (
    <div className={css.head}>
      <span className={css.picture}>
        {thumb ? <img src={mediaUrl(thumb)} alt="" draggable={false} /> : <Icon size={18} strokeWidth={1.75} />}
      </span>
      <div className={css.words}>
        <b dir="auto" data-tip={title}>
          {title}
        </b>
        <small className="ltr">{timecode(clip.duration, fps)}</small>
      </div>
      {sequence && nest && <Button onClick={() => openSequence(nest.seqId)}>{t('seqOpen')}</Button>}
      {children}
    </div>
  );
}
