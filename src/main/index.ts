/** The host's start. The window is opened first, and the other modules load while it appears. */

import './setup.ts';
import { app } from 'electron';
import { createEditorWindow } from './window/newWindow.ts';

// An error that nobody catches must not end the program, and with it unsaved work.
process.on('uncaughtException', (error) => console.error(error));
process.on('unhandledRejection', (reason) => console.error(reason));

// A second instance would save its state of the project over the first one's.
if (app.requestSingleInstanceLock()) app.whenReady().then(start).catch(giveUp);
else app.quit();

async function start(): Promise<void> {
  const window = createEditorWindow();
  const { startServices } = await import('./services.ts');
  await startServices(window);
}

/** Ends a program that couldn't start. */
function giveUp(error: unknown): void {
  console.error(error);
  process.exitCode = 1;
  app.quit();
}
