/**
 * The sound library: putting its sounds and the user's own on the timeline, the list of the user's own, and favourites.
 */

import type { Asset } from '#shared/project.ts';
import type { MySound, SfxKind } from '#shared/sound/sfx.ts';
import { api } from '../api.ts';
import { get, set } from '../core.ts';
import { fileName, importPaths } from '../media/media.ts';
import { addAssetClip, type ClipPlace } from '../timeline/tracks.ts';
import { isTransitionSound } from '../timeline/transitions.ts';
import { isLibrarySound, sfxAsset } from './effects.ts';

/**
 * Puts a sound of the library on the timeline, at the playhead unless `place` says otherwise; returns the new clip's
 * id.
 */
export async function addSfx(id: string, place: ClipPlace = {}): Promise<string | null> {
  const assetId = await sfxAsset(id);
  return assetId && addAssetClip(assetId, place);
}

/** The same for one of the user's sounds. */
export async function addMySound(path: string, place: ClipPlace = {}): Promise<string | null> {
  const [assetId] = await importPaths([path]);
  return assetId ? addAssetClip(assetId, place) : null;
}

/** Whether a media file is one of the program's own sounds, which it imports again wherever they are needed. */
export function isOwnSound({ path }: Asset): boolean {
  return isLibrarySound(path) || isTransitionSound(path);
}

/** Whether a media file is a sound effect: one of the program's, or of the user's own. */
export function isEffect(asset: Asset): boolean {
  return isOwnSound(asset) || get().mySounds.some(({ path }) => path === asset.path);
}

/** Words in the names of sound files that tell their kind; the first row with a word of the name counts. */
const KIND_WORDS: [SfxKind, string[]][] = [
  ['steps', ['footstep', 'step', 'walk']],
  ['riser', ['riser', 'rise', 'build', 'tension', 'uplifter']],
  ['boom', ['boom', 'drop', 'sub', 'bass', 'explosion']],
  ['hit', ['hit', 'impact', 'punch', 'thud', 'slam']],
  ['whoosh', ['whoosh', 'woosh', 'swoosh', 'swish', 'whip']],
  ['swipe', ['swipe', 'slide', 'flick']],
  ['pop', ['pop', 'bubble', 'blop']],
  ['click', ['click', 'tick', 'tap', 'switch', 'ui', 'button']],
  ['ding', ['ding', 'bell', 'chime', 'success', 'correct', 'error', 'wrong']],
  ['notify', ['notif', 'message', 'alert', 'ping', 'coin', 'like']],
  ['typing', ['typing', 'type', 'keyboard', 'key']],
  ['shutter', ['shutter', 'camera', 'photo', 'snap']],
  ['glitch', ['glitch', 'digital', 'static', 'noise', 'error']],
];

export function guessSfxKind(name: string): SfxKind {
  const lower = name.toLowerCase();
  return KIND_WORDS.find(([, words]) => words.some((word) => lower.includes(word)))?.[0] ?? 'hit';
}

function mySound(path: string): MySound {
  const name = fileName(path);
  return { path, name: name.replace(/\.[^.]*$/, ''), kind: guessSfxKind(name) };
}

/** Adds files to the user's sounds. Those already listed stay as they are. */
export function addToMySounds(paths: string[]): void {
  const { mySounds } = get();
  const known = new Set(mySounds.map(({ path }) => path));
  const added = [...new Set(paths)].filter((path) => !known.has(path));
  if (added.length) set({ mySounds: [...mySounds, ...added.map(mySound)] });
}

export async function pickMySounds(): Promise<void> {
  addToMySounds(await api.pickSounds());
}

export function setMySoundKind(path: string, kind: SfxKind): void {
  set({ mySounds: get().mySounds.map((sound) => (sound.path === path ? { ...sound, kind } : sound)) });
}

export function removeMySound(path: string): void {
  set({ mySounds: get().mySounds.filter((sound) => sound.path !== path) });
}

/** `key` is the id of a library sound, or "my:" and the path of one of the user's. */
export function toggleSfxFav(key: string): void {
  const { sfxFavs } = get();
  set({ sfxFavs: sfxFavs.includes(key) ? sfxFavs.filter((other) => other !== key) : [...sfxFavs, key] });
}
