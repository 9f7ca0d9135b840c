/** What the window starts, in this order, and what runs by itself as long as it is open. */

import { placeByTracks } from '#window/engine/tracking/placementSteps.ts';
import { keepPreferences } from '#window/state/preferences.ts';
import {
  type EditorState,
  keepSoundsInStep,
  keepTemplates,
  openEmpty,
  resumeUnfinishedImports,
  startAutosave,
  startCloud,
  watchMediaFiles,
} from '#window/state/store.ts';
import { keepLutCopies } from './color/lutCopies.ts';
import { watchRecording } from './sound/recording.ts';
import { startTakeRecovery } from './sound/recoverTakes.ts';
import { keepUntiedInPlace } from './tracking/lostFootage.ts';
import { watchMattes } from './tracking/mattes.ts';
import { watchTracks } from './tracking/tracks.ts';

const JOBS: readonly (() => void)[] = [
  placeByTracks,
  keepPreferences,
  keepTemplates,
  openEmpty,
  startAutosave,
  watchMediaFiles,
  resumeUnfinishedImports,
  keepSoundsInStep,
  startCloud,
  keepLutCopies,
  watchMattes,
  watchTracks,
  keepUntiedInPlace,
  watchRecording,
  startTakeRecovery,
];

export function startJobs(): void {
  for (const start of JOBS) start();
}

/** Starts what measures texts, once the engine is loaded. `since` is the state before that. */
export async function startMeasuring(since: EditorState): Promise<void> {
  const [titles, paths] = await Promise.all([import('./text/measures.ts'), import('./text/pathText.ts')]);
  titles.provideMeasures();
  paths.keepPathsInFrame(since);
}
