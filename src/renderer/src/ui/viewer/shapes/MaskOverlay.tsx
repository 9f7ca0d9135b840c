/** The handles of the area in which the edited colour node works. */

import { newMask } from '#shared/layers/mask.ts';
import { shapeAt } from '#window/engine/masks/trackedMasks.ts';
import { colorOf, colorTargetId, updateColorLayer, useStore } from '#window/state/store.ts';
import { type OverlayProps, usePictureArea } from '../clipOnScreen.ts';
import { Cover } from './Cover.tsx';
import type { Limits } from './dragShape.ts';
import { ShapeHandles } from './ShapeHandles.tsx';

/**
 * Rotations run from 0 up to, but not including, 360, so -10 is stored as 350. Without
 * `proportional`, Shift leaves both sides free at the corner.
 */
const LIMITS: Limits = { smallest: 0.02, lowestTurn: 0 };

export function MaskOverlay({ frame, pointAt }: OverlayProps) {
  const viewed = usePictureArea(frame);
  const target = useStore(colorTargetId);
  const layerId = useStore((state) => state.colorLayerId);
  // A layer is found only if there are both a picture area and a target, so the one check below
  // covers all three.
  const layer = viewed && target && colorOf(target, viewed.project)?.layers?.find(({ id }) => id === layerId);
  if (!layer) return null;
  const { project, clip, area, t } = viewed;
  const { shape: stored } = layer.mask;
  // Without a clip there is nothing whose time or tracking could move the shape, so it is shown as
  // stored.
  const shown = clip ? shapeAt(project, clip, stored, t) : stored;
  // The handles take a whole mask, so a new one supplies the fields that the area of a colour node
  // lacks.
  return (
    <>
      <Cover />
      {shown.type !== 'none' && (
        <ShapeHandles
          area={area}
          mask={{ ...newMask('', shown.type, 1), ...shown, round: 0 }}
          stored={stored}
          limits={LIMITS}
          onChange={(change) => updateColorLayer(target, layer.id, ({ mask }) => Object.assign(mask.shape, change))}
          pointAt={pointAt}
        />
      )}
    </>
  );
}
