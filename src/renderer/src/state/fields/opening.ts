/** What has to be said about how the last project was opened, until it was read. */

import type { LeftOut } from '#shared/projectFile.ts';

type OpeningFields = {
  /** The id of the last project, when its file can't be read. */
  damaged: string | null;
  /** Its id, when the window went down with it: it is opened only when its user asks. */
  doubted: string | null;
  /** What of the open project's file couldn't be used. */
  leftOut: LeftOut[];
  /** Names of voice-overs that were cut off, and are among its media now. */
  foundTakes: string[];
  /** Media in whose places other films and sounds lie now, with the seconds that the first ones had. */
  otherTakes: { id: string; name: string; was: number }[];
};

export const OPENING_FIELDS: OpeningFields = {
  damaged: null,
  doubted: null,
  leftOut: [],
  foundTakes: [],
  otherTakes: [],
};
