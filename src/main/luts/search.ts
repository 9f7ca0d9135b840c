/** Finds LUTs on this computer: the user's files, and those of other colour programs. Only on macOS. */

import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { LUT_EXTENSIONS } from '#shared/color/lutFiles.ts';
import type { LutGroup } from '#shared/media.ts';
import { run } from '../media/programs.ts';
import { ownLutFolder } from './files.ts';

/** In milliseconds. */
const SEARCH_LIMIT = 12_000;
const MAX_OUTPUT = 16 * 2 ** 20;

/** Asks the system's search index for LUT files. Returns none when it takes too long. */
export async function findLuts(program = '/usr/bin/mdfind', home = homedir()): Promise<string[]> {
  const query = LUT_EXTENSIONS.map((extension) => `kMDItemFSName == "*.${extension}"c`).join(' || ');
  const { code, stdout } = await run(program, ['-onlyin', home, query], { signal: AbortSignal.timeout(SEARCH_LIMIT) });
  if (code !== 0 || stdout.length > MAX_OUTPUT) return [];
  return stdout.toString().split('\n').filter(Boolean);
}

/** Paths in programs, packages, program data, the trash, and hidden folders. */
const NOT_PERSONAL = /\.app\/|\/(node_modules|Unity)\/|\/\.[^/]+\/|\/Library\/(?!CloudStorage\/)/;

export function isPersonal(path: string): boolean {
  return !path.startsWith(`${ownLutFolder()}/`) && !NOT_PERSONAL.test(path);
}

export type ColorTool = { source: LutGroup['source']; label: string; folders: string[] };

/** The colour programs that may be installed, with their LUT folders. */
export async function colorTools(applications = '/Applications', home = homedir()): Promise<ColorTool[]> {
  const names = (await namesIn(applications)).sort();
  const newest = (start: string) => names.findLast((name) => name.startsWith(start));
  const tools: ColorTool[] = [];

  const video = newest('Adobe Premiere Pro') ?? newest('Adobe After Effects');
  const app = video && (await namesIn(join(applications, video))).sort().findLast((name) => name.endsWith('.app'));
  if (app) {
    const contents = join(applications, video, app, 'Contents');
    tools.push({
      source: 'premiere',
      label: video.includes('Premiere') ? 'Premiere' : 'After Effects',
      folders: ['Lumetri/LUTs', 'Resources/LUTs', 'Lumetri/Looks'].map((folder) => join(contents, folder)),
    });
  }
  const photoshop = newest('Adobe Photoshop');
  if (photoshop) {
    const folders = [join(applications, photoshop, 'Presets/3DLUTs')];
    tools.push({ source: 'photoshop', label: 'Photoshop', folders });
  }
  const resolve = 'Library/Application Support/Blackmagic Design/DaVinci Resolve/LUT';
  tools.push({ source: 'resolve', label: 'Resolve', folders: [join('/', resolve), join(home, resolve)] });
  return tools;
}

function namesIn(folder: string): Promise<string[]> {
  return readdir(folder).catch(() => []);
}
