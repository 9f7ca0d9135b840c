/** Picking colours on the picture: a coloured screen to key out, and what an edited colour node works on. */

import type { PointerEvent } from 'react';
import { keyFromSamples } from '#shared/color/keys.ts';
import { type Rgb, rgbHex } from '#shared/color/rgb.ts';
import type { Point, Size } from '#shared/geometry.ts';
import { preview } from '#window/engine/preview.ts';
import { colorOf, colorTargetId, get, set, setChroma, updateColorLayer } from '#window/state/store.ts';
import { usePress } from '../../parts/input/gestures.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import { distance } from '../handles/dragMaths.ts';
import { Cover } from './Cover.tsx';

/** A point in shares of the frame; null outside it. */
function shareOf({ x, y }: Point, { width, height }: Size): Point | null {
  // The edges count as inside: in a width of 400, x 400 gives 1 and x 401 gives null.
  return x >= 0 && y >= 0 && x <= width && y <= height ? { x: x / width, y: y / height } : null;
}

export function ChromaPick({ frame, pointAt }: OverlayProps) {
  const pick = (event: PointerEvent) => {
    const at = shareOf(pointAt(event), frame);
    const [id] = get().selection;
    // A press outside the frame, or without a picked clip, changes nothing, and picking stays on
    // for another try. The same holds when no colour can be read below.
    if (!at || !id) return;
    const colour = preview.pickSource(at.x, at.y);
    if (!colour) return;
    setChroma(id, { color: rgbHex(...colour) });
    set({ pickingChroma: false });
  };
  return <Cover onPress={pick} />;
}

/** The most colours that one sweep takes, and how far apart they are in screen pixels. */
const SAMPLES = 80;
/**
 * Measured from the last point taken, not from the last event, so slow sweeps add up: of two moves
 * of 2 pixels in one direction, the second is sampled.
 */
const APART = 4;

export function KeyPick({ frame, pointAt }: OverlayProps) {
  const press = usePress();
  const startColorPick = (event: PointerEvent) => {
    const target = colorTargetId();
    const layer = target && colorOf(target)?.layers?.find(({ id }) => id === get().colorLayerId);
    if (!layer) return;
    // Read once at the press, so that each key made during the sweep gets the same softness.
    const { soft } = layer.mask.key;
    const samples: Rgb[] = [];
    let last: Point | null = null;
    const addSample = (point: Point) => {
      const at = shareOf(point, frame);
      if (!at || samples.length === SAMPLES || (last && distance(point, last) < APART)) return;
      // Set before the colour is read, so a place without a colour isn't tried again until the
      // pointer is 4 pixels away.
      last = point;
      const colour = preview.pickColor(at.x, at.y);
      if (!colour) return;
      samples.push(colour);
      // The key is made anew from all samples so far, not from the newest alone, so it changes
      // while the pointer still moves.
      updateColorLayer(target, layer.id, ({ mask }) => {
        mask.key = keyFromSamples(samples, soft);
      });
    };
    press(event, {
      onStart: () => addSample(pointAt(event)),
      onMove: (moved) => addSample(pointAt(moved)),
      onEnd: (cancelled) => {
        // A sweep that took no colour leaves picking on. Otherwise the picking ends and the mask
        // view is switched on in the same change of state.
        if (!cancelled && samples.length) set({ pickingKey: false, maskView: true });
      },
    });
  };
  return <Cover onPress={startColorPick} />;
}
