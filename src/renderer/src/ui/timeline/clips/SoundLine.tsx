/** The cursors over a clip's volume line, its points and the knobs of the fades, and the level that a drag gives. */

import { memo } from 'react';
import { keyToTimeline } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import css from './ClipView.module.css';
import { useDragLevel } from './soundDrag.ts';
import { lineY, soundLine } from './soundShape.ts';

type SoundLineProps = { clip: Clip; height: number };

export const SoundLine = memo(function SoundLine({ clip, height }: SoundLineProps) {
  const t = useT();
  const level = useDragLevel((state) => (state.id === clip.id ? state : null));
  const { start, duration, fadeIn, fadeOut } = clip;
  const line = soundLine(clip, height)
    .map((point) => point.join())
    .join(' ');
  return (
    <>
      <svg className={css.sound} viewBox={`0 0 ${duration} ${height}`} preserveAspectRatio="none" aria-hidden="true">
        <polyline className={css.reach} points={line} />
        {clip.keys?.volume?.map(({ t: at, v }) => (
          <path key={at} className={css.point} d={`M${keyToTimeline(clip, at) - start} ${lineY(v, height)}h0`} />
        ))}
      </svg>
      {(['in', 'out'] as const).map((side) => (
        <i
          key={side}
          className={css.knob}
          style={{ '--share': (side === 'in' ? fadeIn : fadeOut) / duration }}
          data-side={side}
          {...tip(t(side === 'in' ? 'fadeIn' : 'fadeOut'))}
        />
      ))}
      {level && (
        <output className={`${css.level} ltr`} style={{ '--share': level.at / duration }}>
          {level.text}
        </output>
      )}
    </>
  );
});
