/*
 * Runs the downloads from shared links against a fake host whose functions each test replaces. The
 * link code and the file watcher are started once for all tests; before each test the host's usual
 * answers, the project, its history and the window are put back. A test reads a link or adds
 * files, plays the host's messages through `tell`, and then looks at the project, the undo steps
 * and the window's state. Messages work at once, while what follows from a promise is awaited or
 * polled.
 */
import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { type CloudFile, type CloudProgress, DISK_FULL, LINK_ENDED, type LinkListing } from '#shared/media.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set, useCloud } = store;

// `startCloud` listens for `online`. With this stub nothing is ever heard, so downloads resume
// only through a change of the project or the retry timer.
vi.stubGlobal('addEventListener', () => {});
vi.stubGlobal('createImageBitmap', async () => ({ close() {} }));

/**
 * Becomes the listener that `startCloud` gives to `onCloud`, so `host.onCloud` has to be replaced
 * before `startCloud` runs below.
 */
let tell: (progress: CloudProgress) => void = () => {};
host.onCloud = (hear) => {
  tell = hear;
  return () => {};
};
host.cloudState = async () => [];
store.startCloud();
store.watchMediaFiles();

/**
 * The size of 9 equals the `total` in `linked`. `linkedItem` compares the two, and would otherwise
 * take the file for another one.
 */
function file(id: string, name = `${id}.jpg`): CloudFile {
  return { id, provider: 'direct', name, kind: 'image', size: 9, url: `http://127.0.0.1/${id}` };
}

/**
 * What the host returns for an added file. With `pending` false the file counts as already here,
 * so `lookAt` checks at once whether it can be played.
 */
function linked({ id, provider, url }: CloudFile, pending = true) {
  const cloud = { provider, fileId: id, url, total: 9, from: 'Trip', pending };
  return asset({ id: `asset ${id}`, kind: 'image', hasAudio: false, path: `/cloud/${id}`, cloud });
}

function listingOf(...files: CloudFile[]): LinkListing {
  return { ok: true, provider: 'direct', title: 'Trip', files, skipped: 0 };
}

/**
 * The last message about a file. `onProgress` handles it without waiting, so a test can look at
 * the item on the next line.
 */
const done = (id: string) => tell({ path: `/cloud/${id}`, received: 9, total: 9, done: true });
const isPending = (id: string) => get().project.assets[`asset ${id}`]?.cloud?.pending;

beforeEach(() => {
  host.cloudAdd = vi.fn(async (files: CloudFile[]) => files.map((one) => linked(one)));
  // By default the host continues everything it is asked for. A path left out here would be looked
  // for on disk, and count as complete or missing.
  host.cloudResume = async (items) => items.map(({ path }) => path);
  host.cloudDrop = vi.fn(async () => {});
  host.fileExists = async () => true;
  host.probe = async (path) => asset({ id: 'read', path, kind: 'image' });
  host.makeProxy = async () => null;
  vi.stubGlobal('fetch', async () => new Response());
  set({
    ...store.CLIP_STATE,
    ready: true,
    project: projectWith([]),
    past: [],
    future: [],
    binTab: 'text',
    notTaken: [],
  });
  // Also raises the count of readings, so a late answer to a link from an earlier test isn't
  // shown.
  store.openLinkWindow();
});

test('chosen files go into the folder of their link, once', async () => {
  const files = [file('a'), file('b'), file('c')];
  host.cloudList = async () => listingOf(...files);
  await store.readLink('http://127.0.0.1');
  // The order of choosing doesn't matter: `addPicked` filters the listing, so `a` comes before `b`
  // in the result.
  useCloud.setState({ picked: ['b', 'a'] });
  expect(await store.addPicked()).toEqual(['asset a', 'asset b']);
  expect(useCloud.getState()).toMatchObject({ open: false, busy: false });
  expect(get()).toMatchObject({ binTab: 'media', notTaken: [] });
  const { mediaFolders, assets } = get().project;
  expect(mediaFolders).toMatchObject([{ name: '☁︎ Trip' }]);
  expect(Object.values(assets).map(({ folder }) => folder)).toEqual([mediaFolders![0]!.id, mediaFolders![0]!.id]);
  // The folder and both items are made in one edit, so a single undo takes them all back.
  expect(get().past).toHaveLength(1);

  // Both calls find `c` unknown and ask the host for it. The one that ends later finds the item of
  // the other and adds nothing, so there is one more undo step, not two.
  expect(await Promise.all([store.addLinkFiles(files, 'Trip'), store.addLinkFiles(files, 'Trip')])).toEqual([
    ['asset a', 'asset b', 'asset c'],
    ['asset a', 'asset b', 'asset c'],
  ]);
  expect(get().past).toHaveLength(2);
  await store.addLinkFiles(files, 'Trip');
  // Two calls for `a` and `b`, and two for `c` from the simultaneous adding. The last adding knows
  // all three files and asks for none.
  expect(host.cloudAdd).toHaveBeenCalledTimes(4);
});

test('a film that was replaced behind its link becomes a media item beside the old one', async () => {
  await store.addLinkFiles([file('a')], 'Trip');
  const replaced = { ...file('a'), size: 10 };
  host.cloudAdd = async () => {
    // `linked` always says 9 bytes, so the total is set to 10 here. Only then does `linkedItem`
    // find this item for the replaced file.
    const { cloud, ...item } = linked(replaced);
    return [{ ...item, id: 'new', path: '/cloud/2 a', cloud: { ...cloud!, total: 10 } }];
  };
  // The first round adds the item, the second finds it again, and the third has the old size of 9
  // and so gets the old item.
  for (const again of [replaced, replaced, { ...replaced, size: 9 }])
    expect(await store.addLinkFiles([again], 'Trip')).toEqual([again.size === 9 ? 'asset a' : 'new']);
  expect(Object.keys(get().project.assets)).toEqual(['asset a', 'new']);
});

/**
 * Being async, it rejects instead of throwing at once, which the `.catch` after a host call needs.
 */
async function fail(message: string): Promise<never> {
  throw new Error(message);
}

// `reasonFor` asks for a full disk first, then whether every size is 0, and otherwise says
// `unread`. Only the last row returns a file that isn't pending, so only there does the check for
// playing run and meet the full disk.
test.each([
  ['unread', 'the file can’t be read', {}, async () => []],
  ['unread', 'the host fails', {}, () => fail('gone')],
  ['no-size', 'the link hides the file’s size', { size: 0 }, async () => []],
  ['no-room', 'its copy has no room', {}, async (files: CloudFile[]) => files.map((one) => linked(one, false))],
] as const)('the window stays and says %s when %s', async (noneAdded, _, about, cloudAdd) => {
  host.cloudList = async () => listingOf({ ...file('a'), ...about });
  host.cloudAdd = cloudAdd;
  host.makeProxy = () => fail(DISK_FULL);
  vi.stubGlobal('fetch', () => fail('not to be shown'));
  await store.readLink('x');
  expect(await store.addPicked()).toEqual([]);
  expect(useCloud.getState()).toMatchObject({ open: true, busy: false, noneAdded, picked: ['a'] });
  expect(get().project.mediaFolders).toBeUndefined();
});

test('closing the window ends the adding, and what had begun to come goes', async () => {
  const files = Array.from({ length: 9 }, (_, i) => file(String(i)));
  // Holds back each answer of the host, so the test decides when a file has been looked at.
  const answers: (() => void)[] = [];
  host.cloudAdd = vi.fn(async ([one]) => {
    await new Promise<void>((resolve) => answers.push(resolve));
    return [linked(one!)];
  });
  host.cloudList = async () => listingOf(...files);
  await store.readLink('x');
  const adding = store.addPicked();
  answers[0]!();
  // Four files are asked for at once, and the first answer makes room for a fifth: 4 + 1 = 5
  // calls.
  await expect.poll(() => host.cloudAdd).toHaveBeenCalledTimes(5);
  expect(useCloud.getState()).toMatchObject({ busy: true, looked: 1 });
  store.closeLinkWindow();
  // The files still waiting for their turn see the abort and never reach the host, so the count
  // stays at 5. All five that were begun are dropped in one call.
  for (const answer of answers) answer();
  expect(await adding).toEqual([]);
  expect(host.cloudAdd).toHaveBeenCalledTimes(5);
  expect(host.cloudDrop).toHaveBeenCalledExactlyOnceWith([0, 1, 2, 3, 4].map((id) => `/cloud/${id}`));
  expect(get().project.assets).toEqual({});
});

test('the latest reading wins, whatever comes of the others', async () => {
  const answers: ((listing: LinkListing) => void)[] = [];
  host.cloudList = () => new Promise((resolve) => answers.push(resolve));
  const readings = [store.readLink('one'), store.readLink('two')];
  // The second link answers first and is shown. The first one's number is no longer the latest, so
  // its answer is only returned to its caller.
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
  // The host hasn't answered yet, so `addLinkFiles` finds another project open when it gets to
  // adding.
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
  // One step for the file and one for the folder. Completing a download makes none, or an undo
  // would seem to do nothing.
  expect(get().past).toHaveLength(2);
  // The earlier step can still hold the item as pending. `finishDownloads` runs at each change of
  // the items and clears that again, as it remembers the finished paths.
  store.undo();
  expect(isPending('a')).toBe(false);
  store.undo();
  store.redo();
  expect(isPending('a')).toBe(false);
});

test('what is removed from the bin comes down no further, and begins anew when it is back', async () => {
  const resume = vi.fn(async () => ['/cloud/one', '/cloud/two']);
  await store.addLinkFiles([file('one'), file('two')], 'Trip');
  // Set only now, because adding the files has already made the host resume once, and that call
  // isn't to be counted.
  host.cloudResume = resume;
  tell({ path: '/cloud/one', received: 4, total: 9, done: false });
  store.removeAsset('asset one');
  expect(host.cloudDrop).toHaveBeenCalledExactlyOnceWith(['/cloud/one']);
  expect(useCloud.getState().progress).not.toHaveProperty('/cloud/one');
  // This undo brings back no file, so it mustn't wake the host. The next one restores the removed
  // item and does.
  store.addMediaFolder();
  store.undo();
  expect(resume).not.toHaveBeenCalled();
  store.undo();
  await expect.poll(() => resume).toHaveBeenCalledOnce();
  expect(isPending('one')).toBe(true);
  // A complete file has nothing left to stop, so removing it leaves the count of drops at one.
  done('two');
  store.removeAsset('asset two');
  expect(host.cloudDrop).toHaveBeenCalledOnce();
});

test.each<['damaged' | 'no-room', () => Promise<null>]>([
  ['damaged', async () => null],
  ['no-room', () => fail(DISK_FULL)],
])('a file that has come and can’t be shown is marked as %s, until it can', async (unusable, makeProxy) => {
  host.makeProxy = makeProxy;
  vi.stubGlobal('fetch', () => fail('not to be shown'));
  await store.addLinkFiles([file('a')], 'Trip');
  done('a');
  await expect.poll(() => get().project.assets['asset a']).toMatchObject({ missing: true, unusable });

  // As the host returns it when the project is opened again.
  const { project } = get();
  // The file itself still fails to load, so only the new copy can make the item usable.
  host.makeProxy = async () => '/copy.png';
  vi.stubGlobal('fetch', async (url: string) => (url.endsWith('/copy.png') ? new Response() : fail('as before')));
  set({ project: { ...project, assets: { 'asset a': { ...project.assets['asset a']!, missing: false } } } });
  await expect.poll(() => get().project.assets['asset a']).toMatchObject({ proxyPath: '/copy.png' });
  expect(get().project.assets['asset a']).toMatchObject({ missing: false, unusable: undefined });
});

test('a file that the host has given up is asked for again', async () => {
  await store.addLinkFiles([file('a')], 'Trip');
  const resume = vi.fn(async () => ['/cloud/a']);
  host.cloudResume = resume;
  // Before the errors are told, since the retry timer must be a fake one to be moved forward.
  vi.useFakeTimers();
  // Two errors start only one timer, as `retry` is already set at the second. It fires after 10 of
  // the 60 seconds.
  for (const error of ['HTTP 503', 'HTTP 503']) tell({ path: '/cloud/a', received: 1, total: 9, done: false, error });
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(resume).toHaveBeenCalledOnce();
  expect(isPending('a')).toBe(true);
});

test('a file whose link has expired is asked for no more, and comes into its place from a new link', async () => {
  // The same name for both files, because a new link's file takes an expired one's place only when
  // name and total size agree.
  host.cloudAdd = async (files) => files.map((one) => ({ ...linked(one), name: 'film.mp4' }));
  await store.addLinkFiles([file('a')], 'Trip');
  const resume = vi.fn(async () => []);
  host.cloudResume = resume;
  vi.useFakeTimers();
  tell({ path: '/cloud/a', received: 1, total: 9, done: false, error: LINK_ENDED });
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(resume).not.toHaveBeenCalled();
  expect(store.hasLinkEnded(get().project.assets['asset a']!)).toBe(true);

  // The item keeps its id, so clips that use it go on working, and gets the path and link of `b`.
  // Errors are kept by path, so the old one no longer applies.
  expect(await store.addLinkFiles([file('b')], 'Trip again')).toEqual(['asset a']);
  expect(get().project.assets['asset a']).toMatchObject({ path: '/cloud/b', cloud: { fileId: 'b' } });
  expect(Object.keys(get().project.assets)).toEqual(['asset a']);
  expect(store.hasLinkEnded(get().project.assets['asset a']!)).toBe(false);
});

test('opening a project carries on with its files, and believes what it hears meanwhile', async () => {
  const project = projectWith([]);
  // `here` lies complete on disk, `coming` is marked complete although the host still loads it,
  // `quick` ends during the question, and `gone` is neither loading nor on disk.
  for (const id of ['here', 'coming', 'quick', 'gone'])
    project.assets[`asset ${id}`] = linked(file(id), id !== 'coming');
  host.cloudResume = async () => {
    // `carryOn` forgets finished paths before it asks, so this message counts, although the answer
    // below still lists the file as coming.
    done('quick');
    return ['/cloud/coming', '/cloud/quick'];
  };
  host.fileExists = async (path) => path === '/cloud/here';
  set({ project });
  await expect.poll(() => isPending('here')).toBe(false);
  expect(['coming', 'quick', 'gone'].map(isPending)).toEqual([true, false, false]);
  expect(Object.values(get().project.assets).map(({ missing }) => !!missing)).toEqual([false, false, false, true]);
  expect(get().past).toEqual([]);
});
