import {
  chmodSync,
  existsSync,
  mkdirSync,
  readFileSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { mediaFolder } from '../media/testMedia.ts';
import { updateMovedPaths } from '../movedPaths.ts';
import { cachedLut, cacheLut } from './copies.ts';
import { addLutFolderPath, forgetLutFolder, pickLutFolders } from './folders.ts';
import { lutLibrary } from './library.ts';
import { deleteLut, importLuts, listLuts, saveLut } from './ownLuts.ts';
import { colorTools, findLuts, isPersonal } from './search.ts';

const chosen = vi.hoisted(() => ({ files: [] as string[] }));
vi.mock('../window/dialogs.ts', () => ({
  pickLuts: async () => chosen.files,
  pickFolders: async () => chosen.files,
}));
beforeEach(() => {
  chosen.files = [];
});

/** Writes a file somewhere on the user's disk. */
function put(name: string, text = name): string {
  const path = join(mediaFolder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  return path;
}

const CUBE = ['LUT_3D_SIZE 2', ...Array(8).fill('0 0 0')].join('\n');

test('own LUTs get free names, and only LUTs get in', async () => {
  const saved = [await saveLut('a/b', 'one'), await saveLut('a/b', 'two')];
  expect(saved.map(({ name }) => name)).toEqual(['a_b', 'a_b 2']);
  chosen.files = [put('disk/letter.cube'), put('disk/Teal.CUBE', CUBE), put('disk/letter.txt')];
  expect(await importLuts()).toEqual([
    { path: chosen.files[0], name: 'letter.cube', refused: true },
    { path: join(mediaFolder, 'data/luts/Teal.cube'), name: 'Teal' },
    { path: chosen.files[2], name: 'letter.txt', refused: true },
  ]);
  expect((await listLuts()).map(({ name }) => name)).toEqual(['Teal', 'a_b', 'a_b 2']);
});

test('a look of a clip with a very long name is kept as often as it is saved', async () => {
  const name = 'مشهد'.repeat(31);
  const paths = [await saveLut(name, 'one'), await saveLut(name, 'two')].map(({ path }) => path);
  expect(paths.map((path) => readFileSync(path, 'utf8'))).toEqual(['one', 'two']);
  for (const path of paths) await deleteLut(path);
});

test('a deleted LUT stays readable for projects, and its name is not given to another', async () => {
  const { path } = await saveLut('Gone', 'old look');
  await deleteLut(join(dirname(path), '../luts/Gone.cube'));
  expect(existsSync(path)).toBe(false);
  expect(readFileSync((await cachedLut(path))!, 'utf8')).toBe('old look');
  expect((await saveLut('Gone', 'new look')).name).toBe('Gone 2');
  await deleteLut(path);

  // A project that was last saved before the data folder came to this computer.
  const grade = { lut: { id: 'file:/home/amira/data/luts/Gone.cube' } };
  updateMovedPaths(grade);
  expect(grade.lut.id).toBe(`file:${path}`);
});

test('nothing but the own LUTs is deleted', async () => {
  const others = [put('disk/pack/Film.cube'), put('data/luts/notes.txt'), put('data/luts/sub/Film.cube')];
  for (const path of others) await deleteLut(path);
  expect(others.filter(existsSync)).toEqual(others);
});

test('LUT files are copied when they are new or changed, unless they are huge, spoilt or no LUTs', async () => {
  const path = put('disk/Used.cube', 'first');
  await cacheLut(path);
  const copy = (await cachedLut(path))!;
  for (const saved of [CUBE, 'spoilt']) {
    writeFileSync(path, saved);
    utimesSync(path, new Date(), new Date(statSync(copy).mtimeMs + 1000));
    await cacheLut(path);
    expect(readFileSync(copy, 'utf8')).toBe(CUBE);
  }

  // Unpacked over it, with the time that it has in its archive.
  writeFileSync(path, `${CUBE}\n`);
  utimesSync(path, 1000, 1000);
  utimesSync(copy, 2000, 2000);
  await cacheLut(path);
  expect(readFileSync(copy, 'utf8')).toBe(`${CUBE}\n`);

  const huge = put('disk/Huge.cube');
  truncateSync(huge, 60e6);
  for (const refused of [huge, put('disk/secret.txt'), join(mediaFolder, 'missing.cube'), mediaFolder]) {
    await cacheLut(refused);
    expect(await cachedLut(refused)).toBeNull();
  }
});

test('the library has a titled group for each folder with LUTs, the fullest first', async () => {
  const root = join(mediaFolder, 'library');
  for (const name of ['One/Rec 709/a', 'Two/Rec 709/a', 'Pack/LUTs/b', 'Film/look 10', 'Film/look 2', '.hidden/c'])
    put(`library/${name}.cube`);
  put('library/Film/real.look', '<x><DATA>00</DATA></x>');
  put('library/Film/link.look', '<x/>');
  await addLutFolderPath(root);
  chosen.files = [root];
  expect(await pickLutFolders()).toBe(true);
  expect(JSON.parse(readFileSync(join(mediaFolder, 'data/lut-folders.json'), 'utf8'))).toEqual({ folders: [root] });

  const groups = await lutLibrary();
  expect(groups[0]).toMatchObject({ title: 'Film', removable: true, id: `folder:${root}/Film` });
  expect(groups[0]!.luts.map(({ name }) => name)).toEqual(['look 2', 'look 10', 'real']);
  expect(groups.map(({ title }) => title).sort()).toEqual(['Film', 'One › Rec 709', 'Pack › LUTs', 'Two › Rec 709']);

  await forgetLutFolder(`${root}-2`);
  expect(await lutLibrary()).toHaveLength(4);
  await forgetLutFolder(join(root, 'Film'));
  expect(await lutLibrary()).toEqual([]);
});

test('a folder list that is no list counts as empty, and can be written again', async () => {
  put('data/lut-folders.json', '{"folders": 3');
  expect(await lutLibrary()).toEqual([]);
  await addLutFolderPath(put('late/a.cube').replace('/a.cube', ''));
  expect(await lutLibrary()).toHaveLength(1);
});

test('the computer is searched by its own index', async () => {
  const program = put('mdfind', '#!/bin/sh\nprintf "%s\\n" "$@" ""\n');
  chmodSync(program, 0o755);
  const query = 'kMDItemFSName == "*.cube"c || kMDItemFSName == "*.3dl"c || kMDItemFSName == "*.look"c';
  expect(await findLuts(program, '/Users/me')).toEqual(['-onlyin', '/Users/me', query]);
  expect(await findLuts('/nothing/here')).toEqual([]);
});

test.each([
  ['/Users/me/Film/a.cube', true],
  ['/Users/me/Library/CloudStorage/Box/a.cube', true],
  ['/Users/me/Library/Caches/a.cube', false],
  ['/Applications/Tool.app/Contents/a.cube', false],
  ['/Users/me/site/node_modules/x/a.cube', false],
  ['/Users/me/.Trash/a.cube', false],
  [join(mediaFolder, 'data/luts/a.cube'), false],
])('%s is the user’s own: %s', (path, own) => {
  expect(isPersonal(path)).toBe(own);
});

test('of a colour tool only the newest version counts', async () => {
  for (const year of [2024, 2025]) put(`apps/Adobe Premiere Pro ${year}/Adobe Premiere Pro ${year}.app/x`);
  const [video, ...others] = await colorTools(join(mediaFolder, 'apps'), '/Users/me');
  expect(video).toMatchObject({ source: 'premiere', label: 'Premiere' });
  expect(video!.folders[0]).toMatch(/Pro 2025\.app\/Contents\/Lumetri\/LUTs$/);
  expect(others.map(({ source }) => source)).toEqual(['resolve']);
});
