import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readData, writeData } from './dataFiles.ts';
import { setFolders } from './folders.ts';

const data = mkdtempSync(join(tmpdir(), 'qirvane-'));
beforeAll(() => setFolders({ data, resources: data }));
afterAll(() => rmSync(data, { recursive: true, force: true }));

test('a file that can’t be read is not a missing one', async () => {
  expect(await readData('brands')).toBeNull();
  mkdirSync(join(data, 'data', 'brands.json'), { recursive: true });
  await expect(readData('brands')).rejects.toThrow();
});

test('a name keeps to its own file, and one that can’t be a file’s is refused', async () => {
  await writeData('../state/library', '[1]');
  expect(readFileSync(join(data, 'data', 'library.json'), 'utf8')).toBe('[1]');
  for (const name of ['li.brary', '..', '', 'a b', 'library\0', 'مكتبة']) {
    await expect(writeData(name, '[]')).rejects.toThrow('name');
    await expect(readData(name)).rejects.toThrow('name');
  }
  expect(await readData('library')).toBe('[1]');
  expect(readdirSync(data)).toEqual(['data']);
});

test('the newest of several texts is what stays, and all hear when it could not be written', async () => {
  const path = join(data, 'data', 'chains.json');
  mkdirSync(path);
  const writeAll = async () => {
    const first = writeData('chains', '1');
    await Promise.resolve();
    return Promise.allSettled([first, ...['2', '3', '4'].map((text) => writeData('chains', text))]);
  };
  expect((await writeAll()).map(({ status }) => status)).toEqual(Array(4).fill('rejected'));
  rmSync(path, { recursive: true });
  expect((await writeAll()).map(({ status }) => status)).toEqual(Array(4).fill('fulfilled'));
  expect(readFileSync(path, 'utf8')).toBe('4');
});
