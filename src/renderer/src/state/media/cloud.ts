/**
 * Media from shared links: the window that reads a link, and the files that are downloaded from one. These are media
 * items from the start, with `cloud.pending` until they are complete.
 */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import { type CloudFile, type CloudProgress, LINK_ENDED, type LinkListing } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { startOfText } from '#shared/text/letters.ts';
import { api } from '../api.ts';
import { type EditorState, get, isStillOpen, set, useStore } from '../core.ts';
import { edit } from '../history.ts';
import { patchAsset, refreshAsset } from './files.ts';
import { inParallel } from './inParallel.ts';
import { noteFullDisk } from './media.ts';
import { playableAsset } from './playableAsset.ts';

/** Why none of a link's files could be added. */
export type NoneAdded = 'unread' | 'no-size' | 'no-room';

type CloudState = {
  open: boolean;
  /** The link that the window was opened with, or that was read last. */
  url: string;
  /** A link is being read, or files are being added. */
  busy: boolean;
  listing: LinkListing | null;
  /** Ids of the chosen files. */
  picked: string[];
  /** How many of the chosen files have been looked at, while they are being added. */
  looked: number | null;
  noneAdded: NoneAdded | null;
  /** The host's last message about each file, by its path. */
  progress: Record<string, CloudProgress>;
};

export const useCloud = create<CloudState>()(() => ({
  open: false,
  url: '',
  busy: false,
  listing: null,
  picked: [],
  looked: null,
  noneAdded: null,
  progress: {},
}));

/** Counts the links that were read: only the last one's answer is shown, and only in the window that asked. */
let readings = 0;
/** Cancels the adding of the files that were chosen in the window. */
let adding: AbortController | null = null;

export function openLinkWindow(url = ''): void {
  readings++;
  useCloud.setState({ open: true, url, busy: false, listing: null, picked: [], looked: null, noneAdded: null });
}

/** Files that are still being added are given up. */
export function closeLinkWindow(): void {
  adding?.abort();
  useCloud.setState({ open: false });
}

export async function readLink(url: string): Promise<LinkListing> {
  const reading = ++readings;
  useCloud.setState({ url, busy: true, listing: null, picked: [], noneAdded: null });
  const listing = await api.cloudList(url).catch((): LinkListing => ({ ok: false, problem: 'failed' }));
  const picked = listing.ok ? listing.files.map(({ id }) => id) : [];
  if (reading === readings) useCloud.setState({ busy: false, listing, picked });
  return listing;
}

/** The open project's media item for a link's file. A file of another size is another one. */
function linkedItem({ provider, id, size }: CloudFile): Asset | undefined {
  return Object.values(get().project.assets).find(
    ({ cloud }) => cloud?.provider === provider && cloud.fileId === id && (size === 0 || size === cloud.total),
  );
}

const FOLDER_SIGN = '\u2601\ufe0e';
const LONGEST_FOLDER_NAME = 60;

/** The media item that waits for the same file from a link that has expired. */
function endedItem({ name, cloud }: Asset): Asset | undefined {
  return Object.values(get().project.assets).find(
    (asset) => hasLinkEnded(asset) && asset.name === name && asset.cloud?.total === cloud?.total,
  );
}

function addToFolder(assets: Asset[], from: string): void {
  const name = startOfText(`${FOLDER_SIGN} ${from}`, LONGEST_FOLDER_NAME);
  edit((draft) => {
    draft.mediaFolders ??= [];
    let folder = draft.mediaFolders.find((one) => one.name === name);
    if (!folder) {
      folder = { id: nanoid(8), name };
      draft.mediaFolders.push(folder);
    }
    for (const asset of assets) draft.assets[asset.id] = { ...asset, folder: folder.id };
  });
}

type Adding = {
  /** Cancels the adding: no file is added. */
  signal?: AbortSignal;
  /** Called after each file that was looked at. */
  onLooked?: () => void;
};

/**
 * Adds a link's files to the media, and starts to download them. Returns their ids in the order of the files, without
 * those that couldn't be added; none when another project was opened meanwhile.
 */
export async function addLinkFiles(
  files: CloudFile[],
  from: string,
  { signal, onLooked }: Adding = {},
): Promise<string[]> {
  const { project } = get();
  const isWanted = () => isStillOpen(project) && !signal?.aborted;
  const made: Asset[][] = files.map(() => []);
  await inParallel(files, async (file, index) => {
    if (!isWanted()) return;
    const known = linkedItem(file);
    if (!known || hasLinkEnded(known)) made[index] = await lookAt(file, from);
    onLooked?.();
  });

  if (!isWanted()) {
    dropUnneeded(made.flat());
    return [];
  }
  const items = files.flatMap((file, index) => {
    const [asset] = made[index]!;
    const ended = asset && endedItem(asset);
    // The new link replaces the expired one, for the clips that use the file.
    if (ended) patchAsset(ended.id, { path: asset.path, cloud: asset.cloud });
    // The same file may have been added from elsewhere meanwhile.
    return ended ?? linkedItem(file) ?? asset ?? [];
  });
  const added = items.filter(({ id }) => !get().project.assets[id]);
  if (added.length > 0) addToFolder(added, from);
  return items.map(({ id }) => id);
}

/** The media item of a file, none when it can't be used. */
async function lookAt(file: CloudFile, from: string): Promise<Asset[]> {
  const [asset] = await api.cloudAdd([file], from).catch(() => []);
  // A file that isn't here yet is checked once it is.
  const usable = asset?.cloud?.pending ? asset : asset && (await playableAsset(asset).catch(noteFullDisk));
  return usable ? [usable] : [];
}

/** Adds the chosen files and closes the window, which stays open when none could be added. */
export async function addPicked(): Promise<string[]> {
  const { listing, picked } = useCloud.getState();
  if (!listing?.ok) return [];
  const files = listing.files.filter(({ id }) => picked.includes(id));
  adding = new AbortController();
  const { signal } = adding;
  const onLooked = () => !signal.aborted && useCloud.setState(({ looked }) => ({ looked: (looked ?? 0) + 1 }));
  useCloud.setState({ busy: true, looked: 0, noneAdded: null });
  set({ notTaken: [], lackedRoom: false });
  const ids = await addLinkFiles(files, listing.title, { signal, onLooked });
  if (signal.aborted) return [];
  useCloud.setState({ busy: false, looked: null, noneAdded: ids.length === 0 ? reasonFor(files) : null });
  if (ids.length === 0) return ids;
  const left = files.filter((file) => !linkedItem(file));
  set({ binTab: 'media', notTaken: left.map(({ name }) => name) });
  closeLinkWindow();
  return ids;
}

function reasonFor(files: CloudFile[]): NoneAdded {
  if (get().lackedRoom) return 'no-room';
  return files.every(({ size }) => size === 0) ? 'no-size' : 'unread';
}

export function comingAssets(assets: Record<string, Asset>): Asset[] {
  return Object.values(assets).filter(({ cloud }) => cloud?.pending);
}

/** Whether a file can't be downloaded because its link no longer provides it. */
export function hasLinkEnded({ path, cloud }: Asset): boolean {
  return !!cloud?.pending && useCloud.getState().progress[path]?.error === LINK_ENDED;
}

/**
 * Paths of files that were downloaded completely. Undo and redo can bring back media items that still count as pending.
 */
const finishedPaths = new Set<string>();

function finishDownloads(): void {
  const here = comingAssets(get().project.assets).filter(({ path }) => finishedPaths.has(path));
  if (here.length === 0) return;
  edit(({ assets }) => {
    for (const { id } of here) {
      const { cloud } = assets[id]!;
      cloud!.pending = false;
      assets[id]!.missing = false;
    }
  }, false);
  for (const asset of here) refreshAsset(asset);
}

/**
 * The host gives up on a file after a few failures in a row, or on a full disk. It is asked again after this long, in
 * milliseconds.
 */
const RETRY_AFTER = 10_000;

let retry: ReturnType<typeof setTimeout> | undefined;

function onProgress(progress: CloudProgress): void {
  const { path, done, error } = progress;
  useCloud.setState((state) => ({ progress: { ...state.progress, [path]: progress } }));
  if (error !== undefined && error !== 'stopped' && error !== LINK_ENDED)
    retry ??= setTimeout(resumeQuietly, RETRY_AFTER);
  if (!done) return;
  finishedPaths.add(path);
  finishDownloads();
}

/** Makes the host continue the downloads that the open project still waits for. */
async function carryOn(): Promise<void> {
  const { project } = get();
  const items = Object.values(project.assets).flatMap(({ path, cloud }) => (cloud ? [{ path, cloud }] : []));
  if (items.length === 0) return;
  // They may have been deleted since.
  for (const { path } of items) finishedPaths.delete(path);
  const coming = new Set(await api.cloudResume(items));
  const gone = new Set<string>();
  for (const { path } of items) {
    if (coming.has(path)) continue;
    if (await api.fileExists(path)) finishedPaths.add(path);
    else gone.add(path);
  }
  if (!isStillOpen(project)) return;
  edit(({ assets }) => {
    for (const asset of Object.values(assets)) {
      if (!asset.cloud) continue;
      const isPending = coming.has(asset.path) && !finishedPaths.has(asset.path);
      if (isPending && !asset.cloud.pending) asset.cloud.pending = true;
      if (!gone.has(asset.path)) continue;
      asset.cloud.pending = false;
      asset.missing = true;
    }
  }, false);
  finishDownloads();
}

function resumeQuietly(): void {
  clearTimeout(retry);
  retry = undefined;
  carryOn().catch(() => {});
}

/** Stops the downloads for which the open project doesn't wait. */
function dropUnneeded(assets: Asset[]): void {
  const awaited = new Set(comingAssets(get().project.assets).map(({ path }) => path));
  const dropped = assets.filter(({ path, cloud }) => cloud?.pending && !awaited.has(path));
  if (dropped.length === 0) return;
  const { progress } = useCloud.getState();
  const paths = dropped.map(({ path }) => path);
  useCloud.setState({
    progress: Object.fromEntries(Object.entries(progress).filter(([path]) => !paths.includes(path))),
  });
  api.cloudDrop(paths).catch(() => {});
}

/** From now on the open project's files from links are downloaded, and no longer pending once they are complete. */
export function startCloud(): void {
  api.onCloud(onProgress);
  api.cloudState().then((all) => all.forEach(onProgress));
  // Without a connection, the host gives up after a while.
  addEventListener('online', resumeQuietly);

  let carriedOn = '';
  useStore.subscribe(({ ready, project }: EditorState, before: EditorState) => {
    const { assets } = before.project;
    const hasChanged = project.assets !== assets;
    if (hasChanged) finishDownloads();
    if (hasChanged && project.id === before.project.id)
      dropUnneeded(Object.values(assets).filter(({ id }) => !project.assets[id]));
    // From a link, from the library, or by an undo.
    const hasMore = hasChanged && comingAssets(project.assets).some(({ id }) => !assets[id]);
    if (!ready || (project.id === carriedOn && !hasMore)) return;
    carriedOn = project.id;
    resumeQuietly();
  });
}
