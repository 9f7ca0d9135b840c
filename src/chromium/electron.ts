/**
 * Stands in for Electron, using the Chromium installed on this computer. Where Electron can't be downloaded, the build
 * puts this module in place of "electron" for the host, and `page.ts` for the preload script.
 *
 * `host/window.ts` starts a server on the loopback, and a browser that shows its page. The server puts the preload
 * script into the page. Page and host then exchange the messages of `wire.ts` through `page/socket.ts` and
 * `host/pageLink.ts`. `host/browser.ts` controls the browser itself through its debugging pipe.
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
