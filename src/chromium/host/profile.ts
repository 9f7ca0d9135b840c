/** The folder of the browser's profile, and repairs to it before the browser starts. */

import { once } from 'node:events';
import { accessSync, constants, lstatSync, mkdirSync, mkdtempSync, readlinkSync, rmSync } from 'node:fs';
import { readFile, rename, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** Returns a folder in the program's data, or a temporary one when that can't be written. */
export function profileFolder(data: string): string {
  const profile = join(data, 'browser');
  try {
    mkdirSync(profile, { recursive: true });
    accessSync(profile, constants.W_OK);
    return profile;
  } catch {
    const passing = mkdtempSync(join(tmpdir(), 'qirvane-browser-'));
    process.on('exit', () => rmSync(passing, { recursive: true, force: true }));
    return passing;
  }
}

/** Whether a browser is running with this profile: its socket, to which the profile has a link, then answers. */
export async function isInUse(profile: string): Promise<boolean> {
  try {
    const socket = connect(readlinkSync(join(profile, 'SingletonSocket')));
    await once(socket, 'connect');
    socket.destroy();
    return true;
  } catch {
    return false;
  }
}

/** How long the browser of a killed program may take to end, in milliseconds. */
const END_LIMIT = 3000;

/** Waits for the browser of a program that was killed. The next one would only open another page in it. */
export async function lastBrowserEnded(profile: string): Promise<void> {
  for (const limit = Date.now() + END_LIMIT; Date.now() < limit && (await isInUse(profile)); ) await pause(50);
}

/**
 * Removes the lock of a browser that was killed before this computer was renamed. A lock names the computer and the
 * process, as in "machine-1234", and Chromium believes that a lock of another computer is still in use.
 */
export async function removeStaleLock(profile: string): Promise<void> {
  const lock = join(profile, 'SingletonLock');
  if (lstatSync(lock, { throwIfNoEntry: false }) === undefined) return;
  const machine = readlinkSync(lock).replace(/-\d+$/, '');
  if (machine !== hostname() && !(await isInUse(profile))) rmSync(lock);
}

/** Resets the page's zoom, which a browser keeps for ever. */
export async function forgetZoom(profile: string): Promise<void> {
  const file = join(profile, 'Default', 'Preferences');
  try {
    const preferences = JSON.parse(await readFile(file, 'utf8'));
    // `partition` holds nothing but zoom levels.
    if (!JSON.stringify(preferences.partition).includes('zoom_level"')) return;
    delete preferences.partition;
    await writeFile(`${file}.new`, JSON.stringify(preferences));
    await rename(`${file}.new`, file);
  } catch {
    // A new profile has no such file, and the browser repairs a damaged one.
  }
}
