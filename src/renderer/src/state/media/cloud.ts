/**
 * Media from shared links: the window in which a link is read, and the files that come down from one. These are media
 * items from the start, and `cloud.pending` until they are whole.
 */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import type { CloudFile, CloudProgress, CloudProvider, LinkListing } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { startOfText } from '#shared/text/letters.ts';
import { api } from '../api.ts';
import { type EditorState, edit, get, set, useStore } from '../core.ts';
import { patchAsset } from './media.ts';
import { tried } from './playing.ts';

type CloudState = {
  open: boolean;
  /** The link that was given to the window or read last. */
  url: string;
  /** A link is being read, or files are being added. */
  busy: boolean;
  listing: LinkListing | null;
  /** Ids of the chosen files. */
  picked: string[];
  /** None of the chosen files could be added. */
  noneAdded: boolean;
  /** What the host told last of each file, by its path. */
  progress: Record<string, CloudProgress>;
};

export const useCloud = create<CloudState>()(() => ({
  open: false,
  url: '',
  busy: false,
  listing: null,
  picked: [],
  noneAdded: false,
  progress: {},
}));

/** Counts the readings: the latest one wins, and none outlives its window. */
let readings = 0;

export function openLinkWindow(url = ''): void {
  readings++;
  useCloud.setState({ open: true, url, busy: false, listing: null, picked: [], noneAdded: false });
}

export function closeLinkWindow(): void {
  useCloud.setState({ open: false });
}

export async function readLink(url: string): Promise<LinkListing> {
  const reading = ++readings;
  useCloud.setState({ url, busy: true, listing: null, picked: [], noneAdded: false });
  const listing = await api.cloudList(url).catch((): LinkListing => ({ ok: false, problem: 'failed' }));
  const picked = listing.ok ? listing.files.map(({ id }) => id) : [];
  if (reading === readings) useCloud.setState({ busy: false, listing, picked });
  return listing;
}

function keyOf(provider: CloudProvider, fileId: string): string {
  return `${provider} ${fileId}`;
}

/** The ids of the open project's media items from links, by their files. */
function linkedMedia(): Map<string, string> {
  const linked = Object.values(get().project.assets).filter((asset) => asset.cloud);
  return new Map(linked.map(({ id, cloud }) => [keyOf(cloud!.provider, cloud!.fileId), id]));
}

const FOLDER_SIGN = '\u2601\ufe0e';
const LONGEST_FOLDER_NAME = 60;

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

/**
 * Makes media items of a link's files, which then come down. Gives their ids in the order of the files, without those
 * that couldn't be added; none when another project was opened meanwhile.
 */
export async function addLinkFiles(files: CloudFile[], from: string): Promise<string[]> {
  const { id: projectId } = get().project;
  const before = linkedMedia();
  const unknown = files.filter(({ provider, id }) => !before.has(keyOf(provider, id)));
  const made: Asset[] = [];
  for (const asset of unknown.length > 0 ? await api.cloudAdd(unknown, from) : []) {
    // What isn't here yet is tried once it is.
    const usable = asset.cloud?.pending ? asset : await tried(asset);
    if (usable) made.push(usable);
  }
  if (get().project.id !== projectId) return [];
  // The same file may have been added from elsewhere meanwhile.
  const known = linkedMedia();
  const added = made.filter(({ cloud }) => cloud && !known.has(keyOf(cloud.provider, cloud.fileId)));
  if (added.length > 0) addToFolder(added, from);
  const all = linkedMedia();
  return files.flatMap(({ provider, id }) => all.get(keyOf(provider, id)) ?? []);
}

/** Adds the chosen files and closes the window, which stays when there is nothing to show for it. */
export async function addPicked(): Promise<string[]> {
  const { listing, picked } = useCloud.getState();
  if (!listing?.ok) return [];
  useCloud.setState({ busy: true, noneAdded: false });
  const files = listing.files.filter(({ id }) => picked.includes(id));
  const ids = await addLinkFiles(files, listing.title).catch(() => []);
  // Another link may have been opened meanwhile.
  if (useCloud.getState().listing !== listing) return ids;
  useCloud.setState({ busy: false, noneAdded: ids.length === 0 });
  if (ids.length === 0) return ids;
  const known = linkedMedia();
  const left = files.filter(({ provider, id }) => !known.has(keyOf(provider, id)));
  set({ binTab: 'media', notTaken: left.map(({ name }) => name) });
  closeLinkWindow();
  return ids;
}

export function comingAssets(assets: Record<string, Asset>): Asset[] {
  return Object.values(assets).filter(({ cloud }) => cloud?.pending);
}

/** Paths of files that have come down whole. Undo and redo bring back media items from before that. */
const whole = new Set<string>();

function endPending(): void {
  const here = comingAssets(get().project.assets).filter(({ path }) => whole.has(path));
  if (here.length === 0) return;
  edit(({ assets }) => {
    for (const { id } of here) {
      const { cloud } = assets[id]!;
      cloud!.pending = false;
      assets[id]!.missing = false;
    }
  }, false);
  // Films and sounds are tried when their clock is read.
  for (const asset of here) if (asset.kind === 'image') tryPicture(asset);
}

async function tryPicture(asset: Asset): Promise<void> {
  const usable = await tried(asset).catch(() => null);
  if (usable?.proxyPath) patchAsset(asset.id, { proxyPath: usable.proxyPath });
}

/** After a few failures in a row the host gives a file up; it is asked again after so many milliseconds. */
const RETRY_AFTER = 30_000;

let retry: ReturnType<typeof setTimeout> | undefined;

function onProgress(progress: CloudProgress): void {
  const { path, done, error } = progress;
  useCloud.setState((state) => ({ progress: { ...state.progress, [path]: progress } }));
  if (error !== undefined && error !== 'stopped') {
    clearTimeout(retry);
    retry = setTimeout(resume, RETRY_AFTER);
  }
  if (!done) return;
  whole.add(path);
  endPending();
}

/** Has the host go on with what the open project still waits for. */
async function carryOn(): Promise<void> {
  const { project } = get();
  const items = Object.values(project.assets).flatMap(({ path, cloud }) => (cloud ? [{ path, cloud }] : []));
  if (items.length === 0) return;
  // They may have been deleted since.
  for (const { path } of items) whole.delete(path);
  const coming = new Set(await api.cloudResume(items));
  const gone = new Set<string>();
  for (const { path } of items) {
    if (coming.has(path)) continue;
    if (await api.fileExists(path)) whole.add(path);
    else gone.add(path);
  }
  if (get().project.id !== project.id) return;
  edit(({ assets }) => {
    for (const asset of Object.values(assets)) {
      if (!asset.cloud) continue;
      const isPending = coming.has(asset.path) && !whole.has(asset.path);
      if (isPending && !asset.cloud.pending) asset.cloud.pending = true;
      if (!gone.has(asset.path)) continue;
      asset.cloud.pending = false;
      asset.missing = true;
    }
  }, false);
  endPending();
}

function resume(): void {
  carryOn().catch(() => {});
}

/** Paths of files whose media items were removed before they were whole. */
const stopped = new Set<string>();

/** What is removed from the bin comes down no further. True when something is back that was stopped so. */
function stopRemoved(before: Record<string, Asset>): boolean {
  const { assets } = get().project;
  const removed = comingAssets(before).filter(({ id }) => !assets[id]);
  if (removed.length > 0) api.cloudStop(removed.map(({ path }) => path));
  for (const { path } of removed) stopped.add(path);
  return comingAssets(assets).filter(({ path }) => stopped.delete(path)).length > 0;
}

/** From now on the open project's files from links come down, and are known as whole once they are. */
export function startCloud(): void {
  api.onCloud(onProgress);
  api.cloudState().then((all) => all.forEach(onProgress));
  // Without a connection the host gives up after a while.
  addEventListener('online', resume);

  let carriedOn = '';
  useStore.subscribe(({ ready, project }: EditorState, before: EditorState) => {
    const hasChanged = project.assets !== before.project.assets;
    if (hasChanged) endPending();
    const isBack = hasChanged && project.id === before.project.id && stopRemoved(before.project.assets);
    if (!ready || (project.id === carriedOn && !isBack)) return;
    carriedOn = project.id;
    resume();
  });
}
