/** A small program for the tests of the Chromium shell: it answers its page and writes down what it hears. */

import { createHash } from 'node:crypto';
import { appendFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, BrowserWindow, dialog, ipcMain, Menu, protocol } from 'electron';
import { setFolders } from '#main/folders.ts';
import { answerMedia } from '#main/window/mediaScheme.ts';

const data = process.env.ZAVEREL_USER_DATA ?? '';
const note = (line: string) => appendFileSync(join(data, 'notes'), `${line}\n`);

app.setName('Shell test');
app.setPath('userData', data);
setFolders({ data, resources: data });
app.requestSingleInstanceLock();
let quits = 0;
app.on('before-quit', (event) => {
  note('before-quit');
  if (quits++ > 0) return;
  event.preventDefault();
  setTimeout(() => app.quit(), 50);
});
app.on('window-all-closed', () => {
  note('window-all-closed');
  app.quit();
});

/** Of all scripts in the page, only the shell's own may run. */
const policy =
  "default-src 'self'; script-src 'self'; img-src 'self' media:; media-src 'self' media:; connect-src 'self' media:";

app.whenReady().then(() => {
  protocol.handle('media', answerMedia);
  protocol.handle('shell-test', () => {
    const page = readFileSync(join(import.meta.dirname, 'index.html'));
    return new Response(page, { headers: { 'Content-Security-Policy': policy } });
  });
  ipcMain.handle('echo', (_, ...args) => args);
  ipcMain.handle('fail', () => {
    throw new Error('It can’t be done');
  });
  ipcMain.handle('frame', (_, number: number, pixels: Uint8Array) => {
    note(`frame ${number}`);
    return createHash('sha1').update(pixels).digest('hex');
  });
  ipcMain.handle('pick', () => dialog.showOpenDialog({ properties: ['openFile'] }));
  ipcMain.on('note', (_, text: string) => note(text.length > 100 ? `${text.length} letters` : text));

  const window = new BrowserWindow({
    width: 1480,
    height: 920,
    webPreferences: { preload: join(import.meta.dirname, 'preload.cjs') },
  });
  window.on('closed', () => note('closed'));
  window.webContents.on('did-finish-load', () => note('loaded'));
  window.webContents.on('will-navigate', (event) => {
    event.preventDefault();
    note(`stays, not to ${event.url}`);
  });
  window.webContents.on('render-process-gone', () => window.webContents.reload());
  window.webContents.setWindowOpenHandler(({ url }) => {
    note(`no window for ${url}`);
    return { action: 'deny' };
  });
  const save = { label: 'Save', accelerator: 'CmdOrCtrl+S', click: () => window.webContents.send('menu', 'save') };
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'File', submenu: [save] }]));
  window.loadURL('shell-test://page/');
});
