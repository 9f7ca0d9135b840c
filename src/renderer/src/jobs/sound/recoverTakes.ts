/**
 * Recovers voice-overs that were cut off because the window or the program was killed: they are added to the media of
 * their project, and the user is told.
 */

import { api } from '#window/state/api.ts';
import { get, set, useStore } from '#window/state/core.ts';
import { edit } from '#window/state/history.ts';
import { saveNow } from '#window/state/lifecycle.ts';
import { patchAsset } from '#window/state/media/files.ts';
import { assetIdByPath, fileName } from '#window/state/media/media.ts';
import { takeItem } from './takeFile.ts';

const RETRY_DELAY = 5_000;

/** Tries again until it succeeds: the disk may be full. */
async function recoverTakes(projectId: string): Promise<void> {
  const { project, recPhase } = get();
  if (project.id !== projectId) return;
  // A recording that is running would count as cut off.
  const isDone = recPhase === 'idle' && (await addLeftTakes(projectId).catch(() => false));
  if (!isDone) setTimeout(recoverTakes, RETRY_DELAY, projectId);
}

async function addLeftTakes(projectId: string): Promise<boolean> {
  const left = await api.recordingsLeft(projectId);
  const { project, recPhase } = get();
  if (project.id !== projectId || recPhase !== 'idle') return false;
  const found = left.filter(({ path }) => !assetIdByPath(path));
  if (found.length > 0) {
    edit(({ assets }) => {
      for (const take of found) {
        const item = takeItem(take);
        assets[item.id] = { ...item, missing: true };
      }
    }, false);
    set({ foundTakes: found.map(({ path }) => fileName(path)) });
  }
  if (left.length > 0) await saveNow();
  // Only after the project is saved: until a recording is finished, the next start finds it again.
  for (const { path } of left) {
    await api.recordingFinish(path);
    patchAsset(assetIdByPath(path) ?? '', { missing: false });
  }
  return true;
}

/** From now on each project that is opened gets back its cut-off voice-overs. */
export function startTakeRecovery(): void {
  useStore.subscribe(({ ready, project }, before) => {
    if (ready && (!before.ready || project.id !== before.project.id)) recoverTakes(project.id);
  });
}
