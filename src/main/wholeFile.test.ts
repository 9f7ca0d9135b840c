import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { allWritten, writeNew, writeWhole } from './wholeFile.ts';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'qirvane-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('writes to one file land in the order asked, and the end waits for them all', async () => {
  const path = join(folder, 'new', 'a.txt');
  for (let n = 0; n < 20; n++) writeWhole(path, String(n).repeat(50_000 - n * 2000));
  await allWritten();
  expect(readFileSync(path, 'utf8')).toBe('19'.repeat(12_000));
  expect(readdirSync(join(folder, 'new'))).toEqual(['a.txt']);
});

test('a write that fails says which file and why, leaves nothing behind and holds up nobody', async () => {
  const path = join(folder, 'taken.json');
  mkdirSync(join(path, 'inside'), { recursive: true });
  const failed = writeWhole(path, 'x');
  await expect(failed).rejects.toThrow(/“taken\.json” could not be written to .*: /);
  expect(readdirSync(folder)).toEqual(['taken.json']);
  rmSync(path, { recursive: true });
  await writeWhole(path, 'y');
  expect(readFileSync(path, 'utf8')).toBe('y');
});

test('a name is taken once', async () => {
  const path = join(folder, 'a.wav');
  const taken = await Promise.all(['one', 'two', 'three'].map((text) => writeNew(path, text)));
  expect(taken).toEqual([true, false, false]);
  expect(readFileSync(path, 'utf8')).toBe('one');
});

test('what a killed program left is cleared; finished files and another program’s work stay', async () => {
  const ended = 2 ** 22 + 1;
  const stay = [`qirvane-unfinished-${process.ppid}-1`, 'a.json', 'old.tmp', 'qirvane-unfinished-idea'];
  for (const name of [...stay, `qirvane-unfinished-${process.pid}-900`]) writeFileSync(join(folder, name), 'x');
  mkdirSync(join(folder, `qirvane-unfinished-${ended}-7`, 'frames'), { recursive: true });
  await writeWhole(join(folder, 'b.json'), 'y');
  expect(readdirSync(folder).sort()).toEqual([...stay, 'b.json'].sort());
});
