/** The handles of the clip mask that is edited. */

import { keyedMask } from '#shared/layers/mask.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { maskAt } from '#window/engine/masks/trackedMasks.ts';
import { updateMask, useStore } from '#window/state/store.ts';
import { type OverlayProps, usePictureArea } from '../clipOnScreen.ts';
import { Cover } from './Cover.tsx';
import type { Limits } from './dragShape.ts';
import { ShapeHandles } from './ShapeHandles.tsx';

/**
 * Rotations run from -180 up to, but not including, 180, so a turn to 190 is stored as -170. With
 * `proportional`, Shift at the corner scales both sides by one factor.
 */
const LIMITS: Limits = { smallest: 0.01, lowestTurn: -180, proportional: true };

export function ClipMaskOverlay({ frame, pointAt }: OverlayProps) {
  const viewed = usePictureArea(frame);
  const maskId = useStore((state) => state.maskEdit?.maskId);
  // The id is looked up among the masks of the viewed clip, so one that belongs to another clip
  // finds nothing and no handles are drawn.
  const mask = viewed?.clip?.masks?.find(({ id }) => id === maskId);
  if (!viewed?.clip || !mask) return null;
  // The handles need the mask twice: as it is shown at t, to lie on the picture, and as it is
  // stored, because a drag changes the stored values.
  const { project, clip, area, t } = viewed;
  return (
    <>
      <Cover />
      <ShapeHandles
        area={area}
        mask={maskAt(project, clip, mask, t)}
        stored={keyedMask(clip, mask, t)}
        limits={LIMITS}
        locked={lockedTracks(project).has(clip.trackId)}
        onChange={(change) => updateMask(clip.id, mask.id, change)}
        pointAt={pointAt}
      />
    </>
  );
}
