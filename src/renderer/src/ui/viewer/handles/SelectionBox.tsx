/** The outline of the picked clip on the picture, with a handle on each corner that scales it. */

import type { PointerEvent } from 'react';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { get, useStore } from '#window/state/store.ts';
import { usePress } from '../../parts/input/gestures.ts';
import { type OverlayProps, useClipOnScreen } from '../clipOnScreen.ts';
import { cornerOf, cursorTowards, outlineOf } from '../geometry.ts';
import { toolInUse } from '../tools.ts';
import css from '../Viewer.module.css';
import { dragCorner } from './clipDrag.ts';

/** Degrees clockwise from the right. */
const CORNERS = [45, 135, 225, 315];

/**
 * Shows nothing when no clip is on the picture, while a text is edited or a tool is in use, and
 * for a clip with a pin. The hooks all run before that return, since React needs them in the same
 * order at each render.
 */
export function SelectionBox({ frame, pointAt }: OverlayProps) {
  const press = usePress();
  const viewed = useClipOnScreen(frame);
  const busy = useStore((state) => state.textEdit !== null || !!toolInUse(state));
  if (!viewed || busy || viewed.clip.pin) return null;
  const { box } = viewed;
  const { x, y, w, h, rotation } = outlineOf(box, frame);
  // A clip on a locked track keeps its outline but gets no handles.
  const locked = lockedTracks(viewed.project).has(viewed.clip.trackId);

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    event.stopPropagation();
    // Other buttons, and presses during playback, start no drag, but they have been stopped from
    // bubbling by then.
    if (event.button !== 0 || get().playing) return;
    dragCorner(event, pointAt(event), viewed, frame, press);
  };
  // The cursor turns with the box: on a clip rotated by 90 degrees, the handle at 45 asks for the
  // cursor for 135.
  const handle = (towards: number) => {
    const corner = cornerOf(box, towards, frame);
    return (
      <i
        key={towards}
        className={css.handle}
        style={{ translate: `${corner.x}px ${corner.y}px`, cursor: cursorTowards(towards + box.rotation) }}
        onPointerDown={onPointerDown}
      />
    );
  };
  return (
    <>
      <div
        className={css.box}
        style={{ width: w, height: h, transform: `translate(${x - w / 2}px, ${y - h / 2}px) rotate(${rotation}deg)` }}
      />
      {!locked && CORNERS.map(handle)}
    </>
  );
}
