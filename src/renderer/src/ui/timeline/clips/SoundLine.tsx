/** What the pointer takes hold of on a clip's volume line: the line itself, its points and the knobs of the fades. */

import { memo, type PointerEvent as ReactPointerEvent, useState } from 'react';
import { keyToTimeline } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { modHeld } from '../../commands.ts';
import { usePress } from '../../parts/gestures.ts';
import { tip } from '../../parts/Tooltip.tsx';
import { laneTime } from '../view.ts';
import css from './ClipView.module.css';
import { KNOB_ROOM, lineSpan, lineY, soundLine } from './soundShape.ts';

const { get, volumeToY, yToVolume } = store;

export function volumeText(v: number): string {
  const db = 20 * Math.log10(v);
  const level = v > 0 ? `${db > 0 ? '+' : ''}${db.toFixed(1)}` : '-∞';
  return `${Math.round(v * 100)}% · ${level} dB`;
}

function fadeText(seconds: number): string {
  if (seconds === 0) return '0';
  return seconds < 1 ? `${Math.round(seconds * 1000)} ms` : `${seconds.toFixed(2)} s`;
}

/** The points that a press between or beside them takes along. */
function around(times: number[], t: number): number[] {
  const next = times.findIndex((time) => time > t);
  if (next < 0) return [times.length - 1];
  return next === 0 ? [0] : [next - 1, next];
}

/** What a drag shows beside the pointer, in seconds from the clip's start. */
type Tip = { at: number; text: string };

type SoundLineProps = { clip: Clip; height: number };

export const SoundLine = memo(function SoundLine({ clip, height }: SoundLineProps) {
  const t = useT();
  const press = usePress();
  const [shown, setShown] = useState<Tip | null>(null);
  const { id, start, duration, fadeIn, fadeOut } = clip;
  const span = lineSpan(height);
  const keys = clip.keys?.volume ?? [];
  const times = keys.map((key) => keyToTimeline(clip, key.t) - start);

  /** A press on a part of the line; with the split tool it is left to the clip. */
  const take = (event: ReactPointerEvent, begin: () => (seconds: number, dy: number, moved: PointerEvent) => Tip) => {
    if (event.button !== 0 || get().tool === 'split') return;
    event.stopPropagation();
    event.preventDefault();
    if (!get().selection.includes(id)) store.select([id]);
    const from = laneTime(event.clientX);
    const drag = begin();
    press(event, {
      slack: 1,
      onMove: (moved, _, dy) => setShown(drag(laneTime(moved.clientX) - from, dy, moved)),
      onEnd: () => setShown(null),
    });
  };

  const lowered = (v: number, dy: number) => yToVolume(volumeToY(v) + dy / span);

  /** Drags one point from where it is shown, `at` seconds into the clip. */
  const dragPoint = (index: number, at: number) => {
    const pointNow = () => get().project.clips[id]?.keys?.volume?.[index];
    const level = pointNow()?.v ?? clip.volume;
    return (seconds: number, dy: number, moved: PointerEvent) => {
      const v = lowered(level, dy);
      const now = pointNow();
      const step = now && !moved.shiftKey ? at + seconds - (keyToTimeline(clip, now.t) - start) : 0;
      store.moveVolumePoints(id, [index], [v], step);
      return { at: at + seconds, text: volumeText(v) };
    };
  };

  const pressLine = (event: ReactPointerEvent) =>
    take(event, () => {
      const at = laneTime(event.clientX) - start;
      if (modHeld(event)) {
        const index = store.addVolumePoint(id, start + at);
        if (index >= 0) return dragPoint(index, at);
      }
      if (!keys.length)
        return (_, dy) => {
          const v = lowered(clip.volume, dy);
          store.setLineVolume(id, v);
          return { at, text: volumeText(v) };
        };
      const taken = around(times, at);
      return (_, dy) => {
        const levels = taken.map((index) => lowered(keys[index]!.v, dy));
        store.moveVolumePoints(id, taken, levels);
        return { at, text: volumeText(levels[0]!) };
      };
    });

  const pressKnob = (event: ReactPointerEvent, side: 'in' | 'out') =>
    take(event, () => {
      const least = KNOB_ROOM / get().pps;
      const length = Math.max(least, side === 'in' ? fadeIn : fadeOut);
      return (seconds) => {
        const dragged = length + (side === 'in' ? seconds : -seconds);
        store.setFade(id, side, dragged <= least + 1 / get().pps ? 0 : dragged);
        const now = get().project.clips[id];
        const fade = (side === 'in' ? now?.fadeIn : now?.fadeOut) ?? 0;
        return { at: side === 'in' ? fade : duration - fade, text: fadeText(fade) };
      };
    });

  const points = soundLine(clip, height)
    .map((point) => point.join())
    .join(' ');
  return (
    <>
      <svg className={css.sound} viewBox={`0 0 ${duration} ${height}`} preserveAspectRatio="none" aria-hidden="true">
        <polyline className={css.reach} points={points} onPointerDown={pressLine} />
        {keys.map((key, index) => (
          <path
            key={key.t}
            className={css.point}
            d={`M${times[index]} ${lineY(key.v, height)}h0`}
            onPointerDown={(event) => take(event, () => dragPoint(index, times[index]!))}
            onDoubleClick={(event) => {
              event.stopPropagation();
              store.removeVolumePoint(id, index);
            }}
          />
        ))}
      </svg>
      {(['in', 'out'] as const).map((side) => {
        const fade = side === 'in' ? fadeIn : fadeOut;
        return (
          <i
            key={side}
            className={css.knob}
            style={{ '--share': fade / duration }}
            data-side={side}
            {...tip(t(side === 'in' ? 'fadeIn' : 'fadeOut'))}
            onPointerDown={(event) => pressKnob(event, side)}
          />
        );
      })}
      {shown && (
        <output className={`${css.level} ltr`} style={{ '--share': shown.at / duration }}>
          {shown.text}
        </output>
      )}
    </>
  );
});
