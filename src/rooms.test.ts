/** The way through the rooms is down only. */

import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';

const WINDOW = 'renderer/src';
const WINDOW_ROOMS = ['i18n/texts', 'state', 'i18n', 'engine', 'jobs', 'assistant', 'ui', ''];

/** Each program's rooms, the lowest first. */
const STACKS = [
  ['shared', ...WINDOW_ROOMS.map((room) => posix.join(WINDOW, room))],
  ['shared', 'main', 'vision'],
  ['shared', 'preload'],
  ['chromium'],
];

const ROOTS: Record<string, string> = { '#shared': 'shared', '#window': WINDOW, '#main': 'main' };
const IMPORT = /(?:\bfrom|\bimport\(|^import) '([.#][^']+)'/gm;

/** What a file imports of this repo's own, by paths from `src`. */
function importsOf(path: string): string[] {
  const code = readFileSync(`src/${path}`, 'utf8');
  return [...code.matchAll(IMPORT)].map(([, name = '']) =>
    name.startsWith('#') ? name.replace(/^#\w+/, (root) => ROOTS[root]!) : posix.join(posix.dirname(path), name),
  );
}

function isAllowed(path: string, imported: string): boolean {
  const inRoom = (file: string) => (room: string) => file.startsWith(`${room}/`);
  const stack = STACKS.find((rooms) => rooms.some(inRoom(path)))!;
  const to = stack.findIndex(inRoom(imported));
  return to >= 0 && to <= stack.findIndex(inRoom(path));
}

/** Of what the window's state holds, the engine draws only what it is given; the preview and the exporter read it. */
function isStoreInEngine(path: string, imported: string): boolean {
  const reads = /^renderer\/src\/engine\/(?!preview|exporter)/.test(path);
  return reads && /^renderer\/src\/state\/(?!api\.ts)/.test(imported);
}

test('imports go down only', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .map((path) => path.replaceAll('\\', '/'))
    .filter((path) => /\.tsx?$/.test(path) && !path.includes('.test.'));
  const up = files.flatMap((path) =>
    importsOf(path)
      .filter((imported) => !isAllowed(path, imported) || isStoreInEngine(path, imported))
      .map((imported) => `${path} → ${imported}`),
  );
  expect(up).toEqual([]);
});
