/** Where a film is black: nothing fills the frame there, though the film has pictures that do. */

import { layerKind } from '../layers/kind.ts';
import { fitSize, listClips } from '../motion/clipTime.ts';
import { type Clip, type Project, projectDuration } from '../project.ts';
import { shownSize } from '../tracking/inPicture.ts';
import { mergeSpans } from './cutting.ts';
import { flatten, groupWindow, owners, ownView } from './nest.ts';
import { clipEnd, hiddenTracks, type Span, TOUCH } from './tracks.ts';

/** A picture below this scale that covers less than this share of the frame is a logo, and fills no frame. */
const LOGO = { scale: 0.75, share: 0.25 };

function fillsFrame(project: Project, clip: Clip): boolean {
  const { transform, ui, assetId } = clip;
  const kind = layerKind(clip);
  if (kind === 'split' || kind === 'carousel' || ui?.kind === 'bg') return true;
  if (kind !== 'video' && kind !== 'image') return false;
  const frame = ownView(project, clip);
  const asset = project.assets[assetId ?? ''];
  const { width, height } = shownSize(fitSize(frame, asset?.width, asset?.height), transform);
  // Keyframes may make it larger.
  const isWhole = !!clip.keys?.scale?.length || transform.scale >= LOGO.scale;
  return isWhole || width * height >= LOGO.share * frame.width * frame.height;
}

/** The stretches of the open sequence in which no footage, photo or background is seen; none where it has none of them. */
export function blackStretches(project: Project): Span[] {
  const flat = flatten(project);
  const hidden = hiddenTracks(flat);
  const isOff = (clip: Clip) => clip.disabled || hidden.has(clip.trackId);
  const filled = listClips(flat.clips).flatMap((clip) => {
    if ([clip, ...owners(flat, clip)].some(isOff) || !fillsFrame(flat, clip)) return [];
    const [from, to] = clip.group ? groupWindow(flat, clip) : [0, Number.POSITIVE_INFINITY];
    return { start: Math.max(from, clip.start), end: Math.min(to, clipEnd(clip)) };
  });
  const seen = mergeSpans(filled);
  if (!seen.length) return [];
  const edges = [{ start: 0, end: 0 }, ...seen, { start: projectDuration(project), end: 0 }];
  const least = 1 / project.fps - TOUCH;
  return edges
    .slice(1)
    .map(({ start }, i) => ({ start: edges[i]!.end, end: start }))
    .filter(({ start, end }) => end - start >= least);
}
