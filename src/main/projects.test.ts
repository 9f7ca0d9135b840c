import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { build } from 'vite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Asset, createProject, type Project } from '#shared/project.ts';
import { setFolders } from './folders.ts';
import {
  deleteProject,
  doubtLastProject,
  isDoubted,
  lastProjectId,
  listProjects,
  loadProject,
  projectStands,
  saveProject,
} from './projects.ts';
import { saveUnsaved } from './unsaved.ts';

let data = '';
beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'qirvane-'));
  setFolders({ data, resources: data });
});
afterEach(() => rmSync(data, { recursive: true, force: true }));

function project(id: string, updatedAt = 1, assets: Partial<Asset>[] = []): Project {
  const media = assets.map((asset, n) => [`m${n}`, asset]);
  return { ...createProject(id), id, updatedAt, assets: Object.fromEntries(media) };
}

function save(project: Project): Promise<void> {
  return saveProject({ id: project.id, json: new TextEncoder().encode(JSON.stringify(project)) });
}

async function load(id: string): Promise<Project | null> {
  return (await loadProject(id)) as Project | null;
}

test('saves land in the order sent; opening and deleting come after them', async () => {
  for (let n = 1; n <= 10; n++) save(project('a', n));
  expect((await load('a'))?.updatedAt).toBe(10);
  save(project('a', 11));
  await deleteProject('a');
  expect(await load('a')).toBeNull();
  expect(readdirSync(join(data, 'projects'))).toEqual([]);
});

test('a deleted project stays away, also when its last changes were never saved', async () => {
  const file = join(data, 'projects', 'a.json');
  mkdirSync(join(file, 'in the way'), { recursive: true });
  await expect(save(project('a'))).rejects.toThrow('a.json');
  rmSync(file, { recursive: true });
  await deleteProject('a');
  expect(await saveUnsaved()).toEqual([]);
  expect(await lastProjectId()).toBeNull();
});

test('files that are gone are marked on opening, unless they are on their way', async () => {
  const here = join(data, 'here.mp4');
  writeFileSync(here, '');
  const gone = join(data, 'gone');
  const matte = { start: 0, end: 1, width: 2, height: 2 };
  const cloud = { provider: 'direct', fileId: '1', url: '', total: 1, from: '' } as const;
  await save(
    project('a', 1, [
      {
        path: here,
        mattes: { kept: { path: here, ...matte }, lost: { path: gone, ...matte } },
        thumb: gone,
        peaks: { path: here, perSecond: 50 },
      },
      { path: gone, tracks: { lost: { path: gone, start: 0, end: 1 } } },
      { path: gone, cloud },
    ]),
  );
  const assets = Object.values((await load('a'))?.assets ?? {});
  expect(assets.map((asset) => asset.missing)).toEqual([false, true, false]);
  expect(assets.map(({ mattes, tracks }) => Object.keys({ ...mattes, ...tracks }))).toEqual([['kept'], [], []]);
  expect(assets[0]).toMatchObject({ peaks: { path: here } });
  expect(assets[0]?.thumb).toBeUndefined();
});

test('a broken project is left out and left alone, and hides no other', async () => {
  await save(project('old', 5));
  await save(project('new', 9));
  const broken = {
    'half.json': '{"id":"half","cli',
    'null.json': 'null',
    'holes.json': '{"id":"holes","assets":{"m":null},"clips":{"c":null}}',
    'never.json': JSON.stringify(project('never', 17_000_000_000_000_000)),
  };
  for (const [name, text] of Object.entries(broken)) writeFileSync(join(data, 'projects', name), text);

  const listed = await listProjects();
  expect(listed.slice(2).map(({ id, duration }) => [id, duration])).toEqual([
    ['new', 0],
    ['old', 0],
  ]);
  // Without a time that a calendar knows, they have their files' time.
  const now = new Date().getFullYear();
  expect(new Map(listed.slice(0, 2).map(({ id, updatedAt }) => [id, new Date(updatedAt).getFullYear()]))).toEqual(
    new Map([
      ['holes', now],
      ['never', now],
    ]),
  );
  for (const id of ['half', 'null']) expect(await load(id)).toBeNull();
  for (const [name, text] of Object.entries(broken)) {
    expect(readFileSync(join(data, 'projects', name), 'utf8')).toBe(text);
  }
});

test('a copy made by hand is a project of its own, under the name that it was given', async () => {
  await save({ ...project('x7Pq', 5), name: 'Trip' });
  const copies = ['x7Pq copy', 'رحلة (1)', 'x7Pq-damaged-5'].map((name) => join(data, 'projects', `${name}.json`));
  for (const copy of copies) copyFileSync(join(data, 'projects', 'x7Pq.json'), copy);
  expect(new Map((await listProjects()).map(({ id, name }) => [id, name]))).toEqual(
    new Map([
      ['x7Pq', 'Trip'],
      ['x7Pq copy', 'Trip copy'],
      ['رحلة (1)', 'رحلة (1)'],
    ]),
  );

  const opened = (await load('x7Pq copy'))!;
  expect(opened.name).toBe('Trip copy');
  await save({ ...opened, name: 'Another trip' });
  expect([(await load('x7Pq'))?.name, (await load('x7Pq copy'))?.name]).toEqual(['Trip', 'Trip copy']);
  expect(await lastProjectId()).not.toBe('x7Pq');
  await deleteProject('x7Pq copy');
  expect((await listProjects()).map(({ name }) => name).sort()).toEqual(['Another trip', 'Trip', 'رحلة (1)']);
});

test('a file that was only partly read is kept once, beside the first save over it', async () => {
  await save(project('a', 1));
  const json = new TextEncoder().encode(JSON.stringify(project('a', 2)));
  await saveProject({ id: 'a', json, keepOld: true });
  await save(project('a', 3));
  const kept = readdirSync(join(data, 'projects')).filter((name) => /^a-damaged-\d+\.json$/.test(name));
  expect(kept.map((name) => JSON.parse(readFileSync(join(data, 'projects', name), 'utf8')).updatedAt)).toEqual([1]);
  expect((await listProjects()).map((row) => row.updatedAt)).toEqual([3]);
  await deleteProject('a');
  expect(await lastProjectId()).toBeNull();
});

test('an id never leads out of the projects’ folder', async () => {
  await save(project('a'));
  const state = join(data, 'state.json');
  const text = readFileSync(state, 'utf8');
  await expect(save(project('../state'))).rejects.toThrow('“../state” can’t be a project’s id');
  await deleteProject('../state');
  expect(await load('../state')).toBeNull();
  expect(readFileSync(state, 'utf8')).toBe(text);
});

test('the project saved last is reopened, or the newest file left', async () => {
  expect(await lastProjectId()).toBeNull();
  for (const id of ['a', 'b', 'c']) await save(project(id));
  expect(await lastProjectId()).toBe('c');

  const state = join(data, 'state.json');
  const { ino } = statSync(state);
  await save(project('c', 2));
  expect(statSync(state).ino).toBe(ino);

  utimesSync(join(data, 'projects', 'a.json'), 5000, 5000);
  utimesSync(join(data, 'projects', 'b.json'), 4000, 4000);
  await deleteProject('c');
  expect(await lastProjectId()).toBe('a');
  writeFileSync(state, '{"lastPro');
  expect(await lastProjectId()).toBe('a');
});

test('a project is doubted from its opening until the window has stood it', async () => {
  for (const id of ['a', 'b']) await save(project(id));
  expect(await isDoubted('b')).toBe(false);
  await loadProject('a');
  expect(await lastProjectId()).toBe('a');
  expect([await isDoubted('a'), await isDoubted('b')]).toEqual([true, false]);
  await projectStands('b');
  expect(await isDoubted('a')).toBe(true);
  await projectStands('a');
  expect(await isDoubted('a')).toBe(false);
  await doubtLastProject(true);
  expect(await isDoubted('a')).toBe(true);
  await save(project('a'));
  expect(await isDoubted('a')).toBe(false);
});

test('a project opens whole whenever the program is killed while it saves', async () => {
  const code = join(data, 'code');
  const input = { projects: 'src/main/projects.ts', folders: 'src/main/folders.ts' };
  await build({
    configFile: false,
    logLevel: 'silent',
    publicDir: false,
    ssr: { noExternal: true },
    build: { ssr: true, outDir: code, rollupOptions: { input } },
  });
  const saver = `
    import { setFolders } from ${JSON.stringify(join(code, 'folders.js'))};
    import { saveProject } from ${JSON.stringify(join(code, 'projects.js'))};
    setFolders({ data: ${JSON.stringify(data)}, resources: '' });
    const [first] = process.argv.slice(-1).map(Number);
    for (let n = first; n < first + 200; n++) {
      const project = { id: 'a', assets: {}, clips: {}, name: 'x'.repeat(300_000 + n), updatedAt: n };
      await saveProject({ id: 'a', json: new TextEncoder().encode(JSON.stringify(project)) });
      process.stdout.write(n + '\\n');
    }`;

  let first = 1;
  let killed = 0;
  for (let round = 0; round < 12; round++) {
    const child = spawn(process.execPath, ['--input-type=module', '-e', saver, String(first)]);
    const ended = once(child, 'close');
    let said = '';
    child.stdout.on('data', (chunk) => {
      said += chunk;
    });
    await Promise.race([once(child.stdout, 'data'), ended]);
    await pause(Math.random() * 60);
    child.kill('SIGKILL');
    await ended;
    if (child.signalCode === 'SIGKILL') killed++;

    const opened = await load('a');
    const confirmed = Number(said.trim().split('\n').at(-1));
    expect(opened?.updatedAt).toBeGreaterThanOrEqual(confirmed);
    expect(opened?.name.length).toBe(300_000 + (opened?.updatedAt ?? 0));
    first = confirmed + 1;
  }
  expect(killed).toBeGreaterThan(0);

  await save(project('a', first));
  expect(readdirSync(join(data, 'projects'))).toEqual(['a.json']);
});
