/** The application's menu. It sends its commands to the window, which runs them. */

import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import type { MenuCommand } from '#shared/bridge.ts';
import { MENU_KEYS } from '#shared/menuKeys.ts';
import { editorWindow, push } from './window.ts';

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

/** These have no keys: the usual ones lie beside those of the export and of trimming, and would be pressed by mistake. */
const reload: MenuItemConstructorOptions = { label: 'Reload', click: () => editorWindow()?.webContents.reload() };
const close: MenuItemConstructorOptions = { label: 'Close', click: () => editorWindow()?.close() };
const quit: MenuItemConstructorOptions = { label: 'Quit', click: () => app.quit() };

function item(label: string, command: MenuCommand): MenuItemConstructorOptions {
  const accelerator = MENU_KEYS[command]?.replace('shift', 'Shift').replace('mod', 'CmdOrCtrl').replace('Key', '');
  return { label, accelerator, click: () => push('onMenu', command) };
}

export function buildMenu(): void {
  const menus: MenuItemConstructorOptions[] = [
    process.platform === 'darwin'
      ? { role: 'appMenu' }
      : { label: app.name, submenu: [{ role: 'about' }, SEPARATOR, quit] },
    {
      label: 'File',
      submenu: [
        item('New Project', 'newProject'),
        item('Projects…', 'projects'),
        SEPARATOR,
        item('Import Media…', 'import'),
        item('Save', 'save'),
        SEPARATOR,
        item('Export…', 'export'),
      ],
    },
    {
      label: 'Edit',
      submenu: [
        item('Undo', 'undo'),
        item('Redo', 'redo'),
        SEPARATOR,
        { role: 'cut' },
        { role: 'copy' },
        { role: 'paste' },
        { role: 'selectAll' },
      ],
    },
    { label: 'View', submenu: [{ role: 'togglefullscreen' }, { role: 'toggleDevTools' }, reload] },
    process.platform === 'darwin'
      ? { role: 'windowMenu' }
      : { label: 'Window', submenu: [{ role: 'minimize' }, close] },
    { label: 'Help', role: 'help', submenu: [item('Shortcuts', 'shortcuts')] },
  ];
  Menu.setApplicationMenu(Menu.buildFromTemplate(menus));
}
