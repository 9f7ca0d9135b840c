/** The editor's window before it has a page. Nothing takes as long to start, so it begins before the host's services. */

import { join } from 'node:path';
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { PARKED } from '../testMode.ts';

export function createEditorWindow(): BrowserWindow {
  return new BrowserWindow({
    width: 1480,
    height: 920,
    minWidth: 1100,
    minHeight: 680,
    show: false,
    backgroundColor: '#101114',
    ...frame(),
    webPreferences: {
      preload: join(import.meta.dirname, 'preload.cjs'),
      contextIsolation: true,
      sandbox: false,
      autoplayPolicy: 'no-user-gesture-required',
      backgroundThrottling: false,
    },
  });
}

function frame(): BrowserWindowConstructorOptions {
  if (PARKED) return { frame: false, enableLargerThanScreen: true };
  // Elsewhere a hidden title bar would take the window's buttons and menu with it.
  if (process.platform !== 'darwin') return {};
  return { titleBarStyle: 'hiddenInset', trafficLightPosition: { x: 14, y: 14 } };
}
