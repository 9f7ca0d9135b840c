import './testing.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { idOrName, list, record, text } from '#shared/shape.ts';
import { dataFile, useDataTrouble } from './dataFile.ts';
import { host } from './testing.ts';

type Look = { id: string; title: string };

/** The host's files; a name in `broken` fails. */
let files: Record<string, string> = {};
let broken: string[] = [];
let shown: Look[][] = [];

function answer<T>(file: string, act: () => T): Promise<T> {
  return broken.includes(file) ? Promise.reject(new Error('disk gone')) : Promise.resolve(act());
}

function looks() {
  return dataFile<Look[]>('looks', list(record<Look>({ id: idOrName, title: text }, {})), [], (items) =>
    shown.push(items),
  );
}

const add = (id: string) => (items: Look[]) => [{ id, title: id }, ...items];
const titles = () => shown.at(-1)?.map((look) => look.title);
const trouble = () => useDataTrouble.getState().looks?.what;

beforeEach(() => {
  vi.useFakeTimers();
  files = {};
  broken = [];
  shown = [];
  useDataTrouble.setState({}, true);
  host.readData = (file) => answer(file, () => files[file] ?? null);
  host.writeData = (file, content) =>
    answer(file, () => {
      files[file] = content;
    });
});

afterEach(() => {
  vi.useRealTimers();
});

it('reads once, and changes that come before wait for it', async () => {
  files.looks = '[{"id":"a","title":"a","later":1}]';
  const file = looks();
  file.change(add('b'));
  file.change(add('c'));
  await Promise.all([file.load(), file.load()]);
  expect(titles()).toEqual(['c', 'b', 'a']);
  file.change(add('d'));
  expect(titles()).toEqual(['d', 'c', 'b', 'a']);
  expect(JSON.parse(files.looks).at(-1)).toEqual({ id: 'a', title: 'a', later: 1 });
  expect(shown).toHaveLength(2);
  expect(Object.keys(files)).toEqual(['looks']);
});

it.each([
  ['half a file', '[{"id":"a","ti', []],
  ['another form', '{"a":1}', []],
  ['a wrong entry', '[{"id":"a","title":"a"},{"title":"b"},null]', ['a']],
])('keeps a copy of %s before it writes, and says so', async (_, content, kept) => {
  files.looks = content;
  const file = looks();
  await file.load();
  expect(titles()).toEqual(kept);
  expect(trouble()).toBe('damaged');
  file.change(add('new'));
  await vi.advanceTimersByTimeAsync(0);
  const { looks: written, ...copies } = files;
  expect(Object.values(copies)).toEqual([content]);
  expect(JSON.parse(written!)).toHaveLength(kept.length + 1);
});

it('never writes over what it could not read, and goes on when it can', async () => {
  files.looks = '[{"id":"a","title":"a"}]';
  broken = ['looks'];
  const file = looks();
  file.change(add('b'));
  await vi.advanceTimersByTimeAsync(20_000);
  expect([trouble(), shown]).toEqual(['unread', []]);
  broken = [];
  await vi.advanceTimersByTimeAsync(5_000);
  expect([trouble(), titles()]).toEqual([undefined, ['b', 'a']]);
  expect(JSON.parse(files.looks)).toHaveLength(2);
});

it('shows a failed save and tries again', async () => {
  const file = looks();
  await file.load();
  broken = ['looks'];
  file.change(add('a'));
  await vi.advanceTimersByTimeAsync(0);
  expect(useDataTrouble.getState()).toEqual({ looks: { what: 'unsaved', detail: 'disk gone' } });
  broken = [];
  await vi.advanceTimersByTimeAsync(5_000);
  expect([trouble(), files.looks]).toEqual([undefined, '[{"id":"a","title":"a"}]']);
});
