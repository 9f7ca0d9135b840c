/** Adjustment clips, which colour all that lies below them, and putting a LUT on what is edited. */

import { lutNode, withLut } from '#shared/color/changeNodes.ts';
import { defaultGrade, type LutRef, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { withClips } from '#shared/motion/clipTime.ts';
import { snapToFrame } from '#shared/numbers.ts';
import { newClip, projectDuration } from '#shared/project.ts';
import { ensureTrack, isFree } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit } from '../history.ts';
import { editWholes, selectedClips } from '../timeline/clips.ts';
import { select } from '../view.ts';
import { canGrade, colorOf, editColorLayer } from './grade.ts';
import { setColorNodeLut } from './nodes.ts';

/** The shortest length of a new adjustment clip, in seconds. */
const SHORTEST = 3;

/** Adds an adjustment clip in front, from the playhead to the end of the timeline; returns its id. */
export function addAdjustmentClip(lut?: LutRef): string {
  const { project, playhead } = get();
  const start = snapToFrame(playhead, project.fps);
  const duration = Math.max(SHORTEST, snapToFrame(projectDuration(project) - start, project.fps));
  const open = project.tracks.filter(({ kind, locked }) => kind === 'visual' && !locked);
  const front = open.length > 1 && isFree(project, open[0]!.id, start, start + duration) ? open[0]! : null;
  const clip = newClip({ kind: 'adjust', name: lut?.name ?? 'Adjustment', trackId: '', start, duration });
  edit((draft) => {
    const trackId = front?.id ?? ensureTrack(draft, 'visual', 'top').id;
    const color = { ...defaultGrade(), lut: lut ?? null };
    draft.clips = withClips(draft.clips, [{ ...clip, trackId, color }]);
  });
  select([clip.id]);
  return clip.id;
}

/**
 * Puts a LUT on the edited node, on every picked clip that has colours, or on the whole video while that is open; with
 * none of them, on a new adjustment clip. What was switched off there is switched on.
 */
export function applyLut(lut: LutRef): void {
  const { colorScope, colorLayerId } = get();
  if (colorScope === 'video') {
    const node = colorLayerId ?? lutNode(colorOf(WHOLE_VIDEO));
    setColorNodeLut(WHOLE_VIDEO, node, lut);
    if (node !== colorLayerId) editColorLayer(node);
    return;
  }
  const clips = selectedClips().filter(canGrade);
  const [first, second] = clips;
  if (!first) {
    addAdjustmentClip(lut);
    return;
  }
  if (!second && colorOf(first.id)?.layers?.some(({ id }) => id === colorLayerId)) {
    setColorNodeLut(first.id, colorLayerId, lut);
    return;
  }
  editWholes(clips, (clip) => {
    clip.color = withLut(clip.color, lut);
    if (clip.kind === 'adjust') clip.name = lut.name;
  });
  // The panel shows the node that has the LUT, with its strength.
  const node = second ? null : lutNode(first.color);
  if (node !== null) editColorLayer(node);
}
