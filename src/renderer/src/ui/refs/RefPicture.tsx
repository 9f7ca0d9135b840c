/** The shown reference: a click on it picks a colour while that is asked for. */

import { TriangleAlert } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import type { ReferencePicture } from '#shared/project.ts';
import { pickRefColor } from '#window/jobs/color/refColors.ts';
import { useRefs, useStore } from '#window/state/store.ts';
import { FileImage } from '../parts/pictures/FileImage.tsx';
import { pointIn } from './pointIn.ts';
import css from './Refs.module.css';

/** The reference that is shown in this place: beside the viewer, or over the left part of the frame. */
export function useShownRef(place: 'side' | 'split'): ReferencePicture | undefined {
  const id = useRefs(({ show, mode }) => (mode === place ? show : null));
  return useStore(({ project }) => project.refs?.find((ref) => ref.id === id));
}

export function RefPicture({ picture: { path, name } }: { picture: ReferencePicture }) {
  const [unreadable, setUnreadable] = useState('');
  const pick = (event: MouseEvent<HTMLImageElement>) => {
    if (!useRefs.getState().picking) return;
    event.stopPropagation();
    const point = pointIn(event.currentTarget, event.clientX, event.clientY);
    if (point) pickRefColor(point.u, point.v);
  };
  if (unreadable === path) return <TriangleAlert aria-label={name} size={24} strokeWidth={1.75} />;
  return (
    <FileImage
      className={css.picture}
      path={path}
      alt={name}
      draggable={false}
      onClick={pick}
      onError={() => setUnreadable(path)}
    />
  );
}
