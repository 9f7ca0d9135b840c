/** Media that has disappeared with an undone step, since it was imported after that step. */

import type { Asset } from '#shared/project.ts';
import { isMediaUsed } from '#shared/timeline/mediaRefs.ts';
import type { EditorState } from '../core.ts';
import { isOwnSound } from '../sound/sounds.ts';

/** The media items that only redo brings back. Those that the undone steps themselves have added don't count. */
export function undoneImports({ project, future }: Pick<EditorState, 'project' | 'future'>): Asset[] {
  let before = project;
  return future.flatMap((after) => {
    const { assets } = before;
    const came = after.assets === assets ? [] : Object.values(after.assets).filter(({ id }) => !(id in assets));
    before = after;
    return came.filter((asset) => !(asset.id in project.assets) && !isOwnSound(asset) && !isMediaUsed(after, asset.id));
  });
}
