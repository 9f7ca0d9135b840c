/**
 * What the host uses of Electron, on the Chromium installed on this machine. The build puts this module in Electron's
 * place where its own program can't be had, and `page.ts` in that of what a preload script uses.
 *
 * `host/window.ts` starts a server on the loopback and a browser that shows its page. The server puts the preload script
 * at the page's head; from then on the two speak through `page/socket.ts` and `host/pageLink.ts`, in the words of
 * `wire.ts`. What only a browser's owner may do goes through its debugging pipe, in `host/browser.ts`.
 */

export { app } from './host/app.ts';
export { screen, shell, systemPreferences } from './host/desktop.ts';
export { dialog } from './host/dialog.ts';
export { ipcMain } from './host/ipc.ts';
export { Menu } from './host/menu.ts';
export { protocol } from './host/protocol.ts';
export { safeStorage } from './host/safeStorage.ts';
export { session } from './host/session.ts';
export { BrowserWindow } from './host/window.ts';
