/** What the program has of the user's desktop besides its window and dialogs. */

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

/** The program may be the user's browser, which outlives this one and prints what it likes. */
async function run(program: string, args: string[]): Promise<void> {
  const [code] = await once(spawn(program, args, { stdio: 'ignore', detached: true }), 'exit');
  if (code !== 0) throw new Error(`${program} failed (${code})`);
}

export const shell = {
  async openExternal(url: string): Promise<void> {
    return run('xdg-open', [new URL(url).href]);
  },

  /** Has the file browser select the file, or at least show its folder. */
  showItemInFolder(path: string): void {
    // In a list of dbus-send a comma begins the next item.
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

/** Only a page can see how large the screen is. */
export function setScreenSize(width: unknown, height: unknown): void {
  Object.assign(bounds, { width, height });
}

/** The browser was given the microphone and the camera when it started. */
export const systemPreferences = {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: async () => true,
};
