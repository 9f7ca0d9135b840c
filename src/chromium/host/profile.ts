/** Where the browser keeps its profile. */

import { once } from 'node:events';
import { accessSync, constants, lstatSync, mkdirSync, mkdtempSync, readlinkSync, rmSync } from 'node:fs';
import { readFile, rename, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';

/** A folder in the program's data; where nothing can be written there, one that goes when the program ends. */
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

/** Whether a browser runs with a profile: it leaves a link there to the socket at which it listens. */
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

/**
 * Removes the lock of a browser that was killed before this computer got another name: a lock link names the machine and
 * the process, as in "machine-1234", and of another machine Chromium believes that it is still at work.
 */
export async function removeStaleLock(profile: string): Promise<void> {
  const lock = join(profile, 'SingletonLock');
  if (lstatSync(lock, { throwIfNoEntry: false }) === undefined) return;
  const machine = readlinkSync(lock).replace(/-\d+$/, '');
  if (machine !== hostname() && !(await isInUse(profile))) rmSync(lock);
}

/** Has the page start at its own size. Once zoomed, a browser shows it so for ever. */
export async function forgetZoom(profile: string): Promise<void> {
  const file = join(profile, 'Default', 'Preferences');
  try {
    const preferences = JSON.parse(await readFile(file, 'utf8'));
    // Nothing else stands there.
    if (!JSON.stringify(preferences.partition).includes('zoom_level"')) return;
    delete preferences.partition;
    await writeFile(`${file}.new`, JSON.stringify(preferences));
    await rename(`${file}.new`, file);
  } catch {
    // A new profile has no such file, and of a damaged one the browser takes care.
  }
}
