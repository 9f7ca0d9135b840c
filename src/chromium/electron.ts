/**
 * What the host uses of Electron, on the Chromium installed on this machine. The build puts this module in Electron's
 * place where its own program can't be had.
 */

export { app } from './host/app.ts';
export { safeStorage, screen, shell, systemPreferences } from './host/desktop.ts';
export { dialog } from './host/dialog.ts';
export { ipcMain } from './host/ipc.ts';
export { Menu } from './host/menu.ts';
export { protocol } from './host/protocol.ts';
export { BrowserWindow } from './host/window.ts';
