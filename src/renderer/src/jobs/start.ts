/** What the window starts, in this order, and what runs by itself as long as it is open. */

import { placeByTracks } from '#window/engine/tracking/steps.ts';
import { keepPreferences } from '#window/state/preferences.ts';
import {
  type EditorState,
  keepArriving,
  keepMediaFilled,
  keepSaved,
  keepSoundsInStep,
  keepTemplates,
  openEmpty,
  startCloud,
} from '#window/state/store.ts';
import { keepLutCopies } from './color/lutCopies.ts';
import { watchLeftTakes } from './sound/leftTakes.ts';
import { watchRecording } from './sound/recording.ts';
import { keepPlaces } from './tracking/letGo.ts';
import { watchMattes } from './tracking/mattes.ts';
import { watchTracks } from './tracking/tracks.ts';

const JOBS: readonly (() => void)[] = [
  placeByTracks,
  keepPreferences,
  keepTemplates,
  openEmpty,
  keepSaved,
  keepMediaFilled,
  keepArriving,
  keepSoundsInStep,
  startCloud,
  keepLutCopies,
  watchMattes,
  watchTracks,
  keepPlaces,
  watchRecording,
  watchLeftTakes,
];

export function startJobs(): void {
  for (const start of JOBS) start();
}

/** What measures words starts when the engine has come. */
export async function startMeasuring(since: EditorState): Promise<void> {
  const [titles, paths] = await Promise.all([import('./text/titleSize.ts'), import('./text/pathText.ts')]);
  titles.keepTitlesInFrame();
  paths.keepPathsInFrame(since);
}
