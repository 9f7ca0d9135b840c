/** Words on a path stand on one line: where nobody has scaled them, they become as large as the frame has room for. */

import { hasTextPath } from '#shared/layers/textPath.ts';
import type { Clip, Project } from '#shared/project.ts';
import { layerSize } from '#window/engine/clipLayer/kinds.ts';
import { type EditorState, editWhole, get, useStore } from '#window/state/store.ts';

function scaleInFrame(project: Project, clip: Clip): number {
  if (!hasTextPath(clip)) return 1;
  const { width, height } = layerSize(new Map(), project, clip);
  return Math.min(1, project.width / width, project.height / height);
}

/** Fonts load while a text is seen in another one. */
const SAME_SCALE = 0.02;

/** `since`: the window was in use before this could begin. */
export function keepPathsInFrame(since: EditorState): void {
  const refit = ({ project, selection }: EditorState, { project: before }: EditorState) => {
    if (project === before) return;
    const isTurned = project.width !== before.width || project.height !== before.height;
    for (const id of isTurned ? Object.keys(project.clips) : selection) {
      const [was, is] = [before.clips[id], project.clips[id]];
      if (!was || !is || !(was.textPath || is.textPath)) continue;
      if (!isTurned && was.text === is.text && was.textPath === is.textPath) continue;
      // Letters that are made larger are to be larger.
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
