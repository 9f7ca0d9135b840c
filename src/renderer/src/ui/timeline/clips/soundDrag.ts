/** What a press does on a clip's volume line, on its points, and on the knobs of the fades. */

import type { PointerEvent as ReactPointerEvent } from 'react';
import { create } from 'zustand';
import { keyToTimeline } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import * as store from '#window/state/store.ts';
import { isModHeld } from '../../parts/input/combos.ts';
import type { BeginPress } from '../../parts/input/gestures.ts';
import { laneTime } from '../view.ts';
import { KNOB_ROOM, lineSpan, type SoundPart } from './soundShape.ts';

function volumeText(v: number): string {
  const db = 20 * Math.log10(v);
  const level = v > 0 ? `${db > 0 ? '+' : ''}${db.toFixed(1)}` : '-∞';
  return `${Math.round(v * 100)}% · ${level} dB`;
}

function fadeText(seconds: number): string {
  if (seconds === 0) return '0';
  return seconds < 1 ? `${Math.round(seconds * 1000)} ms` : `${seconds.toFixed(2)} s`;
}

/** What a drag shows beside the pointer, in seconds from the clip's start. */
type Level = { at: number; text: string };

/** The level of the running drag, with the clip that it belongs to. */
export const useDragLevel = create<{ id: string | null } & Level>(() => ({ id: null, at: 0, text: '' }));

/** Works out one step of a drag, from the seconds and pixels since the press. */
type Drag = (seconds: number, dy: number, moved: PointerEvent) => Level;

/** The indexes of the points that a drag of the line at `t` takes along. */
function pointsBeside(times: number[], t: number): number[] {
  const next = times.findIndex((time) => time > t);
  if (next < 0) return [times.length - 1];
  return next === 0 ? [0] : [next - 1, next];
}

/** The level after a drag by `dy` pixels on a block of that height. */
function draggedVolume(v: number, dy: number, height: number): number {
  return store.yToVolume(store.volumeToY(v) + dy / lineSpan(height));
}

/** Drags one point of the line. */
function pointDrag(id: string, index: number, height: number): Drag {
  const now = () => {
    const clip = store.get().project.clips[id];
    const point = clip?.keys?.volume?.[index];
    return { at: clip && point ? keyToTimeline(clip, point.t) - clip.start : 0, level: point?.v ?? 0 };
  };
  const { at, level } = now();
  return (seconds, dy, { shiftKey }) => {
    const v = draggedVolume(level, dy, height);
    store.moveVolumePoints(id, [index], [v], shiftKey ? 0 : at + seconds - now().at);
    return { at: at + seconds, text: volumeText(v) };
  };
}

/** Drags the whole line, or between points the stretch that was pressed, `at` seconds into the clip. */
function lineDrag(clip: Clip, at: number, height: number): Drag {
  const { id, start, volume, keys } = clip;
  const points = keys?.volume ?? [];
  if (!points.length)
    return (_, dy) => {
      const v = draggedVolume(volume, dy, height);
      store.setLineVolume(id, v);
      return { at, text: volumeText(v) };
    };
  const taken = pointsBeside(
    points.map((point) => keyToTimeline(clip, point.t) - start),
    at,
  );
  return (_, dy) => {
    const levels = taken.map((index) => draggedVolume(points[index]!.v, dy, height));
    store.moveVolumePoints(id, taken, levels);
    return { at, text: volumeText(levels[0]!) };
  };
}

function fadeDrag({ id, duration, fadeIn, fadeOut }: Clip, side: 'in' | 'out'): Drag {
  const least = KNOB_ROOM / store.get().pps;
  const length = Math.max(least, side === 'in' ? fadeIn : fadeOut);
  return (seconds) => {
    const dragged = length + (side === 'in' ? seconds : -seconds);
    store.setFade(id, side, dragged <= least + 1 / store.get().pps ? 0 : dragged);
    const now = store.get().project.clips[id];
    const fade = (side === 'in' ? now?.fadeIn : now?.fadeOut) ?? 0;
    return { at: side === 'in' ? fade : duration - fade, text: fadeText(fade) };
  };
}

function dragOf(event: ReactPointerEvent, clip: Clip, part: SoundPart, height: number): Drag {
  if (part.on === 'knob') return fadeDrag(clip, part.side);
  if (part.on === 'point') return pointDrag(clip.id, part.index, height);
  const t = laneTime(event.clientX);
  const added = isModHeld(event) ? store.addVolumePoint(clip.id, t) : -1;
  return added < 0 ? lineDrag(clip, t - clip.start, height) : pointDrag(clip.id, added, height);
}

/** `height` is that of the clip's block. */
export function pressSound(
  event: ReactPointerEvent,
  clip: Clip,
  part: SoundPart,
  height: number,
  press: BeginPress,
): void {
  event.preventDefault();
  if (!store.get().selection.includes(clip.id)) store.selectWhole(clip.id);
  const from = laneTime(event.clientX);
  const drag = dragOf(event, clip, part, height);
  press(event, {
    slack: 1,
    onMove: (moved, _, dy) =>
      useDragLevel.setState({ id: clip.id, ...drag(laneTime(moved.clientX) - from, dy, moved) }),
    onEnd: () => useDragLevel.setState({ id: null }),
  });
}
