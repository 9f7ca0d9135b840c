import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { CloudFile, CloudProgress, LinkListing } from '#shared/media.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set, useCloud } = store;

vi.stubGlobal('addEventListener', () => {});
vi.stubGlobal('fetch', async () => new Response());
vi.stubGlobal('createImageBitmap', async () => ({ close() {} }));

let tell: (progress: CloudProgress) => void = () => {};
host.onCloud = (hear) => {
  tell = hear;
  return () => {};
};
host.cloudState = async () => [];
store.startCloud();

function file(id: string, name = `${id}.jpg`): CloudFile {
  return { id, provider: 'direct', name, kind: 'image', size: 9, url: `http://127.0.0.1/${id}` };
}

function linked({ id, provider, url }: CloudFile, pending = true) {
  const cloud = { provider, fileId: id, url, total: 9, from: 'Trip', pending };
  return asset({ id: `asset ${id}`, kind: 'image', hasAudio: false, path: `/cloud/${id}`, cloud });
}

function listingOf(...files: CloudFile[]): LinkListing {
  return { ok: true, provider: 'direct', title: 'Trip', files, skipped: 0 };
}

const done = (id: string) => tell({ path: `/cloud/${id}`, received: 9, total: 9, done: true });
const isPending = (id: string) => get().project.assets[`asset ${id}`]?.cloud?.pending;

beforeEach(() => {
  host.cloudAdd = vi.fn(async (files: CloudFile[]) => files.map((one) => linked(one)));
  host.cloudResume = async () => [];
  host.cloudStop = vi.fn(async () => {});
  host.fileExists = async () => true;
  set({
    ...store.CLIP_STATE,
    ready: true,
    project: projectWith([]),
    past: [],
    future: [],
    binTab: 'text',
    notTaken: [],
  });
  store.openLinkWindow();
});

test('chosen files go into the folder of their link, once', async () => {
  const files = [file('a'), file('b'), file('c')];
  host.cloudList = async () => listingOf(...files);
  await store.readLink('http://127.0.0.1');
  useCloud.setState({ picked: ['b', 'a'] });
  expect(await store.addPicked()).toEqual(['asset a', 'asset b']);
  expect(useCloud.getState()).toMatchObject({ open: false, busy: false });
  expect(get()).toMatchObject({ binTab: 'media', notTaken: [] });
  const { mediaFolders, assets } = get().project;
  expect(mediaFolders).toMatchObject([{ name: '☁︎ Trip' }]);
  expect(Object.values(assets).map(({ folder }) => folder)).toEqual([mediaFolders![0]!.id, mediaFolders![0]!.id]);
  expect(get().past).toHaveLength(1);

  expect(await Promise.all([store.addLinkFiles(files, 'Trip'), store.addLinkFiles(files, 'Trip')])).toEqual([
    ['asset a', 'asset b', 'asset c'],
    ['asset a', 'asset b', 'asset c'],
  ]);
  expect(get().past).toHaveLength(2);
  await store.addLinkFiles(files, 'Trip');
  expect(host.cloudAdd).toHaveBeenCalledTimes(3);
});

test.each([
  ['none of the files can be added', async () => []],
  [
    'the host fails',
    async () => {
      throw new Error('gone');
    },
  ],
])('the window stays when %s', async (_, cloudAdd) => {
  host.cloudList = async () => listingOf(file('a'));
  host.cloudAdd = cloudAdd;
  await store.readLink('x');
  expect(await store.addPicked()).toEqual([]);
  expect(useCloud.getState()).toMatchObject({ open: true, busy: false, noneAdded: true, picked: ['a'] });
  expect(get().project.mediaFolders).toBeUndefined();
});

test('the latest reading wins, whatever comes of the others', async () => {
  const answers: ((listing: LinkListing) => void)[] = [];
  host.cloudList = () => new Promise((resolve) => answers.push(resolve));
  const readings = [store.readLink('one'), store.readLink('two')];
  answers[1]!(listingOf(file('two')));
  await readings[1];
  answers[0]!(listingOf(file('one')));
  await readings[0];
  expect(useCloud.getState()).toMatchObject({ url: 'two', busy: false, picked: ['two'] });
  host.cloudList = () => Promise.reject(new Error('gone'));
  await store.readLink('three');
  expect(useCloud.getState()).toMatchObject({ busy: false, listing: { ok: false, problem: 'failed' } });
});

test('files don’t land in a project that was opened meanwhile', async () => {
  const adding = store.addLinkFiles([file('a')], 'Trip');
  set({ project: projectWith([]) });
  expect(await adding).toEqual([]);
  expect(get().project.assets).toEqual({});
});

test('a file that has come stays whole through undo and redo', async () => {
  await store.addLinkFiles([file('a')], 'Trip');
  store.addMediaFolder();
  expect(isPending('a')).toBe(true);
  done('a');
  expect(isPending('a')).toBe(false);
  expect(get().past).toHaveLength(2);
  store.undo();
  expect(isPending('a')).toBe(false);
  store.undo();
  store.redo();
  expect(isPending('a')).toBe(false);
});

test('what is removed from the bin comes down no further, and goes on when it is back', async () => {
  const resume = vi.fn(async () => ['/cloud/one', '/cloud/two']);
  await store.addLinkFiles([file('one'), file('two')], 'Trip');
  host.cloudResume = resume;
  store.removeAsset('asset one');
  expect(host.cloudStop).toHaveBeenCalledExactlyOnceWith(['/cloud/one']);
  store.addMediaFolder();
  store.undo();
  expect(resume).not.toHaveBeenCalled();
  store.undo();
  await vi.waitFor(() => expect(resume).toHaveBeenCalledOnce());
  expect(isPending('one')).toBe(true);
  done('two');
  store.removeAsset('asset two');
  expect(host.cloudStop).toHaveBeenCalledOnce();
});

test('a file that the host has given up is asked for again', async () => {
  await store.addLinkFiles([file('a')], 'Trip');
  const resume = vi.fn(async () => ['/cloud/a']);
  host.cloudResume = resume;
  vi.useFakeTimers();
  for (const error of ['HTTP 503', 'HTTP 503']) tell({ path: '/cloud/a', received: 1, total: 9, done: false, error });
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(resume).toHaveBeenCalledOnce();
  expect(isPending('a')).toBe(true);
});

test('opening a project carries on with its files, and believes what it hears meanwhile', async () => {
  const project = projectWith([]);
  for (const id of ['here', 'coming', 'quick', 'gone'])
    project.assets[`asset ${id}`] = linked(file(id), id !== 'coming');
  host.cloudResume = async () => {
    done('quick');
    return ['/cloud/coming', '/cloud/quick'];
  };
  host.fileExists = async (path) => path === '/cloud/here';
  set({ project });
  await vi.waitFor(() => expect(isPending('here')).toBe(false));
  expect(['coming', 'quick', 'gone'].map(isPending)).toEqual([true, false, false]);
  expect(Object.values(get().project.assets).map(({ missing }) => !!missing)).toEqual([false, false, false, true]);
  expect(get().past).toEqual([]);
});
