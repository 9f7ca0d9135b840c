/** The way through the rooms is down only, and a name leads to one thing. */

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

/** What is loaded together with a file: not what it imports later, nor what only the compiler reads. */
const LOADED = /^(?:import|export) (?!type )(?:[^';]+ from )?'([.#][^']+)'/gm;

/** What a file imports of this repo's own, by paths from `src`. */
function importsOf(path: string, kind = IMPORT): string[] {
  const code = readFileSync(`src/${path}`, 'utf8');
  return [...code.matchAll(kind)].map(([, name = '']) =>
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

const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .map((path) => path.replaceAll('\\', '/'))
  .filter((path) => /\.tsx?$/.test(path) && !path.includes('.test.'));

test('imports go down only', () => {
  const up = files.flatMap((path) =>
    importsOf(path)
      .filter((imported) => !isAllowed(path, imported) || isStoreInEngine(path, imported))
      .map((imported) => `${path} → ${imported}`),
  );
  expect(up).toEqual([]);
});

test('the window starts without what it shows later, and without what draws films', () => {
  const loaded = new Set([`${WINDOW}/main.tsx`]);
  for (const path of loaded)
    if (/\.tsx?$/.test(path)) for (const imported of importsOf(path, LOADED)) loaded.add(imported);
  const later = [`${WINDOW}/engine/preview.ts`, ...importsOf(`${WINDOW}/ui/lazyParts.ts`)];
  expect(later.filter((path) => loaded.has(path))).toEqual([]);
  expect(loaded).toContain(`${WINDOW}/ui/App.tsx`);
});

const EXPORT = /^export (?:async |abstract )?(?:function\*?|const|let|class|type) (\w+)/gm;

/** How each program starts, and what the window asks of the host under the host's own name. */
const SAME_THING = ['main', 'saveEntries'];

test('no exported name stands in two files', () => {
  const homes = new Map<string, string[]>();
  for (const path of files)
    for (const name of new Set([...readFileSync(`src/${path}`, 'utf8').matchAll(EXPORT)].map(([, found]) => found!)))
      homes.set(name, [...(homes.get(name) ?? []), path]);
  const twice = [...homes].filter(([name, paths]) => paths.length > 1 && !SAME_THING.includes(name));
  expect(twice).toEqual([]);
});
