/** What the store keeps beside the project, a file a subject. */

import { ASSISTANT_FIELDS } from './assistant.ts';
import { COLOR_FIELDS, COLOR_ON_CLIPS } from './color.ts';
import { DIALOG_FIELDS } from './dialogs.ts';
import { DRAWING_FIELDS, DRAWING_ON_CLIPS } from './drawing.ts';
import { KEY_FIELDS, KEYS_ON_CLIPS } from './keys.ts';
import { OPENING_FIELDS } from './opening.ts';
import { SAVING_FIELDS } from './saving.ts';
import { SOUND_FIELDS } from './sound.ts';
import { TEXT_FIELDS, TEXT_ON_CLIPS } from './text.ts';
import { VIEW_FIELDS, VIEW_ON_CLIPS } from './view.ts';

/** Their values when the window opens. */
export const FIELDS = {
  ...VIEW_FIELDS,
  ...DIALOG_FIELDS,
  ...OPENING_FIELDS,
  ...SAVING_FIELDS,
  ...COLOR_FIELDS,
  ...DRAWING_FIELDS,
  ...KEY_FIELDS,
  ...SOUND_FIELDS,
  ...TEXT_FIELDS,
  ...ASSISTANT_FIELDS,
};

/** The fields that refer to clips of the open sequence. They are reset when another sequence is shown. */
export const CLIP_STATE = {
  ...VIEW_ON_CLIPS,
  ...COLOR_ON_CLIPS,
  ...DRAWING_ON_CLIPS,
  ...KEYS_ON_CLIPS,
  ...TEXT_ON_CLIPS,
} satisfies Partial<typeof FIELDS>;
