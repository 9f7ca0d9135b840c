/** The host's start. */

import './setup.ts';
import { existsSync } from 'node:fs';
import { app, protocol } from 'electron';
import { closeDoor } from './assistant/door.ts';
import { shipped } from './folders.ts';
import { registerIpc } from './ipc.ts';
import { clearLeftovers } from './leftovers.ts';
import { clearUnwanted } from './links/unwanted.ts';
import { FFMPEG, FFPROBE } from './media/programs.ts';
import { answerMedia } from './mediaScheme.ts';
import { buildMenu } from './menu.ts';
import { answerPage, PAGE_SCHEME } from './page.ts';
import { limitPermissions } from './permissions.ts';
import { holdQuit } from './quit.ts';
import { takeBackRescued } from './rescue.ts';
import { IS_TEST } from './testMode.ts';
import { createWindow, editorWindow, showWindow } from './window.ts';

if (IS_TEST) Object.assign(globalThis, { __qirvaneTools: { ffmpeg: FFMPEG, ffprobe: FFPROBE } });
// What goes wrong unheard in one handler or job must not take the editor and unsaved work with it.
process.on('uncaughtException', (error) => console.error(error));
process.on('unhandledRejection', (reason) => console.error(reason));
// Before the services add theirs: a quit is held first, and then they hear of it.
holdQuit();

// A second program would save its own state of the project over the first one's.
if (app.requestSingleInstanceLock()) app.whenReady().then(takeBackRescued).then(start).catch(giveUp);
else app.quit();

/** Nobody can use a program that didn't start. */
function giveUp(error: unknown): void {
  console.error(error);
  process.exitCode = 1;
  app.quit();
}

function start(): void {
  protocol.handle('media', answerMedia);
  protocol.handle(PAGE_SCHEME, answerPage);
  limitPermissions();
  registerIpc();
  buildMenu();
  const icon = shipped('icon.png');
  if (app.dock && !IS_TEST && existsSync(icon)) app.dock.setIcon(icon);
  createWindow();
  // A program that was killed left its door's file.
  Promise.all([clearLeftovers(), clearUnwanted(), closeDoor()]).catch((error) => console.error(error));
  app.on('activate', () => {
    if (!editorWindow()) createWindow();
  });
  app.on('second-instance', showWindow);
}
