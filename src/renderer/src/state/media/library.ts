/** The user's library: groups of clips that can be put into every project. */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import { canStore, LIBRARY_SHAPE, type LibraryItem, makeItem, withIds } from '#shared/library.ts';
import { withClips } from '#shared/motion/clipTime.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Asset, Clip, Project, Track } from '#shared/project.ts';
import { mapValues } from '#shared/shape.ts';
import { isPlacedSoundIn, withPlacedSounds } from '#shared/timeline/clipRefs.ts';
import { clipEnd, ensureTrack, isFree } from '#shared/timeline/tracks.ts';
import { clipsOnFrames } from '#shared/timeline/trimming.ts';
import { api } from '../api.ts';
import { get, isStillShown, set } from '../core.ts';
import { dataFile } from '../dataFile.ts';
import { edit } from '../history.ts';
import { clipsForFrame } from '../layers/frameChange.ts';
import { placeFreely } from '../layers/makeWay.ts';
import { select } from '../view.ts';
import { isSameFootage, patchAsset } from './files.ts';
import { assetByPath, importNamed } from './media.ts';

type Library = {
  /** The newest first. */
  items: LibraryItem[];
  loaded: boolean;
};

export const useLibrary = create<Library>()(() => ({ items: [], loaded: false }));

const file = dataFile<LibraryItem[]>('library', LIBRARY_SHAPE, [], (items) =>
  useLibrary.setState({ items, loaded: true }),
);

export const loadLibrary = file.load;

/** The clips of these ids that can be stored. */
export function storableClips(ids: readonly string[], { clips } = get().project): Clip[] {
  return ids.flatMap((id) => clips[id] ?? []).filter(canStore);
}

/** Stores clips of the open project; returns the new item's id, or null when none of them can be stored. */
export function keepClips(
  name: string,
  ids: readonly string[],
  picture: Pick<LibraryItem, 'thumb' | 'thumbPath'>,
): string | null {
  const { project } = get();
  const title = name.trim() || project.clips[ids.find((id) => id in project.clips) ?? '']?.name || 'Item';
  const clips = withPlacedSounds(project.clips, storableClips(ids, project));
  const item = makeItem(
    project,
    clips.map((clip) => clip.id),
    title,
    nanoid(10),
  );
  if (item) file.change((items) => [{ ...item, ...picture }, ...items]);
  return item?.id ?? null;
}

function changeItem(id: string, change: (item: LibraryItem) => LibraryItem): void {
  file.change((items) => items.map((item) => (item.id === id ? change(item) : item)));
}

export function renameLibraryItem(id: string, name: string): void {
  const trimmed = name.trim();
  if (trimmed) changeItem(id, (item) => ({ ...item, name: trimmed }));
}

export function toggleLibraryFav(id: string): void {
  changeItem(id, (item) => ({ ...item, fav: !item.fav }));
}

export function removeLibraryItem(id: string): void {
  file.change((items) => items.filter((item) => item.id !== id));
}

/** Opens the library, to name the picked clips and store them. */
export function nameForLibrary(name: string): void {
  set({ binTab: 'mine', libraryNaming: name });
}

/** The files that still exist, of the mattes or tracks that were made of a media file. */
async function existingFiles<T extends { path: string }>(files: Record<string, T> = {}): Promise<Record<string, T>> {
  const found = await Promise.all(Object.values(files).map(({ path }) => api.fileExists(path)));
  const there = new Set(Object.keys(files).filter((_, at) => found[at]));
  return mapValues(files, (entry, name) => (there.has(name) ? entry : undefined));
}

/**
 * The id of the media item for a stored one, which is added if the project lacks it. A file that isn't here is
 * downloaded from its link, or counts as missing. Null when `isOpen` is no longer true.
 */
async function assetFor(stored: Asset, isOpen: () => boolean): Promise<string | null> {
  if (!assetByPath(stored.path) && (await api.fileExists(stored.path)) && isOpen())
    await importNamed(stored.path, stored.name);
  const mattes = await existingFiles(stored.mattes);
  const tracks = await existingFiles(stored.tracks);
  if (!isOpen()) return null;

  const known = assetByPath(stored.path);
  if (known) {
    if (!isSameFootage(stored, known)) return known.id;
    const merged = { mattes: { ...mattes, ...known.mattes }, tracks: { ...tracks, ...known.tracks } };
    const isNew = (field: keyof typeof merged) =>
      Object.keys(merged[field]).length > Object.keys(known[field] ?? {}).length;
    patchAsset(known.id, {
      ...(isNew('mattes') && { mattes: merged.mattes }),
      ...(isNew('tracks') && { tracks: merged.tracks }),
    });
    return known.id;
  }
  const id = stored.id in get().project.assets ? nanoid(10) : stored.id;
  const { cloud } = stored;
  const state = cloud ? { missing: false, cloud: { ...cloud, pending: true } } : { missing: true };
  edit((draft) => {
    draft.assets[id] = { ...stored, id, ...state };
  }, false);
  return id;
}

/** Whether the clips can go on the track as they stand. */
export function fits(project: Project, track: Track, clips: readonly Clip[]): boolean {
  return !track.locked && clips.every((clip) => isFree(project, track.id, clip.start, clipEnd(clip)));
}

/**
 * Puts an item into the open sequence, at the playhead unless a time is given: on the lowest free tracks for pictures
 * and the highest for sounds, in the order in which they were. Returns the new clips' ids; none when another sequence
 * was opened before its files were there.
 */
export async function insertLibraryItem(id: string, at?: number): Promise<string[]> {
  const item = useLibrary.getState().items.find((one) => one.id === id);
  if (!item) return [];
  const opened = get().project;
  const isOpen = () => isStillShown(opened);

  const ids = new Map<string, string>();
  const media = Object.values(item.assets).map(async (asset) => {
    const own = await assetFor(asset, isOpen);
    if (own) ids.set(asset.id, own);
  });
  await Promise.all(media);
  if (!isOpen()) return [];

  for (const clip of item.clips) ids.set(clip.id, nanoid(10));
  const { project, playhead } = get();
  const from = at === undefined ? playhead : snapToFrame(at, project.fps);
  const own = withIds(item, ids).map((clip) => ({ ...clip, start: from + clip.start }));
  // In a damaged library, the size can be lost.
  const moved = item.width && item.height ? clipsForFrame(project, own, item) : own;
  const copies = clipsOnFrames(moved, project.fps);

  const placed: Clip[] = [];
  edit((draft) => {
    for (const kind of ['visual', 'audio'] as const) {
      const outwards = <T extends { kind: string }>(tracks: T[]) => {
        const own = tracks.filter((track) => track.kind === kind);
        return kind === 'visual' ? own.reverse() : own;
      };
      let last = '';
      for (const lane of outwards(item.tracks)) {
        const clips = copies.filter((clip) => clip.trackId === lane.id);
        if (clips.length === 0) continue;
        const tracks = outwards(draft.tracks);
        const beyond = tracks.slice(tracks.findIndex((track) => track.id === last) + 1);
        const track =
          beyond.find((one) => fits(project, one, clips)) ??
          ensureTrack(draft, kind, kind === 'visual' ? 'top' : 'bottom');
        last = track.id;
        placed.push(...clips.map((clip) => ({ ...clip, trackId: last })));
      }
    }
    draft.clips = withClips(draft.clips, placed);
    placeFreely(draft, [...ids.values()]);
  });
  const isPlaced = isPlacedSoundIn(withClips({}, placed));
  select(placed.flatMap((clip) => (isPlaced(clip) ? [] : clip.id)));
  return placed.map((clip) => clip.id);
}
