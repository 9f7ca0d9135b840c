/** Texts on a path stand on one line. Unless the user has scaled them, they are as large as the frame has room for. */

import { hasTextPath } from '#shared/layers/textPath.ts';
import type { Clip, Project } from '#shared/project.ts';
import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { type EditorState, editWhole, get, useStore } from '#window/state/store.ts';

function scaleInFrame(project: Project, clip: Clip): number {
  if (!hasTextPath(clip)) return 1;
  const { width, height } = layerSize(new Map(), project, clip);
  return Math.min(1, project.width / width, project.height / height);
}

/** Scales this close count as the same: until its font is loaded, a text is measured in another one. */
const SAME_SCALE = 0.02;

/**
 * `since` is the state from which on texts may have changed unnoticed: the window was in use before this could start.
 */
export function keepPathsInFrame(since: EditorState): void {
  const refit = ({ project, selection }: EditorState, { project: before }: EditorState) => {
    if (project === before) return;
    const isTurned = project.width !== before.width || project.height !== before.height;
    for (const id of isTurned ? Object.keys(project.clips) : selection) {
      const [was, is] = [before.clips[id], project.clips[id]];
      if (!was || !is || !(was.textPath || is.textPath)) continue;
      if (!isTurned && was.text === is.text && was.textPath === is.textPath) continue;
      // A new font size is to be seen: the text isn't scaled back.
      if (was.text?.fontSize !== is.text?.fontSize) continue;
      const { scale } = is.transform;
      if (scale !== was.transform.scale || Math.abs(scale - scaleInFrame(before, was)) > SAME_SCALE) continue;
      const fits = scaleInFrame(project, is);
      editWhole(id, ({ transform }) => Object.assign(transform, { scale: fits }), false);
    }
  };
  refit(get(), since);
  useStore.subscribe(refit);
}
