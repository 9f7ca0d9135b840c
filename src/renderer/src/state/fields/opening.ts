/** What the user is told about how the last project was opened, until they close the message. */

import type { LeftOut } from '#shared/projectFile.ts';

type OpeningFields = {
  /** The id of the last project, when its file can't be read. */
  damaged: string | null;
  /** The id of the last project, when the window crashed with it: it is opened only when the user asks. */
  doubted: string | null;
  /** What of the open project's file couldn't be used. */
  leftOut: LeftOut[];
  /** Names of voice-overs that were cut off, and have been added to its media. */
  foundTakes: string[];
  /** Media items whose files were replaced by other recordings, with the lengths that the first ones had, in seconds. */
  replacedFiles: { id: string; name: string; was: number }[];
};

export const OPENING_FIELDS: OpeningFields = {
  damaged: null,
  doubted: null,
  leftOut: [],
  foundTakes: [],
  replacedFiles: [],
};
