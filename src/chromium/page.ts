/**
 * In the page, what Electron gives to a preload script. That script runs before everything else in the page, so this is
 * also where the page is made to work as it would there.
 */

import { watchDisabled } from './page/disabled.ts';
import { pathOf, watchFiles } from './page/files.ts';
import { endHabits } from './page/habits.ts';
import { watchKeys } from './page/keys.ts';
import { keepPage } from './page/links.ts';
import { mapMedia } from './page/media.ts';
import { ask, listen, tell, unlisten } from './page/socket.ts';
import { SHELL } from './wire.ts';

mapMedia();
watchDisabled();
watchFiles();
watchKeys();
endHabits();
keepPage();
addEventListener('focus', () => tell(SHELL.focus, true));
addEventListener('blur', () => tell(SHELL.focus, false));
addEventListener('load', () => tell(SHELL.loaded, screen.width, screen.height));

export const contextBridge = {
  exposeInMainWorld(name: string, value: unknown): void {
    Object.defineProperty(globalThis, name, { value, enumerable: true });
  },
};

export const ipcRenderer = {
  invoke: ask,
  send: tell,
  on: listen,
  off: unlisten,
};

export const webUtils = { getPathForFile: pathOf };

if (shellStart.isTest) {
  contextBridge.exposeInMainWorld('answerDialog', (answer: unknown) => tell(SHELL.dialog, answer));
}
