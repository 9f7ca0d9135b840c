/** The host's start. */

import './setup.ts';
import { existsSync } from 'node:fs';
import { app, protocol } from 'electron';
import { shipped } from './folders.ts';
import { registerIpc } from './ipc.ts';
import { FFMPEG, FFPROBE } from './media/programs.ts';
import { answerMedia } from './mediaScheme.ts';
import { buildMenu } from './menu.ts';
import { holdQuit } from './quit.ts';
import { IS_TEST } from './testMode.ts';
import { createWindow, editorWindow, showWindow } from './window.ts';

if (IS_TEST) Object.assign(globalThis, { __qirvaneTools: { ffmpeg: FFMPEG, ffprobe: FFPROBE } });
// A job that fails unheard must not take the editor and unsaved work with it.
process.on('unhandledRejection', (reason) => console.error(reason));
// Before the services add theirs: a quit is held first, and then they hear of it.
holdQuit();

// A second program would save its own state of the project over the first one's.
if (app.requestSingleInstanceLock()) app.whenReady().then(start);
else app.quit();

function start(): void {
  protocol.handle('media', answerMedia);
  registerIpc();
  buildMenu();
  const icon = shipped('icon.png');
  if (app.dock && !IS_TEST && existsSync(icon)) app.dock.setIcon(icon);
  createWindow();
  app.on('activate', () => {
    if (!editorWindow()) createWindow();
  });
  app.on('second-instance', showWindow);
}
