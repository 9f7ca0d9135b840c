/** The host's start: the window comes first, and everything else is read while that is on its way. */

import './setup.ts';
import { app } from 'electron';
import { createEditorWindow } from './window/newWindow.ts';

// What goes wrong unheard in one handler or job must not take the editor and unsaved work with it.
process.on('uncaughtException', (error) => console.error(error));
process.on('unhandledRejection', (reason) => console.error(reason));

// A second program would save its own state of the project over the first one's.
if (app.requestSingleInstanceLock()) app.whenReady().then(start).catch(giveUp);
else app.quit();

async function start(): Promise<void> {
  const window = createEditorWindow();
  const { startServices } = await import('./services.ts');
  await startServices(window);
}

/** Nobody can use a program that didn't start. */
function giveUp(error: unknown): void {
  console.error(error);
  process.exitCode = 1;
  app.quit();
}
