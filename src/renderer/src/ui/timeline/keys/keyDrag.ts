/** What a press on the key rows does: picks keyframes and moves them, or draws a box around those to pick. */

import type { MouseEvent, PointerEvent } from 'react';
import { listOf } from '#shared/motion/keyPaths.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { SNAP_PX } from '#shared/timeline/snapping.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import type { KeyRef } from '#window/state/fields/keys.ts';
import { get, moveKeysFrom, sameKey, seek, selectKeys, set } from '#window/state/store.ts';
import type { BeginPress } from '../../parts/input/gestures.ts';
import { showSnapGuide } from '../RangeMarks.tsx';
import { laneTime, timeAtClientX } from '../view.ts';
import { markAt } from './marks.ts';

/** A press becomes a drag after this many pixels: sideways on a keyframe, and any way beside them. */
const KEY_SLACK = 3;
const BOX_SLACK = 4;

function middleOf(row: HTMLElement): number {
  const { top, bottom } = row.getBoundingClientRect();
  return (top + bottom) / 2;
}

/** The picked keyframes of a clip. */
export function pickedKeys(clip: Clip): KeyRef[] {
  const { keySel } = get();
  return keySel?.clipId === clip.id ? keySel.keys : [];
}

/** The keyframe under the pointer, and where the middle of its row is in the window. */
export function keyUnder({ target, clientX, clientY }: MouseEvent, clip: Clip): { ref: KeyRef; middle: number } | null {
  const row = target instanceof Element ? target.closest<HTMLElement>('[data-prop]') : null;
  const prop = row?.dataset.prop ?? '';
  const list = listOf(clip, prop);
  if (!row || !list) return null;
  const middle = middleOf(row);
  const { pps } = get();
  const key = markAt(clip, list, laneTime(clientX) * pps, clientY - middle, pps);
  return key && { ref: { prop, t: key.t }, middle };
}

/** The first place that a keyframe dragged to `t` is near enough to. */
function snapTo(clip: Clip, t: number): number | null {
  const { snapping, playhead, pps } = get();
  const points = snapping ? [playhead, clip.start, clipEnd(clip)] : [];
  return points.find((point) => Math.abs(point - t) * pps <= SNAP_PX) ?? null;
}

export function pressKey(event: PointerEvent, clip: Clip, ref: KeyRef, press: BeginPress): void {
  const { fps } = get().project;
  const wasPicked = pickedKeys(clip).some((key) => sameKey(key, ref, fps));
  if (event.shiftKey || !wasPicked) selectKeys(clip.id, [ref], event.shiftKey);
  if (event.shiftKey && wasPicked) return;

  const refs = pickedKeys(clip);
  const grabbed = timeOfSecond(clip, ref.t);
  const from = laneTime(event.clientX);
  let dragged = false;
  let at = grabbed;
  press(event, {
    onMove(moved, dx) {
      dragged ||= Math.abs(dx) >= KEY_SLACK;
      if (!dragged) return;
      const to = grabbed + laneTime(moved.clientX) - from;
      const line = moved.shiftKey ? null : snapTo(clip, to);
      showSnapGuide(line);
      const frame = snapToFrame(line ?? to, fps);
      if (frame === at) return;
      at = frame;
      selectKeys(clip.id, moveKeysFrom(clip, refs, at - grabbed));
    },
    onEnd(cancelled) {
      showSnapGuide(null);
      if (!dragged && !cancelled && !event.shiftKey && wasPicked) selectKeys(clip.id, [ref]);
    },
  });
}

/** A part of the lanes: timeline times, and pixels from the upper edge of the rows. */
type Area = { start: number; end: number; top: number; bottom: number };

function keysInside(clip: Clip, rows: HTMLElement, { start, end, top, bottom }: Area): KeyRef[] {
  const half = 0.5 / get().project.fps;
  const above = rows.getBoundingClientRect().top;
  return [...rows.querySelectorAll<HTMLElement>('[data-prop]')].flatMap((row) => {
    const middle = middleOf(row) - above;
    if (middle < top || middle > bottom) return [];
    const prop = row.dataset.prop!;
    const inside = (listOf(clip, prop) ?? []).filter(({ t }) => {
      const at = timeOfSecond(clip, t);
      return at >= start - half && at <= end + half;
    });
    return inside.map(({ t }) => ({ prop, t }));
  });
}

/** Draws `box` from the press to the pointer, and picks the keyframes inside; a click goes to its time. */
export function pressLanes(
  event: PointerEvent,
  clip: Clip,
  rows: HTMLElement,
  box: HTMLElement,
  press: BeginPress,
): void {
  const add = event.shiftKey;
  const top = () => rows.getBoundingClientRect().top;
  const pressed = { t: laneTime(event.clientX), y: event.clientY - top() };
  let area: Area;

  press(event, {
    gesture: false,
    slack: BOX_SLACK,
    onMove({ clientX, clientY }) {
      const [t, y] = [laneTime(clientX), clientY - top()];
      area = {
        start: Math.min(pressed.t, t),
        end: Math.max(pressed.t, t),
        top: Math.min(pressed.y, y),
        bottom: Math.max(pressed.y, y),
      };
      const { pps } = get();
      box.hidden = false;
      Object.assign(box.style, {
        left: `${area.start * pps}px`,
        width: `${(area.end - area.start) * pps}px`,
        top: `${area.top}px`,
        height: `${area.bottom - area.top}px`,
      });
    },
    onEnd(cancelled, dragged) {
      box.hidden = true;
      if (cancelled) return;
      const keys = dragged ? keysInside(clip, rows, area) : [];
      if (keys.length) selectKeys(clip.id, keys, add);
      else if (!add) set({ keySel: null });
      if (!dragged) seek(timeAtClientX(event.clientX));
    },
  });
}
