/** Media items: importing files, folders, and removing. `files.ts` keeps them up to date with their files. */

import { nanoid } from 'nanoid';
import { isSubtitleFile } from '#shared/extensions.ts';
import { DISK_FULL } from '#shared/media.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Asset, AssetKind, Project } from '#shared/project.ts';
import { withoutMedia } from '#shared/timeline/mediaRefs.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { cleanupTracks } from '#shared/timeline/tracks.ts';
import { type TextKey, texts } from '#window/i18n/texts/index.ts';
import { api, reasonOf } from '../api.ts';
import { get, isStillOpen, set, useStore } from '../core.ts';
import { edit } from '../history.ts';
import { deselectRemoved } from '../timeline/clips.ts';
import { checkFiles, examineFile, patchAsset, refreshAsset } from './files.ts';
import { inParallel } from './inParallel.ts';

export function assetByPath(path: string): Asset | undefined {
  return Object.values(get().project.assets).find((asset) => asset.path === path);
}

export function assetIdByPath(path: string): string | undefined {
  return assetByPath(path)?.id;
}

/** The running imports, by project and path, so that one file becomes one media item. */
const runningImports = new Map<string, Promise<string | null>>();

/** Imports a file that the project has already: it may have changed, or be back. */
async function importAgain(asset: Asset): Promise<string | null> {
  const { id, unusable } = asset;
  await (unusable ? refreshAsset(asset) : checkFiles([id]));
  const now = get().project.assets[id];
  if (now?.unusable === 'no-room') set({ lackedRoom: true });
  return now && !now.missing ? id : null;
}

async function importFile(path: string, project: Project): Promise<string | null> {
  const known = assetByPath(path);
  if (known) return importAgain(known);
  const asset = await examineFile(path);
  if (!asset || !isStillOpen(project)) return null;
  const added = assetIdByPath(path);
  if (added) return added;
  edit((draft) => {
    draft.assets[asset.id] = asset;
  }, false);
  return asset.id;
}

/** Handles a failed import: notes when the disk had no room for the file's copy. */
export function noteFullDisk(error: unknown): null {
  if (reasonOf(error) === DISK_FULL) set({ lackedRoom: true });
  return null;
}

function importOnce(path: string, project: Project): Promise<string | null> {
  const key = `${project.id}|${path}`;
  const job =
    runningImports.get(key) ??
    importFile(path, project)
      .catch(noteFullDisk)
      .finally(() => runningImports.delete(key));
  runningImports.set(key, job);
  return job;
}

/** Puts these media items in the order given; otherwise they are listed in the order in which they came. */
function listInOrder(ids: string[]): void {
  const listed = Object.keys(get().project.assets).filter((id) => ids.includes(id));
  if (listed.every((id, place) => id === ids[place])) return;
  edit(({ assets }) => {
    for (const id of ids) {
      const asset = assets[id];
      if (!asset) continue;
      delete assets[id];
      assets[id] = asset;
    }
  }, false);
}

/** Once no import runs, the new media items are put in the order of their files. */
function endArriving(): void {
  const { importing, arriving } = get();
  if (importing > 0) return;
  listInOrder(arriving.map(assetIdByPath).filter((id) => id !== undefined));
  set({ arriving: [] });
}

async function whyRefused(path: string): Promise<TextKey | null> {
  const [state] = await api.fileStates([path]).catch(() => []);
  if (state === 'silent') return 'unusableSilent';
  if (await api.isFolder(path).catch(() => false)) return 'folderRefused';
  return isSubtitleFile(path) ? 'subtitlesRefused' : null;
}

/** The name of a file that can't be imported, with the reason if that is known. */
async function refusedName(path: string): Promise<string> {
  const reason = await whyRefused(path);
  const name = fileName(path);
  return reason ? `\u2068${name}\u2069 · ${texts(get().lang)(reason)}` : name;
}

/**
 * Imports files and returns the ids of their media items in order. Files that could not be taken are left out and named
 * in `notTaken`; when another project is opened meanwhile, nothing more is added.
 */
export async function importPaths(paths: string[]): Promise<string[]> {
  const { project } = get();
  const ids: (string | null)[] = paths.map(() => null);
  const added = paths.filter((path) => !assetIdByPath(path));
  set({
    importing: get().importing + paths.length,
    arriving: [...new Set([...get().arriving, ...added])],
    notTaken: [],
    lackedRoom: false,
  });

  await inParallel(paths, async (path, index) => {
    const id = isStillOpen(project) ? await importOnce(path, project) : null;
    ids[index] = id;
    const name = id ? '' : await refusedName(path);
    const { importing, arriving, notTaken } = get();
    set({ importing: importing - 1 });
    if (!id && isStillOpen(project))
      set({ notTaken: [...notTaken, name], arriving: arriving.filter((other) => other !== path) });
  });
  endArriving();
  return isStillOpen(project) ? ids.filter((id) => id !== null) : [];
}

/** From now on the open project remembers its unfinished imports, which continue when it is opened next. */
export function resumeUnfinishedImports(): void {
  useStore.subscribe(({ ready, project, arriving }, before) => {
    if (!ready) return;
    const { id, awaited } = project;
    if (awaited?.length && (!before.ready || id !== before.project.id)) {
      importPaths(awaited.filter((path) => !assetIdByPath(path)));
      return;
    }
    const now = arriving.length > 0 ? arriving : undefined;
    if (now === awaited) return;
    edit((draft) => {
      if (now) draft.awaited = now;
      else delete draft.awaited;
    }, false);
  });
}

export function fileName(path: string): string {
  return path.split(/[\\/]/).at(-1) ?? path;
}

/** Imports a file, and gives its media item another name than the file's; null when it can't be imported. */
export async function importNamed(path: string, name: string): Promise<string | null> {
  const [id = null] = await importPaths([path]);
  if (id && get().project.assets[id]?.name === fileName(path)) patchAsset(id, { name });
  return id;
}

export async function importWithDialog(): Promise<string[]> {
  return importPaths(await api.pickMedia());
}

/** Adds a folder at the end of the list, under a name that no other has; returns its id. */
export function addMediaFolder(wanted = ''): string {
  const { lang, project } = get();
  const base = wanted.trim() || texts(lang)('folderAdd');
  const names = new Set(project.mediaFolders?.map((folder) => folder.name));
  let name = base;
  for (let n = 2; names.has(name); n++) name = `${base} ${n}`;
  const id = nanoid(8);
  edit((draft) => {
    draft.mediaFolders = [...(draft.mediaFolders ?? []), { id, name }];
  });
  return id;
}

export function renameMediaFolder(id: string, name: string): void {
  const trimmed = name.trim();
  if (!trimmed) return;
  edit((draft) => {
    const folder = draft.mediaFolders?.find((one) => one.id === id);
    if (folder) folder.name = trimmed;
  });
}

export function toggleMediaFolder(id: string): void {
  edit((draft) => {
    const folder = draft.mediaFolders?.find((one) => one.id === id);
    if (folder) folder.closed = !folder.closed;
  }, false);
}

/** Removes a folder; what is in it goes back to the top of the media. */
export function removeMediaFolder(id: string): void {
  edit((draft) => {
    const left = draft.mediaFolders?.filter((folder) => folder.id !== id) ?? [];
    if (left.length === draft.mediaFolders?.length) return;
    if (left.length) draft.mediaFolders = left;
    else delete draft.mediaFolders;
    for (const asset of Object.values(draft.assets)) if (asset.folder === id) delete asset.folder;
  });
}

export function moveAssetsToFolder(assetIds: string[], folderId: string | null): void {
  edit((draft) => {
    if (folderId !== null && !draft.mediaFolders?.some((folder) => folder.id === folderId)) return;
    for (const id of assetIds) {
      const asset = draft.assets[id];
      if (asset && folderId !== null) asset.folder = folderId;
      else delete asset?.folder;
    }
  });
}

const KIND_FOLDERS = [
  { kind: 'video', name: 'videosFolder' },
  { kind: 'image', name: 'picturesFolder' },
  { kind: 'audio', name: 'soundsFolder' },
] as const satisfies { kind: AssetKind; name: TextKey }[];

/** Files what is in no folder into one folder per kind. */
export function sortMediaByKind(): void {
  const t = texts(get().lang);
  edit((draft) => {
    const folders = new Set(draft.mediaFolders?.map((folder) => folder.id));
    const loose = Object.values(draft.assets).filter((asset) => !asset.folder || !folders.has(asset.folder));
    for (const row of KIND_FOLDERS) {
      const name = t(row.name);
      const items = loose.filter((asset) => asset.kind === row.kind);
      if (!items.length) continue;
      draft.mediaFolders ??= [];
      let folder = draft.mediaFolders.find((one) => one.name === name);
      if (!folder) {
        folder = { id: nanoid(8), name };
        draft.mediaFolders.push(folder);
      }
      for (const asset of items) asset.folder = folder.id;
    }
  });
}

/** Removes a media item and its uses; the file on disk stays. */
export function removeAsset(assetId: string): void {
  if (!get().project.assets[assetId]) return;
  edit((draft) => {
    delete draft.assets[assetId];
    inEverySequence(draft, (sequence) => {
      const left = listClips(sequence.clips).map((clip) => [clip, withoutMedia(clip, assetId)] as const);
      const changed = left.filter(([clip, kept]) => kept !== clip);
      if (changed.length) changeClips(sequence, new Map(changed.map(([{ id }, kept]) => [id, kept])));
    });
    cleanupTracks(draft);
  });
  deselectRemoved();
}
