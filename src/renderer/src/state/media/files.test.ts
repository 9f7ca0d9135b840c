/*
 * Checks how the project's media items follow their files when these change, vanish, return or
 * hang. A map stands for the disk, and the host's fakes answer from it. A test opens items,
 * changes the map, sets off a check by focus, opening, importing or `checkFiles`, and then looks
 * at the items, the undo steps and the list of replaced files. Size and time of change tell one
 * state of a file from another, so each test has to choose both with care.
 */
import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { FileState } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

// Items pass unchanged, so no test here depends on loading a picture or making a copy. Vitest
// moves this call above the imports, so the store already gets the replacement.
vi.mock('./playableAsset.ts', () => ({ playableAsset: async (asset: Asset) => asset }));

const { get, set } = store;

let comeBack = () => {};
// Keeps the listener for `focus`, so that `comeBack` can play the return to the window. It has to
// stand before `watchMediaFiles`, which registers it.
vi.stubGlobal('addEventListener', (event: string, hear: () => void) => {
  if (event === 'focus') comeBack = hear;
});
store.watchMediaFiles();

/** What each file on disk is. */
const disk = new Map<string, Partial<Asset> & FileState>();
const clock = { played: 0, read: 0 };

/**
 * A path that isn't in the map gives null, which is how the host tells that a file is gone.
 */
function stateOf(path: string): FileState | null {
  const { size, modified } = disk.get(path) ?? {};
  return size === undefined || modified === undefined ? null : { size, modified };
}

host.fileStates = async (paths) => paths.map(stateOf);
// What the map says about a file overrides the defaults of `asset`, so a test states only what
// matters to it.
host.probe = async (path) => (disk.has(path) ? { ...asset({ id: 'new', path, clock }), ...disk.get(path) } : null);
// The time of change is part of the name, so a test can see from which state of the file a picture
// was made.
host.makeThumbs = async ({ path }) => ({ thumb: `thumb of ${disk.get(path)?.modified}` });
host.makePeaks = async () => null;

/**
 * Results that were worked out from the content. They must go when the content changes, and stay
 * when a film was merely copied.
 */
const MADE = {
  mattes: { person2: { path: '/matte', start: 0, end: 10, width: 8, height: 8 } },
  tracks: { 'camera@0': { path: '/track', start: 0, end: 10 } },
};
/**
 * `modified: 1` agrees with what `beforeEach` puts on the disk, so a check finds nothing new until
 * a test changes the map.
 */
const old = { thumb: 'thumb of 1', strip: { path: '/strip', count: 1, tileW: 1, tileH: 1, interval: 1 }, modified: 1 };
const TAKE = asset({ id: 'take', name: 'Take', ...old, ...MADE });
const LOGO = asset({ id: 'logo', name: 'Logo', kind: 'image', hasAudio: false, ...old, ...MADE });

function media(id: string): Asset {
  return get().project.assets[id]!;
}

/**
 * Setting the project also sets off a check of its files, which some tests use as their only
 * trigger. History is emptied, so steps from an earlier test can't be undone here.
 */
function open(...assets: Asset[]): void {
  const project = projectWith([]);
  for (const one of assets) project.assets[one.id] = one;
  project.speechFixes = { 'take|ar': { 1: 'word' } };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
}

beforeEach(() => {
  // Puts back only what was replaced by `spyOn`. Functions assigned to `host` directly, such as
  // `makeBeats`, stay for the tests that follow.
  vi.restoreAllMocks();
  disk.clear();
  for (const { path, kind } of [TAKE, LOGO]) disk.set(path, { kind, size: 1000, modified: 1 });
});

// Each row is another way to notice the change, and all must lead to the same result.
test.each([
  ['while its project is open', () => comeBack()],
  ['before its project is opened', () => open(TAKE, LOGO)],
  ['before it is imported again', () => store.importPaths([TAKE.path, LOGO.path])],
])('a file that has changed %s is another one', async (_, notice) => {
  open(TAKE, LOGO);
  disk.set(TAKE.path, { kind: 'video', size: 900, modified: 2, duration: 4, width: 1080, height: 1920 });
  // The size stays at 1000 and only the time differs. For a picture that is enough to count as
  // another one, unlike for a film.
  disk.set(LOGO.path, { kind: 'image', size: 1000, modified: 2, width: 64, height: 64 });
  notice();
  await expect.poll(() => [media('take').thumb, media('logo').thumb]).toEqual(['thumb of 2', 'thumb of 2']);
  expect(media('take')).toMatchObject({ name: 'Take', duration: 4, width: 1080, height: 1920 });
  expect(media('logo')).toMatchObject({ name: 'Logo', width: 64, height: 64 });
  for (const { mattes, tracks } of [media('take'), media('logo')])
    expect([mattes, tracks]).toEqual([undefined, undefined]);
  // Only the film is reported as replaced; the picture is exchanged silently.
  expect(get().replacedFiles.map(({ name }) => name)).toEqual(['Take']);
  expect(store.assetUrl(media('take'))).not.toBe(store.assetUrl(TAKE));
});

test('corrected words stay, and beats are those of what is played, in every undo step', async () => {
  open(TAKE);
  const clip = store.addAssetClip('take')!;
  store.updateClip(clip, { beats: { bpm: 120, times: [1, 1.5], strong: [1], show: 'strong' } });
  store.toggleMarker(1);
  store.toggleMarker(2);
  // Leaves one step to redo, so the new beats have to reach the steps ahead as well as those
  // behind.
  store.undo();
  const { speechFixes } = get().project;
  const bpm = () => get().project.clips[clip]?.beats?.bpm;
  // The tempo depends on the size: 120 for the first film with 1000 bytes, and 90 for any other.
  host.makeBeats = async ({ size }) => ({ bpm: size === 1000 ? 120 : 90, times: [2], strong: [] });

  // Another card's film lies there for a moment.
  disk.set(TAKE.path, { kind: 'video', size: 900, modified: 2, duration: 4 });
  await store.checkFiles();
  await expect.poll(bpm).toBe(90);
  expect(get().replacedFiles).toEqual([{ id: 'take', name: 'Take', was: 10 }]);
  // Goes one step forward and two back. Each must show the beats of the new film, and the
  // corrected words as they were.
  for (const step of [store.redo, store.undo, store.undo]) {
    step();
    expect([get().project.speechFixes, bpm()]).toEqual([speechFixes, 90]);
  }
  // The first film is back with its old size and time, so its beats are worked out again and the
  // note about the replacement goes.
  disk.set(TAKE.path, { kind: 'video', size: 1000, modified: 1 });
  await store.checkFiles();
  await expect.poll(bpm).toBe(120);
  // Which beats are shown is a choice of the user, so it outlasts both exchanges while the times
  // are made anew.
  expect(get().project.clips[clip]?.beats?.show).toBe('strong');
  expect(get().replacedFiles).toEqual([]);
});

test('what an earlier version took for a video of one frame becomes the picture that it is', async () => {
  const path = '/media/photo.jfif';
  open(asset({ id: 'photo', path, duration: 0.04, proxyPath: '/copy', modified: 1 }));
  const clip = store.addAssetClip('photo')!;
  store.toggleMarker(1);
  // Size and time are as before, so the correction can't come from a change of the file: the item
  // is wrong, not the disk.
  disk.set(path, { kind: 'image', duration: 0, size: 1000, modified: 1 });
  // The copy still exists, so it is given up because the item is now a picture, not because the
  // copy is missing.
  disk.set('/copy', { size: 1, modified: 1 });
  await store.checkFiles();
  expect(media('photo')).toMatchObject({ kind: 'image', proxyPath: undefined, missing: false });
  // The clip was made as a video, and the step before the marker must have been corrected too.
  store.undo();
  expect(get().project.clips[clip]?.kind).toBe('image');
});

test('what lies on a drive that hangs is missing until the drive answers', async () => {
  let tell = () => {};
  host.onDrives = (hear) => {
    tell = () => hear(null);
    return () => {};
  };
  // Called again because the first call, when this file was loaded, came before `onDrives` was
  // replaced, so `tell` would do nothing.
  store.watchMediaFiles();
  open(TAKE);
  const states = vi.spyOn(host, 'fileStates').mockImplementation(async (paths) => paths.map(() => 'silent'));
  tell();
  await expect.poll(() => media('take')).toMatchObject({ missing: true, unusable: 'silent' });
  states.mockRestore();
  tell();
  await expect.poll(() => media('take')).toMatchObject({ ...TAKE, missing: false });
  // Asked separately, since `TAKE` has no such field and the comparison above would overlook one
  // that was left behind.
  expect(media('take').unusable).toBeUndefined();
});

test('a film that was only copied keeps what was made of it, and a file as it was stays untouched', async () => {
  open(TAKE, LOGO);
  // Same size with a new time is taken as a copy of the same film: the time is noted, and what was
  // made of it stays.
  disk.set(TAKE.path, { kind: 'video', size: 1000, modified: 2 });
  await store.checkFiles();
  expect(media('take')).toMatchObject({ modified: 2, ...MADE });
  // The very same object, not an equal one: an item without news isn't written again.
  expect(media('logo')).toBe(LOGO);
  const { project } = get();
  await store.checkFiles();
  // A second check finds nothing new and must leave the whole project object alone.
  expect(get().project).toBe(project);
});

test('a file that goes is missing until it is back', async () => {
  open(TAKE);
  disk.delete(TAKE.path);
  await store.checkFiles();
  expect(media('take')).toMatchObject({ missing: true, thumb: 'thumb of 1' });
  expect(await store.importPaths([TAKE.path])).toEqual([]);
  expect(get().notTaken).toEqual(['take.mp4']);

  disk.set(TAKE.path, { kind: 'video', size: 1000, modified: 1 });
  // Importing a known path returns the id of the item that is there, and revives it instead of
  // adding a second one.
  expect(await store.importPaths([TAKE.path])).toEqual(['take']);
  expect(media('take')).toMatchObject({ missing: false, thumb: 'thumb of 1', ...MADE });
});

test('a file in whose place another kind lies can’t be used, and is looked at again when it changes', async () => {
  open(TAKE);
  const probe = vi.spyOn(host, 'probe');
  disk.set(TAKE.path, { kind: 'audio', size: 900, modified: 2 });
  await store.checkFiles();
  expect(media('take')).toMatchObject({ missing: true, unusable: 'damaged' });
  await store.checkFiles();
  // The state with 900 bytes is remembered although the file is unusable, so the second check
  // doesn't examine it again. Only the new time below leads to another look.
  expect(probe).toHaveBeenCalledOnce();
  disk.set(TAKE.path, { kind: 'video', size: 1000, modified: 3 });
  await store.checkFiles();
  expect(media('take')).toMatchObject({ missing: false, unusable: undefined });
});

test('a file is examined once it is whole', async () => {
  // The clock is faked along with the timers, because the file's time of change is taken from it
  // and has to move with the waiting.
  vi.useFakeTimers({ now: 50_000 });
  open(TAKE);
  const write = (size: number) => disk.set(TAKE.path, { kind: 'video', size, modified: Date.now() });
  write(10);
  const probe = vi.spyOn(host, 'probe');
  const checked = store.checkFiles();
  // Four more writes, 600 ms apart, keep the file changing for 2.4 seconds. It must not be
  // examined in any of these pauses, only in the longer quiet after them.
  for (let size = 20; size <= 50; size += 10) {
    await vi.advanceTimersByTimeAsync(600);
    write(size);
  }
  expect(probe).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  await checked;
  vi.useRealTimers();
  expect(media('take').size).toBe(50);
});

test('of a file that changes while its pictures are made, they are made again', async () => {
  let made = (_: { thumb: string }) => {};
  // Holds back only the first result. The second call goes to the usual fake, which names the
  // state then on disk.
  const thumbs = vi.spyOn(host, 'makeThumbs').mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        made = resolve;
      }),
  );
  // Without a thumbnail, so that opening the project starts to make one.
  open({ ...LOGO, thumb: undefined });
  disk.set(LOGO.path, { kind: 'image', size: 5, modified: 2 });
  await store.checkFiles();
  // The picture of the old state arrives after the change was noticed. It mustn't remain, so a
  // second one is made.
  made({ thumb: 'thumb of 1' });
  await expect.poll(() => media('logo').thumb).toBe('thumb of 2');
  expect(thumbs).toHaveBeenCalledTimes(2);
});

test('what is known of files isn’t taken back by an undo, which knows only their folders', async () => {
  open(LOGO);
  store.moveAssetsToFolder(['logo'], store.addMediaFolder());
  disk.set(LOGO.path, { kind: 'image', size: 5, modified: 2 });
  await store.checkFiles();
  // Takes back the move into the folder, but not the size of 5, which was learned after that step.
  store.undo();
  expect(media('logo')).toMatchObject({ size: 5, folder: undefined });
  store.redo();
  expect(media('logo').folder).toBe(get().project.mediaFolders?.[0]?.id);
});

test('the files of an earlier version are read, and a copy that has gone is replaced', async () => {
  disk.set('/copy.png', { size: 1, modified: 1 });
  const early = { ...TAKE, modified: undefined };
  // The first item lacks its clock and has to be read. The last one has everything except the time
  // of change, so only that is filled in.
  open({ ...early, clock: undefined }, { ...LOGO, proxyPath: '/gone.png' }, { ...early, id: 'known' });
  await expect.poll(() => media('take').clock).toEqual(clock);
  await expect.poll(() => media('logo').proxyPath).toBeUndefined();
  expect(media('known')).toEqual({ ...early, id: 'known', modified: 1 });
});
