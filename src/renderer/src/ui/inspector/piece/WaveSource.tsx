/** Which sound a sound wave moves with. */

import { useMemo } from 'react';
import { hasSound, listClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import css from './Piece.module.css';
import type { PieceProps } from './UiPieceSection.tsx';

/** Whether two clips are pieces of one file on one track. The list needs only one of them. */
function sameSound(a: Clip, b: Clip): boolean {
  return a.assetId === b.assetId && a.trackId === b.trackId;
}

export function WaveSource({ piece: { source }, put }: PieceProps) {
  const t = useT();
  const clips = useStore((state) => state.project.clips);
  const assets = useStore((state) => state.project.assets);
  const sounds = useMemo(() => {
    const withSound = listClips(clips).filter((clip) => hasSound(clip, assets[clip.assetId ?? '']));
    const present = clips[source ?? ''];
    // The chosen one stays in the list, also after its sound was detached.
    const list = present ? [present, ...withSound] : withSound;
    return list.filter((clip, i) => list.findIndex((other) => sameSound(other, clip)) === i);
  }, [clips, assets, source]);
  return (
    <label className={css.field}>
      <span>{t('uiWaveSource')}</span>
      <select value={source ?? ''} onChange={({ currentTarget }) => put({ source: currentTarget.value || undefined })}>
        <option value="">{t('uiSourceAll')}</option>
        {source && !clips[source] && <option value={source}>{t('uiSourceGone')}</option>}
        {sounds.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
    </label>
  );
}
