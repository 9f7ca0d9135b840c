/** Media that went with an undone step, as it was imported since. */

import type { Asset, Project } from '#shared/project.ts';
import { mediaOf } from '#shared/timeline/mediaRefs.ts';
import type { EditorState } from '../core.ts';

/** Sounds that the program makes, and makes again where they are wanted. */
const OWN_SOUND = /qirvane-[^\\/]*$/;

function isUsed({ clips, sequences }: Project, { id }: Asset): boolean {
  return [{ clips }, ...Object.values(sequences)].some((sequence) =>
    Object.values(sequence.clips).some((clip) => mediaOf(clip).includes(id)),
  );
}

/** What redoing brings back into the media. What the steps themselves have put there is no news. */
export function undoneImports({ project, future }: Pick<EditorState, 'project' | 'future'>): Asset[] {
  let before = project;
  return future.flatMap((after) => {
    const { assets } = before;
    const came = after.assets === assets ? [] : Object.values(after.assets).filter(({ id }) => !(id in assets));
    before = after;
    return came.filter(
      (asset) => !(asset.id in project.assets) && !OWN_SOUND.test(asset.path) && !isUsed(after, asset),
    );
  });
}
