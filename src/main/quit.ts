/** The end of the program: it waits until the window's last save and everything else that is being written is on disk. */

import { setTimeout as pause } from 'node:timers/promises';
import { app } from 'electron';
import { wantsAnotherTry } from './dialogs.ts';
import { stopExports } from './media/export.ts';
import { failedSave, saveProject } from './projects.ts';
import { allWritten } from './wholeFile.ts';
import { closeWindow } from './window.ts';

/** For messages still under way from a page that has just closed, in milliseconds. */
const LAST_MESSAGES = 150;

let state: 'running' | 'ending' | 'ended' = 'running';

/** Closing the window quits, and every request to quit is held until the work has ended. */
export function holdQuit(): void {
  app.on('window-all-closed', () => app.quit());
  app.on('before-quit', (event) => {
    if (state === 'ended') return;
    event.preventDefault();
    if (state === 'ending') return;
    state = 'ending';
    endWork().finally(() => {
      state = 'ended';
      app.quit();
    });
  });
}

async function endWork(): Promise<void> {
  await closeWindow();
  await Promise.allSettled([stopExports(), pause(LAST_MESSAGES).then(allWritten)]);
  await saveRest();
}

/** Changes that the disk didn't take are tried again for as long as their user wants. */
async function saveRest(): Promise<void> {
  for (let failed = failedSave(); failed && (await wantsAnotherTry(failed.reason)); failed = failedSave()) {
    await saveProject(failed.project).catch(() => {});
  }
}
