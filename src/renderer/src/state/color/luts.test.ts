/*
 * Checks how the LUT lists in the store follow the host: which of several answers is used, what a
 * failure or a cancelled choice leaves behind, and how favourites and the hovered LUT change.
 * Tests that reach the host put their own functions on `host` first, then read the outcome with
 * `get`. Nothing resets the store in between, so a later test starts from what earlier ones left.
 */
import { expect, test, vi } from 'vitest';
import type { LutGroup } from '#shared/media.ts';
import { host } from '#window/state/testing.ts';
import { get, set, useStore } from '../core.ts';
import { addLutFolder, importLutFiles, removeLutFolder, scanLutLibrary, setHoverLut, toggleLutFav } from './luts.ts';

const group = (title: string): LutGroup => ({
  id: title,
  source: 'folder',
  title,
  folder: '',
  luts: [],
  removable: true,
});

test('of several scans only the latest one’s answer counts', async () => {
  let endFirst = (_: LutGroup[]) => {};
  const first = new Promise<LutGroup[]>((resolve) => {
    endFirst = resolve;
  });
  // The first call gets the promise held open above, later ones get 'new' at once.
  // `removeLutFolder` scans again, so `scans` goes from 1 to 2 while the first scan still waits.
  host.lutLibrary = vi.fn(async () => [group('new')]).mockReturnValueOnce(first);
  host.removeLutFolder = async () => {};
  const slow = scanLutLibrary();
  await removeLutFolder('/old');
  // This answer comes last but belongs to turn 1, so it neither replaces the list nor touches
  // `lutScanning`.
  endFirst([group('old')]);
  await slow;
  expect([get().lutLibrary, get().lutScanning]).toEqual([[group('new')], false]);
});

test('a failed scan keeps the library', async () => {
  set({ lutLibrary: [group('kept')] });
  host.lutLibrary = async () => Promise.reject(new Error('busy'));
  // The error reaches the caller because the scan has no `catch`; its `finally` still clears
  // `lutScanning`.
  await expect(scanLutLibrary()).rejects.toThrow('busy');
  expect([get().lutLibrary, get().lutScanning]).toEqual([[group('kept')], false]);
});

test('a cancelled choice reads nothing again', async () => {
  host.addLutFolder = async () => false;
  host.importLuts = async () => [];
  host.lutLibrary = vi.fn();
  host.listLuts = vi.fn();
  await addLutFolder();
  const onRefused = vi.fn();
  // Nothing chosen means 0 added of 0 chosen, so no file counts as refused.
  expect(await importLutFiles(onRefused)).toEqual([]);
  expect(host.lutLibrary).not.toHaveBeenCalled();
  expect(host.listLuts).not.toHaveBeenCalled();
  expect(onRefused).not.toHaveBeenCalled();
});

test('of chosen files, those that are no LUTs are named', async () => {
  const teal = { path: '/own/Teal.cube', name: 'Teal' };
  host.importLuts = async () => [{ path: '/letter.cube', name: 'letter.cube', refused: true }, teal];
  host.listLuts = async () => [teal];
  const onRefused = vi.fn();
  expect(await importLutFiles(onRefused)).toEqual([teal]);
  expect([onRefused.mock.calls, get().userLuts]).toEqual([[[['letter.cube']]], [teal]]);
});

test('favourites keep the order in which they were marked', () => {
  // The second 'a' unmarks it: b, then b a, then b a c, then b c.
  for (const id of ['b', 'a', 'c', 'a']) toggleLutFav(id);
  expect(get().lutFavs).toEqual(['b', 'c']);
});

test('pointing at the same LUT again wakes nobody', () => {
  const lut = { id: 'builtin:bw', name: 'bw', intensity: 1, first: false };
  const woken = vi.fn();
  setHoverLut(lut);
  const end = useStore.subscribe(woken);
  // A copy with the same id counts as the same LUT, so the store isn't written.
  setHoverLut({ ...lut });
  expect([get().hoverLut, woken.mock.calls.length]).toEqual([lut, 0]);
  setHoverLut(null);
  // With no LUT on either side both ids are undefined, so only the first null wakes the
  // subscriber.
  setHoverLut(null);
  expect([get().hoverLut, woken.mock.calls.length]).toEqual([null, 1]);
  end();
});
