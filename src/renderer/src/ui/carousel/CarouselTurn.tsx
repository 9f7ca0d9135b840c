/** Turning a carousel, and tilting its camera, by dragging anywhere on the viewer. */

import type { PointerEvent } from 'react';
import { clamp } from '#shared/numbers.ts';
import { get, propNow, updateCarousel } from '#window/state/store.ts';
import { usePress } from '../parts/input/gestures.ts';
import type { OverlayProps } from '../viewer/clipOnScreen.ts';
import { Cover } from '../viewer/shapes/Cover.tsx';

/** Dragging over this share of the frame's width turns the carousel on by a card. */
const CARD_WAY = 0.2;
/** Degrees that the camera tilts over the whole frame, and how far it can. */
const TILT_WAY = 120;
const MOST_TILT = 60;

export function CarouselTurn({ frame }: OverlayProps) {
  const press = usePress();
  const drag = (event: PointerEvent) => {
    const { carTurn: id, project, playhead } = get();
    const clip = id && project.clips[id];
    if (!clip) return;
    const from = (field: string) => propNow(clip, `car.${field}`, playhead);
    const [turn, tiltX, tiltY] = [from('turn'), from('tiltX'), from('tiltY')];
    const tilted = (degrees: number) => clamp(Math.round(degrees), -MOST_TILT, MOST_TILT);
    press(event, {
      slack: 2,
      onMove: ({ shiftKey }, dx, dy) =>
        updateCarousel(id, {
          tiltX: tilted(tiltX + (TILT_WAY * dy) / frame.height),
          ...(shiftKey
            ? { tiltY: tilted(tiltY + (TILT_WAY * dx) / frame.width) }
            : { turn: Math.round(100 * (turn - dx / (CARD_WAY * frame.width))) / 100 }),
        }),
    });
  };
  return <Cover onPress={drag} />;
}
