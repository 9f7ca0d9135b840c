/** Work on a cut-out with the pointer: correcting it with the brush, and pointing at what is to stay. */

import type { PointerEvent } from 'react';
import { footageTime } from '#shared/motion/ramp.ts';
import { beginCutStroke, extendCutStroke, get, setCutout, setLayerMatte } from '#window/state/store.ts';
import { usePress } from '../../parts/input/gestures.ts';
import { type OverlayProps, usePictureArea } from '../clipOnScreen.ts';
import { shareOfArea } from '../geometry.ts';
import { distance } from '../handles/dragMaths.ts';
import { Cover } from './Cover.tsx';

/** Points of a stroke that are closer than this, in screen pixels, to the one before are left out. */
const MIN_STEP = 2;

export function CutPainting({ frame, pointAt }: OverlayProps) {
  const press = usePress();
  const viewed = usePictureArea(frame);
  if (!viewed?.clip) return <Cover />;
  const { clip, area } = viewed;

  const paint = (event: PointerEvent) => {
    let last = pointAt(event);
    const { x, y } = shareOfArea(area, last);
    press(event, {
      onStart: () => beginCutStroke(clip.id, x, y),
      onMove: (moved) => {
        const point = pointAt(moved);
        if (distance(point, last) < MIN_STEP) return;
        last = point;
        const { x, y } = shareOfArea(area, point);
        extendCutStroke(clip.id, x, y);
      },
    });
  };
  return <Cover onPress={paint} />;
}

export function ObjectPick({ frame, pointAt }: OverlayProps) {
  const viewed = usePictureArea(frame);
  if (!viewed?.clip) return <Cover />;
  const { clip, area, t } = viewed;

  const pick = (event: PointerEvent) => {
    const { x, y } = shareOfArea(area, pointAt(event));
    const isInside = x >= 0 && x <= 1 && y >= 0 && y <= 1;
    if (!isInside) return;
    const point = { x, y, t: footageTime(clip, t) };
    const { pickingObject, colorLayerId } = get();
    if (pickingObject === 'layer') setLayerMatte(clip.id, colorLayerId ?? '', 'object', { point, invert: false });
    else setCutout(clip.id, 'object', point);
  };
  return <Cover onPress={pick} />;
}
