/** Keyframed values in panels. */

import type { Clip } from '#shared/project.ts';
import { propNow, seenTime, useStore } from '#window/state/store.ts';

/**
 * The value that a clip's property has at the playhead, by its key path. The component is drawn again only when the
 * value changes, so without keyframes playing costs nothing.
 */
export function usePropNow(clip: Clip, path: string): number {
  return useStore((state) => propNow(clip, path, seenTime(clip, state.playhead)));
}
