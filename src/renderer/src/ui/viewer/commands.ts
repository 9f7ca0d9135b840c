/** What can be done with the viewer by key. */

import { togglePlay } from '#window/state/store.ts';
import type { Commands } from '../parts/input/command.ts';

export const viewerCommands = {
  playPause: { label: 'playPause', keys: ['Space'], run: togglePlay },
} satisfies Commands;
