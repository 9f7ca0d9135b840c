/** Photo frames around pictures and videos. */

import { isFootage } from '#shared/color/occlusion.ts';
import { defaultFrame, type PhotoFrame } from '#shared/layers/photoFrame.ts';
import { get } from '../core.ts';
import { editEach } from '../timeline/clips.ts';

/**
 * Changes the frames of pictures and videos, or gives them one; null takes them off. Another style brings its own
 * settings, but for the caption.
 */
export function setPhotoFrame(ids: readonly string[], patch: Partial<PhotoFrame> | null, history = true): void {
  const { clips } = get().project;
  editEach(
    ids.flatMap((id) => clips[id] ?? []).filter(isFootage),
    (clip) => {
      const { frame } = clip;
      const style = patch?.style ?? frame?.style ?? 'polaroid';
      const base = frame?.style === style ? frame : { ...defaultFrame(style), caption: frame?.caption ?? '' };
      if (patch) clip.frame = { ...base, ...patch, style };
      else delete clip.frame;
    },
    history,
  );
}
