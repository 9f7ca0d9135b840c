/** Photo frames around pictures and videos. */

import { isFootage } from '#shared/layers/kind.ts';
import { defaultFrame, frameLayerSize, type PhotoFrame } from '#shared/layers/photoFrame.ts';
import { beginAnew } from '#shared/layers/whole.ts';
import { fitSize } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { get } from '../core.ts';
import { editEach } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

/** The scale at which the clip's picture has room for its frame in the film. */
function scaleWithFrame({ assets, width, height }: Project, { assetId, frame }: Clip): number {
  if (!frame) return 1;
  const asset = assets[assetId ?? ''];
  const picture = fitSize({ width, height }, asset?.width, asset?.height);
  const framed = frameLayerSize(frame, picture.width, picture.height);
  return Math.min(1, width / framed.width, height / framed.height);
}

/**
 * Changes or adds the frames of pictures and videos; null removes them. Another style brings its own settings, but not
 * the caption. A picture that nobody has scaled makes room for its frame.
 */
export function setPhotoFrame(ids: readonly string[], patch: Partial<PhotoFrame> | null, history = true): void {
  const { project } = get();
  const { clips } = project;
  editEach(
    ids.flatMap((id) => clips[id] ?? []).filter(isFootage),
    (clip) => {
      const { frame, transform } = clip;
      const isUnscaled = transform.scale === scaleWithFrame(project, clip);
      const style = patch?.style ?? frame?.style ?? 'polaroid';
      const base = frame?.style === style ? frame : { ...defaultFrame(style), caption: frame?.caption ?? '' };
      if (patch) {
        clip.frame = { ...base };
        changeRecord(clip, 'frame', { ...patch, style });
      } else delete clip.frame;
      if (isUnscaled) transform.scale = scaleWithFrame(project, clip);
      if (patch?.enter && ids.length === 1) beginAnew(clip);
    },
    history,
  );
}
