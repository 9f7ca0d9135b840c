import '#window/state/testing.ts';
import type { DragEvent } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { SEQ_MIME } from '../sequences/sequenceDrag.ts';
import { ASSET_MIME, type DropTarget, handleDrop, SFX_MIME } from './drops.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([{ id: 'old', start: 0, duration: 20 }]);
  project.tracks[0]!.id = 'v';
  project.tracks[1]!.id = 'a';
  project.clips.old!.trackId = 'v';
  project.assets.film = asset({ id: 'film' });
  project.assets.song = asset({ id: 'song', kind: 'audio', hasVideo: false });
  set({ ...store.CLIP_STATE, project, past: [], notTaken: [] });
});

function drop(
  target: DropTarget,
  data: { media?: string; sound?: string; sequence?: string; files?: string[] },
  metaKey = false,
): Promise<void> {
  const nothing = () => {};
  const dataTransfer = {
    types: [data.media ? ASSET_MIME : data.sound ? SFX_MIME : data.sequence ? SEQ_MIME : 'Files'],
    getData: () => data.media ?? data.sound ?? data.sequence,
    files: data.files?.map((name) => ({ name })),
  };
  const event = {
    preventDefault: nothing,
    stopPropagation: nothing,
    clientX: 0,
    metaKey,
    ctrlKey: false,
    dataTransfer,
  };
  return handleDrop(event as unknown as DragEvent, target);
}

/** Where the new clip is: its track's place among the tracks, of how many, and its start. */
function placed(): [track: number, of: number, start: number] {
  const { project, selection } = get();
  const clip = project.clips[selection[0]!]!;
  return [project.tracks.findIndex((track) => track.id === clip.trackId), project.tracks.length, clip.start];
}

it.each<[string, DropTarget, ReturnType<typeof placed>]>([
  ['film', { trackId: 'v' }, [0, 2, 0]],
  ['film', { trackId: 'a' }, [0, 2, 20]],
  ['film', { newTrack: 'top' }, [0, 3, 0]],
  ['film', { newTrack: 'middle' }, [1, 3, 0]],
  ['film', { newTrack: 'bottom' }, [0, 2, 20]],
  ['song', { trackId: 'v' }, [1, 2, 0]],
  ['song', { newTrack: 'top' }, [1, 2, 0]],
  ['song', { newTrack: 'middle' }, [1, 3, 0]],
])('a %s dropped on %j', async (media, target, expected) => {
  await drop(target, { media });
  expect(placed()).toEqual(expected);
});

it('replaces what lies there, or with the command key makes room', async () => {
  await drop({ trackId: 'v' }, { media: 'film' });
  expect(get().project.clips.old?.start).toBe(10);
  store.undo();
  await drop({ trackId: 'v' }, { media: 'film' }, true);
  expect(get().project.clips.old).toMatchObject({ start: 10, duration: 20 });
});

it('makes room for a sequence too, in one step', async () => {
  const { seqId } = get().project;
  store.newSequence();
  store.addAssetClip('film');
  const { seqId: intro } = get().project;
  store.openSequence(seqId);
  const { project } = get();
  await drop({ trackId: 'v' }, { sequence: intro }, true);
  expect(get().project.clips.old).toMatchObject({ start: 10, duration: 20 });
  expect(placed()).toEqual([0, 2, 0]);
  store.undo();
  expect(get().project.clips).toEqual(project.clips);
  await drop({ trackId: 'a' }, { sequence: intro }, true);
  expect(get().project.clips.old?.start).toBe(0);
});

it('a sound of the library replaces nothing, and one that can’t be read places nothing', async () => {
  const { clips, assets } = structuredClone(get().project);
  assets.song!.path = '/song.wav';
  clips.old!.trackId = 'a';
  set({ project: { ...get().project, clips, assets } });
  const sound = JSON.stringify({ path: '/song.wav' });
  await drop({ trackId: 'a' }, { sound });
  expect(placed()).toEqual([1, 2, 20]);
  await drop({ newTrack: 'middle' }, { sound });
  expect(placed()).toEqual([1, 3, 0]);
  const { project } = get();
  await drop({ trackId: 'a' }, { sound: '{"path":' });
  expect(get().project).toBe(project);
});

it('places the files that open one after another, and names the others', async () => {
  vi.stubGlobal('fetch', async () => new Response());
  vi.stubGlobal('createImageBitmap', async () => ({ close() {} }));
  host.pathForFile = (file) => (file.name === 'link' ? '' : `/${file.name}`);
  host.probe = async (path) => (path === '/folder' ? null : asset({ id: path, path, kind: 'image', duration: 0 }));
  await drop({ newTrack: 'top' }, { files: ['a', 'folder', 'b', 'link'] });
  const starts = ['/a', '/b'].map(
    (id) => Object.values(get().project.clips).find((clip) => clip.assetId === id)?.start,
  );
  expect(starts).toEqual([0, 5]);
  expect(get().notTaken).toEqual(['link', 'folder']);
  store.undo();
  expect(Object.keys(get().project.clips)).toEqual(['old']);

  const dropped = drop({ newTrack: 'top' }, { files: ['c'] });
  store.newSequence();
  await dropped;
  expect(get().project.clips).toEqual({});
});
