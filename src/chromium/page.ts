/**
 * Stands in for what a preload script imports from Electron. It runs in the page before everything else, so it also
 * makes the page behave as it would in Electron.
 */

import { watchDisabled } from './page/disabled.ts';
import { pathOf, watchFiles } from './page/files.ts';
import { watchKeys } from './page/keys.ts';
import { sendLinksToHost } from './page/links.ts';
import { mapMedia } from './page/media.ts';
import { askHost, listenToHost, stopListening, tellHost } from './page/socket.ts';
import { disableZoomAndMenu } from './page/zoomAndMenu.ts';
import { SHELL_CHANNELS } from './wire.ts';

mapMedia();
watchDisabled();
watchFiles();
watchKeys();
disableZoomAndMenu();
sendLinksToHost();
addEventListener('focus', () => tellHost(SHELL_CHANNELS.focus, true));
addEventListener('blur', () => tellHost(SHELL_CHANNELS.focus, false));
addEventListener('load', () => tellHost(SHELL_CHANNELS.loaded, screen.width, screen.height));

export const contextBridge = {
  exposeInMainWorld(name: string, value: unknown): void {
    Object.defineProperty(globalThis, name, { value, enumerable: true });
  },
};

export const ipcRenderer = {
  invoke: askHost,
  send: tellHost,
  on: listenToHost,
  off: stopListening,
};

export const webUtils = { getPathForFile: pathOf };

if (shellStart.isTest) {
  contextBridge.exposeInMainWorld('answerDialog', (answer: unknown) => tellHost(SHELL_CHANNELS.dialog, answer));
}
