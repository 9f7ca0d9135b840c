/** Animated icons: adding them, and how they look and move. */

import { DEFAULT_ICON, type Icon } from '#shared/layers/icon.ts';
import { addOverlay, newText } from '../text/texts.ts';
import { editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

/** Adds an icon; returns its clip's id. */
export function addIconClip(name: string, patch: Partial<Icon> = {}): string {
  return addOverlay((frame) => ({
    name,
    text: newText(frame, name),
    icon: { ...DEFAULT_ICON, ...patch, name },
  }));
}

/** Changes an icon. Its clip is named after it. */
export function updateIcon(id: string, patch: Partial<Icon>, history = true): void {
  editWhole(
    id,
    (clip) => {
      if (!clip.icon) return;
      changeRecord(clip, 'icon', patch);
      if (!patch.name) return;
      clip.name = patch.name;
      if (clip.text) clip.text.content = patch.name;
    },
    history,
  );
}
