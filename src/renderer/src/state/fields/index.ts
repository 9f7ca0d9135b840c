/** What the store keeps beside the project, a file a subject. */

import { ASSISTANT } from './assistant.ts';
import { COLOR, COLOR_ON_CLIPS } from './color.ts';
import { DIALOGS } from './dialogs.ts';
import { DRAWING, DRAWING_ON_CLIPS } from './drawing.ts';
import { KEYS, KEYS_ON_CLIPS } from './keys.ts';
import { OPENING } from './opening.ts';
import { SAVING } from './saving.ts';
import { SOUND } from './sound.ts';
import { TEXT, TEXT_ON_CLIPS } from './text.ts';
import { VIEW, VIEW_ON_CLIPS } from './view.ts';

/** As the window begins with them. */
export const FIELDS = {
  ...VIEW,
  ...DIALOGS,
  ...OPENING,
  ...SAVING,
  ...COLOR,
  ...DRAWING,
  ...KEYS,
  ...SOUND,
  ...TEXT,
  ...ASSISTANT,
};

/** What on screen points at clips of the open sequence; reset whenever another one is shown. */
export const CLIP_STATE = {
  ...VIEW_ON_CLIPS,
  ...COLOR_ON_CLIPS,
  ...DRAWING_ON_CLIPS,
  ...KEYS_ON_CLIPS,
  ...TEXT_ON_CLIPS,
} satisfies Partial<typeof FIELDS>;
