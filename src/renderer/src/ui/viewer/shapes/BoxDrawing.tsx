/** Drawing a box around what a clip is to follow, or a video to be locked onto. */

import { type PointerEvent, useEffect, useState } from 'react';
import { trackBox } from '#window/jobs/tracking/follow.ts';
import { set } from '#window/state/store.ts';
import { usePress } from '../../parts/input/gestures.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import { Cover } from './Cover.tsx';
import css from './Shapes.module.css';

/** Smaller boxes, in screen pixels, are taken as mistakes. */
const SMALLEST = 8;

function leave(): void {
  set({ drawingBox: null });
}

export function BoxDrawing({ frame, pointAt }: OverlayProps) {
  // The hook is called on each render; draw uses what it returned to start the drag.
  const press = usePress();
  const [sketch, setSketch] = useState<{ x: number; y: number; w: number; h: number } | null>(null);
  // Picking another clip ends it too.
  useEffect(() => leave, []);

  const draw = (event: PointerEvent) => {
    event.preventDefault();
    const from = pointAt(event);
    // The pressed point stays one corner whichever way the pointer goes: from x 100, a dx of -30
    // gives x 70 and w 30, so no size is negative.
    const boxTo = (dx: number, dy: number) => ({
      x: from.x + Math.min(0, dx),
      y: from.y + Math.min(0, dy),
      w: Math.abs(dx),
      h: Math.abs(dy),
    });
    // Kept in a variable beside the state, because onEnd is a closure from the render in which the
    // press began and would see an old sketch there.
    let box = boxTo(0, 0);
    press(event, {
      gesture: false,
      onMove: (_, dx, dy) => {
        box = boxTo(dx, dy);
        setSketch(box);
      },
      onEnd: (cancelled) => {
        setSketch(null);
        const { x, y, w, h } = box;
        // One short side is enough to drop the box: 7 × 200 starts no tracking, 8 × 8 does.
        if (cancelled || w < SMALLEST || h < SMALLEST) return;
        const { k, width, height } = frame;
        // Turns the corner into the box's middle, counted from the middle of the frame, and takes
        // the scale out. With a width of 800 and k 0.5, x 500 and w 100 become (500 + 50 - 400) /
        // 0.5 = 300 and 200.
        trackBox({ x: (x + w / 2 - width / 2) / k, y: (y + h / 2 - height / 2) / k, w: w / k, h: h / k });
      },
      putBack: leave,
    });
  };
  return (
    <>
      <Cover onPress={draw} />
      {sketch && (
        <svg className={css.sketch} aria-hidden="true">
          <rect x={sketch.x} y={sketch.y} width={sketch.w} height={sketch.h} />
        </svg>
      )}
    </>
  );
}
