/** The end of the program: it waits until the window's last save and everything else that is being written is on disk. */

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

/** For messages still under way from a page that has just closed, in milliseconds. */
const LAST_MESSAGES = 150;

/** How long the end waits for what is no work of the user's, in milliseconds. */
const LAST_WAIT = 10_000;

let state: 'running' | 'ending' | 'ended' = 'running';
/** Something waits for a drive that hangs, and would keep the program's process for as long as that does. */
let isHeld = false;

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
  if (mayEnd && isHeld) process.kill(process.pid, 'SIGKILL');
  else if (mayEnd) app.quit();
  else if (!editorWindow()) createWindow();
}

/** False when the program is to go on. */
async function endWork(): Promise<boolean> {
  const givenUp = new Set<string>();
  // What is known to be unsaved is asked about first: whoever wants to go back finds the window as it was.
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
 * What the disk refuses is tried again for as long as its user wants, and only they can give it up: by path, they aren't
 * asked about it again. False when they want to go back to it.
 */
async function settleUnsaved(givenUp: Set<string>): Promise<boolean> {
  const stillRefused = async () => (await saveUnsaved()).filter(({ path }) => !givenUp.has(path));
  for (let files = await stillRefused(); files.length > 0; ) {
    // First of all: whoever ends the program may be about to end the whole system.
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
