/** Ends the program once the window's last save and everything else that is being written are on disk. */

import { setTimeout as pause } from 'node:timers/promises';
import { app } from 'electron';
import { closeDoor } from './assistant/door.ts';
import { dataPath } from './folders.ts';
import { stopDownloads } from './links/downloads.ts';
import { stopExports } from './media/export.ts';
import { cancelAllMattes } from './media/vision.ts';
import { dropRescued, rescue } from './rescue.ts';
import { stopSpeechModel } from './speech/model.ts';
import { saveUnsaved } from './unsaved.ts';
import { allWritten } from './wholeFile.ts';
import { askAboutUnsaved } from './window/dialogs.ts';
import { closeWindow, createWindow, editorWindow } from './window/window.ts';

/** How long to wait for the last messages of a page that has just closed, in milliseconds. */
const LAST_MESSAGES = 150;

/** How long to wait for jobs that hold no work of the user's, in milliseconds. */
const LAST_WAIT = 10_000;

let state: 'running' | 'ending' | 'ended' = 'running';
/** A job waits for a drive that hangs, and would keep the process from ending. */
let isHeld = false;

/** Closing the window quits the program. Every request to quit waits until the work is saved. */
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
  // Whatever the exit code will be, `npm start` then knows that the program hasn't failed.
  if (mayEnd) process.send?.('ended');
  if (mayEnd && isHeld) process.kill(process.pid, 'SIGKILL');
  else if (mayEnd) app.quit();
  else if (!editorWindow()) createWindow();
}

/** Returns false when the program has to go on. */
async function endWork(): Promise<boolean> {
  const givenUp = new Set<string>();
  // The question about unsaved work comes first, while the window is still there to go back to.
  if (!(await settleUnsaved(givenUp))) return false;
  if (!(await closeWindow())) return false;
  stopDownloads();
  stopSpeechModel();
  const lastMessages = pause(LAST_MESSAGES);
  const written = lastMessages.then(() => allWritten());
  const ended = Promise.allSettled([closeDoor(), stopExports(), cancelAllMattes(), written]);
  await lastMessages;
  await allWritten(dataPath());
  isHeld = await Promise.race([ended.then(() => false), pause(LAST_WAIT, true, { ref: false })]);
  return settleUnsaved(givenUp);
}

/**
 * Tries to save what the disk refuses for as long as the user wants. What they give up is added to `givenUp`, by its
 * path, and not asked about again. Returns false when they want to go back to the project.
 */
async function settleUnsaved(givenUp: Set<string>): Promise<boolean> {
  const stillRefused = async () => (await saveUnsaved()).filter(({ path }) => !givenUp.has(path));
  for (let files = await stillRefused(); files.length > 0; ) {
    // Copies come before the question: the computer may be shutting down.
    const copies = await Promise.all(files.map(rescue));
    const answer = await askAboutUnsaved(files).catch((error) => {
      const places = files.map(({ reason }, i) => `${reason}. It waits in ${copies[i] ?? 'no file yet'}.`);
      console.error(`${error}. ${places.join(' ')}`);
      return copies.includes(null) ? 'keep' : 'rescued';
    });
    if (answer === 'keep') return false;
    if (answer === 'rescued') return true;
    if (answer === 'give up') for (const { path } of files) givenUp.add(path);
    const left = await stillRefused();
    const settled = files.filter((file) => !left.some(({ path }) => path === file.path));
    await Promise.all(settled.map(dropRescued));
    files = left;
  }
  return true;
}
