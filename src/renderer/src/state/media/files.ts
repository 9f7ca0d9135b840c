/**
 * What media items know of their files. These can change, go and come back at any time: what differs is examined anew,
 * and the host makes the pictures and peaks that items lack.
 */

import { type BeatsResult, DISK_FULL, type FileState } from '#shared/media.ts';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { type Asset, isHere } from '#shared/project.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { api, reasonOf } from '../api.ts';
import { type EditorState, get, isStillOpen, set, useStore } from '../core.ts';
import { edit, editEveryStep } from '../history.ts';
import { inParallel } from './inParallel.ts';
import { playableAsset } from './playableAsset.ts';

/** What a file is, with a copy where the window needs one; null for what can't be used. */
export async function examineFile(path: string): Promise<Asset | null> {
  const asset = await api.probe(path);
  return asset && playableAsset(asset);
}

/** Merges fields into a media item, without an undo step. */
export function patchAsset(id: string, patch: Partial<Asset>): void {
  edit((draft) => {
    const asset = draft.assets[id];
    if (asset) Object.assign(asset, patch);
  }, false);
}

/** Earlier versions didn't keep the time. */
function isOtherFile(asset: Asset, file: Pick<Asset, 'size' | 'modified'>): boolean {
  return asset.size !== file.size || (asset.modified ?? file.modified) !== file.modified;
}

/** Whether mattes and tracks still fit. They take minutes, and a film that was only copied has another time too. */
export function isSameFootage(before: Asset, now: Asset): boolean {
  return before.size === now.size && (before.kind !== 'image' || !isOtherFile(before, now));
}

/** What is being found out about media items. */
const runningRequests = new Map<string, Promise<void>>();

type Make = (asset: Asset) => Promise<Partial<Asset> | null>;

/** Puts on a media item what `make` gives. Equal requests share one job. */
function fillAsset(asset: Asset, part: 'thumbs' | 'peaks' | 'beats' | 'reading', make: Make): Promise<void> {
  const key = `${asset.id}|${part}`;
  const run = async () => {
    const made = await make(asset).catch(() => null);
    runningRequests.delete(key);
    const now = get().project.assets[asset.id];
    // Of a file that has changed meanwhile it has to be made again.
    if (now && now.modified !== asset.modified) await fillAsset(now, part, make);
    else if (made) patchAsset(asset.id, made);
  };
  const job = runningRequests.get(key) ?? run();
  runningRequests.set(key, job);
  return job;
}

const thumbsOf: Make = async (asset) => {
  const made = await api.makeThumbs(asset);
  return made.thumb || made.strip ? made : null;
};

const peaksOf: Make = async (asset) => {
  const peaks = await api.makePeaks(asset);
  return peaks && { peaks };
};

/** A take that is this much longer or shorter is another one, in seconds. */
const OTHER_TAKE = 0.05;

function isAsLong(one: number, other: number): boolean {
  return Math.abs(one - other) <= OTHER_TAKE;
}

const NO_BEATS: BeatsResult = { bpm: 0, times: [], strong: [] };

/** Beats are marked by their second, so the clips get those of what they play now. They don't come back with an undone step. */
const beatsOf: Make = async (asset) => {
  const found = (await api.makeBeats(asset)) ?? NO_BEATS;
  if (get().project.assets[asset.id]?.modified !== asset.modified) return null;
  editEveryStep((draft) => {
    inEverySequence(draft, (sequence) => {
      const marked = listClips(sequence.clips).flatMap((clip) =>
        clip.assetId === asset.id && clip.beats ? { ...clip, beats: { ...clip.beats, ...found } } : [],
      );
      sequence.clips = withClips(sequence.clips, marked);
    });
  });
  return null;
};

/** What is on disk is shown. Where that is another take than before, it is said, until the first one is back. */
function noteOtherTake(before: Asset, now: Asset): void {
  // What only comes to be known better is no other one.
  const isRenewed = before.modified !== undefined && before.modified !== now.modified;
  if (!isRenewed || isAsLong(before.duration, now.duration)) return;
  const { id, name, duration } = now;
  const { otherTakes } = get();
  const { was } = otherTakes.find((take) => take.id === id) ?? { was: before.duration };
  const others = otherTakes.filter((take) => take.id !== id);
  set({ otherTakes: isAsLong(was, duration) ? others : [...others, { id, name, was }] });
  if (now.hasAudio) fillAsset(now, 'beats', beatsOf);
}

/** A file that was written this lately may not be whole yet, in milliseconds. */
const FRESH = 1000;

/** The state of a file once nobody writes it any more; null when there is none, "silent" when its drive hangs. */
async function finishedFileState(path: string): Promise<FileState | 'silent' | null> {
  for (;;) {
    const [file = null] = await api.fileStates([path]);
    if (file === 'silent') return file;
    const age = file ? Math.abs(Date.now() - file.modified) : FRESH;
    if (age >= FRESH) return file;
    await new Promise((resolve) => setTimeout(resolve, FRESH - age));
  }
}

/** What the file of a media item is now. Of what was made of another one, nothing stays. */
const contentOf: Make = async (asset) => {
  const { id, name, path, kind } = asset;
  const file = await finishedFileState(path);
  if (!file) return { missing: true, unusable: undefined };
  if (file === 'silent') return { missing: true, unusable: file };
  try {
    const now = await examineFile(path);
    // Clips can't show a file of another kind.
    if (now?.kind !== kind) return { ...file, missing: true, unusable: 'damaged' };
    const { clock, heard, proxyPath } = now;
    const content = { ...now, id, name, clock, heard, proxyPath, missing: false, unusable: undefined };
    if (!isOtherFile(asset, now)) return content;
    const { mattes, tracks } = isSameFootage(asset, now) ? asset : {};
    return { ...content, thumb: undefined, strip: undefined, peaks: undefined, mattes, tracks };
  } catch (error) {
    return reasonOf(error) === DISK_FULL ? { ...file, missing: true, unusable: 'no-room' } : null;
  }
};

/** Finds out anew what the file of a media item is. */
export function refreshAsset(asset: Asset): Promise<void> {
  return fillAsset(asset, 'reading', contentOf);
}

function isUpToDate(asset: Asset, file: FileState): boolean {
  // What is unusable counts as missing, until its project is opened again and it gets another chance.
  const isDue = !!asset.unusable && !asset.missing;
  return !isDue && !isOtherFile(asset, file) && (asset.kind === 'image' || !!asset.clock);
}

/** Compares media items with their files, and reads those that have changed or come back. Without ids, it does so for all. */
export async function checkFiles(ids = Object.keys(get().project.assets)): Promise<void> {
  const { project } = get();
  const assets = ids.flatMap((id) => project.assets[id] ?? []).filter(({ cloud }) => !cloud?.pending);
  if (assets.length === 0) return;
  const paths = [...new Set(assets.flatMap(({ path, proxyPath = path }) => [path, proxyPath]))];
  const states = await api.fileStates(paths);
  const files = new Map(paths.map((path, at) => [path, states[at]]));
  if (!isStillOpen(project)) return;

  const unread: string[] = [];
  edit((draft) => {
    for (const { id, path, proxyPath = path } of assets) {
      const [file, copy] = [files.get(path), files.get(proxyPath)];
      const asset = draft.assets[id];
      if (!asset) continue;
      if (file === 'silent') {
        Object.assign(asset, { missing: true, unusable: file });
        continue;
      }
      if (asset.unusable === 'silent') delete asset.unusable;
      if (file && copy && isUpToDate(asset, file)) {
        asset.modified = file.modified;
        if (asset.missing) asset.missing = !!asset.unusable;
      } else if (file) unread.push(id);
      // What has come from a link comes again.
      else if (!asset.cloud) {
        asset.missing = true;
        delete asset.unusable;
      }
    }
  }, false);
  await inParallel(unread, async (id) => {
    const asset = get().project.assets[id];
    if (asset) await refreshAsset(asset);
  });
}

/** New media items are compared with their files, and get the pictures and peaks that they lack. */
function fillMedia({ project: { id, assets } }: EditorState, { project }: EditorState): void {
  if (assets === project.assets) return;
  const known = id === project.id ? project.assets : {};
  const unchecked: string[] = [];
  for (const asset of Object.values(assets)) {
    const before = known[asset.id];
    if (asset === before) continue;
    if (!before || (isHere(asset) && asset.unusable)) unchecked.push(asset.id);
    if (!isHere(asset)) continue;
    if (before) noteOtherTake(before, asset);
    if (asset.kind !== 'audio' && !(asset.thumb && (asset.strip || asset.kind === 'image')))
      fillAsset(asset, 'thumbs', thumbsOf);
    if (asset.hasAudio && !asset.peaks) fillAsset(asset, 'peaks', peaksOf);
  }
  if (unchecked.length > 0) checkFiles(unchecked).catch(() => {});
}

/** From now on the open project's media are what their files are. */
export function watchMediaFiles(): void {
  useStore.subscribe(fillMedia);
  const check = () => {
    checkFiles().catch(() => {});
  };
  addEventListener('focus', check);
  api.onDrives(check);
}
