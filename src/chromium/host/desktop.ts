/** Electron's `shell`, `screen` and `systemPreferences`: what the program uses of the user's desktop. */

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

/** Runs a program detached and without output: it may be the user's browser, which stays open after this program. */
async function run(program: string, args: string[]): Promise<void> {
  const [code] = await once(spawn(program, args, { stdio: 'ignore', detached: true }), 'exit');
  if (code !== 0) throw new Error(`${program} failed (${code})`);
}

export const shell = {
  async openExternal(url: string): Promise<void> {
    return run('xdg-open', [new URL(url).href]);
  },

  /** Selects the file in the file browser, or at least opens its folder. */
  showItemInFolder(path: string): void {
    // A comma would begin the next item in a list of dbus-send.
    const address = pathToFileURL(path).href.replaceAll(',', '%2C');
    const browser = ['--dest=org.freedesktop.FileManager1', '/org/freedesktop/FileManager1'];
    const call = ['org.freedesktop.FileManager1.ShowItems', `array:string:${address}`, 'string:'];
    run('dbus-send', ['--session', '--print-reply', ...browser, ...call])
      .catch(() => run('xdg-open', [dirname(path)]))
      .catch((error) => console.error('No file browser can be shown:', error.message));
  },
};

const bounds = { x: 0, y: 0, width: 0, height: 0 };

export const screen = {
  getPrimaryDisplay: () => ({ bounds }),
};

/** The page reports the size of the screen, since the host can't read it. */
export function setScreenSize(width: unknown, height: unknown): void {
  Object.assign(bounds, { width, height });
}

/** Always granted: the browser already got its permissions when it started. */
export const systemPreferences = {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: async () => true,
};
