/** The end of the program: it waits until the window's last save and everything else that is being written is on disk. */

import { setTimeout as pause } from 'node:timers/promises';
import { app } from 'electron';
import { closeDoor } from './assistant/door.ts';
import { askAboutRecording, askAboutUnsaved } from './dialogs.ts';
import { stopDownloads } from './links/downloads.ts';
import { stopExports } from './media/export.ts';
import { cancelAllMattes } from './media/vision.ts';
import { failedSave, saveAgain } from './projects.ts';
import { dropRescued, rescue } from './rescue.ts';
import { stopSpeechModel } from './speech/model.ts';
import { allWritten } from './wholeFile.ts';
import { closeWindow, createWindow, editorWindow } from './window.ts';

/** For messages still under way from a page that has just closed, in milliseconds. */
const LAST_MESSAGES = 150;

let state: 'running' | 'ending' | 'ended' = 'running';

/** Closing the window quits, and every request to quit is held until the work has ended. */
export function holdQuit(): void {
  app.on('window-all-closed', () => app.quit());
  app.on('before-quit', (event) => {
    if (state === 'ended') return;
    event.preventDefault();
    if (state === 'running') quit();
  });
}

async function quit(): Promise<void> {
  state = 'ending';
  const mayEnd = await endWork().catch((error) => {
    console.error(error);
    return false;
  });
  state = mayEnd ? 'ended' : 'running';
  if (mayEnd) app.quit();
  else if (!editorWindow()) createWindow();
}

/** False when the program is to go on. */
async function endWork(): Promise<boolean> {
  // What is known to be unsaved is asked about first: whoever wants to go back finds the window as it was.
  const known = await settleUnsaved();
  if (known === 'kept') return false;
  if (!(await closeWindow())) {
    const answer = await askAboutRecording();
    if (answer !== 'give up') return false;
    await closeWindow(true);
  }
  stopDownloads();
  stopSpeechModel();
  await Promise.allSettled([closeDoor(), stopExports(), cancelAllMattes(), pause(LAST_MESSAGES).then(allWritten)]);
  return known === 'given up' || (await settleUnsaved()) !== 'kept';
}

/** Changes that the disk doesn't take are tried again for as long as their user wants, and only they can give them up. */
async function settleUnsaved(): Promise<'saved' | 'given up' | 'kept'> {
  for (let failed = failedSave(); failed; failed = failedSave()) {
    const { project, reason } = failed;
    // First of all: whoever ends the program may be about to end the whole system.
    const place = await rescue(project);
    const answer = await askAboutUnsaved(reason).catch((error) => {
      console.error(`${error}. ${reason}. The project’s last changes are in ${place ?? 'no file yet'}.`);
      return place ? 'rescued' : 'keep';
    });
    if (answer === 'keep') return 'kept';
    if (answer === 'rescued') return 'saved';
    if (answer === 'try again') await saveAgain().catch(() => {});
    if (answer === 'give up' || !failedSave()) await dropRescued(project.id);
    if (answer === 'give up') return 'given up';
  }
  return 'saved';
}
