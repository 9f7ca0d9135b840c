/** The application's menu. Its commands are carried out by the window. */

import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import type { MenuCommand } from '#shared/bridge.ts';
import { push } from './window.ts';

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

function item(label: string, command: MenuCommand, accelerator?: string): MenuItemConstructorOptions {
  return { label, accelerator, click: () => push('onMenu', command) };
}

export function buildMenu(): void {
  const menus: MenuItemConstructorOptions[] = [
    process.platform === 'darwin'
      ? { role: 'appMenu' }
      : { label: app.name, submenu: [{ role: 'about' }, SEPARATOR, { role: 'quit' }] },
    {
      label: 'File',
      submenu: [
        item('New Project', 'new', 'CmdOrCtrl+N'),
        item('Projects…', 'projects', 'CmdOrCtrl+O'),
        SEPARATOR,
        item('Import Media…', 'import', 'CmdOrCtrl+I'),
        item('Save', 'save', 'CmdOrCtrl+S'),
        SEPARATOR,
        item('Export…', 'export', 'CmdOrCtrl+E'),
      ],
    },
    {
      label: 'Edit',
      submenu: [
        item('Undo', 'undo', 'CmdOrCtrl+Z'),
        item('Redo', 'redo', 'Shift+CmdOrCtrl+Z'),
        SEPARATOR,
        { role: 'cut' },
        { role: 'copy' },
        { role: 'paste' },
        { role: 'selectAll' },
      ],
    },
    { label: 'View', submenu: [{ role: 'togglefullscreen' }, { role: 'toggleDevTools' }, { role: 'reload' }] },
    { role: 'windowMenu' },
    { label: 'Help', role: 'help', submenu: [item('Shortcuts', 'shortcuts')] },
  ];
  Menu.setApplicationMenu(Menu.buildFromTemplate(menus));
}
