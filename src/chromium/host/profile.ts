/** Where the browser keeps its profile. */

import { accessSync, constants, mkdirSync, mkdtempSync, readlinkSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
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

/** Whether a browser runs with a profile: it leaves a link there that names its process, as in "machine-1234". */
export function isInUse(profile: string): boolean {
  try {
    const user = readlinkSync(join(profile, 'SingletonLock')).split('-').at(-1);
    process.kill(Number(user), 0);
    return true;
  } catch {
    return false;
  }
}
