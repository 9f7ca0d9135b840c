/** Voice-overs whose window or program was killed: they come into the media of their project, and that is said. */

import { api } from '#window/state/api.ts';
import { get, set, useStore } from '#window/state/core.ts';
import { edit } from '#window/state/history.ts';
import { saveNow } from '#window/state/lifecycle.ts';
import { patchAsset } from '#window/state/media/files.ts';
import { assetIdByPath, fileName } from '#window/state/media/media.ts';
import { takeItem } from './takeFile.ts';

const RETRY_DELAY = 5_000;

/** A full disk is waited for. */
async function recoverTakes(projectId: string): Promise<void> {
  const { project, recPhase } = get();
  if (project.id !== projectId) return;
  // What is being recorded would be taken for one of them.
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
  // Only now: those without a name are found again, whatever happens.
  for (const { path } of left) {
    await api.recordingFinish(path);
    patchAsset(assetIdByPath(path) ?? '', { missing: false });
  }
  return true;
}

/** From now on a project that is opened gets what is left of its voice-overs. */
export function startTakeRecovery(): void {
  useStore.subscribe(({ ready, project }, before) => {
    if (ready && (!before.ready || project.id !== before.project.id)) recoverTakes(project.id);
  });
}
