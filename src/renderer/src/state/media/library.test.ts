import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { makeItem, withIds } from '#shared/library.ts';
import { type Asset, createProject, DEFAULT_TRANSFORM, newTrack } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { clipEnd, ensureTrack, TOUCH } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

vi.mock('./playableAsset.ts', () => ({ playableAsset: async (item: Asset) => item }));

const { get, insertLibraryItem, keepClips, set, useLibrary } = store;

const films = Object.fromEntries([asset({ id: 'film' })].map((item) => [item.id, item]));

/** Keeps clips of a project and opens an empty one with the same media. */
function keep(
  clips: Parameters<typeof projectWith>[0],
  fps = 30,
  change = (project: store.EditorState['project']) => project,
): string {
  const project = { ...projectWith(clips), assets: films, fps };
  set({ project: change(project), past: [], future: [], gesture: null, playhead: 0 });
  const id = keepClips('', Object.keys(get().project.clips), {})!;
  set({ project: { ...createProject(), assets: films }, past: [] });
  return id;
}

const placedClips = (ids: string[]) => ids.map((id) => get().project.clips[id]!);

beforeEach(async () => {
  host.readData = async () => '[]';
  host.fileExists = async () => true;
  await store.loadLibrary();
});

test('an item begins at 0, holds its media, and lets go of clips outside it', () => {
  const project = projectWith([
    { id: 'a', start: 12.5, duration: 1, assetId: 'film', behind: { target: 'b' } },
    { id: 'b', start: 13, duration: 1, assetId: 'film' },
    {
      id: 'c',
      start: 20.25,
      duration: 2,
      behind: { target: 'away' },
      textSound: { on: true, clips: ['away', 'b'] },
    },
    { id: 'nest', start: 1, duration: 1, nest: { seqId: 'other' } },
  ]);
  project.assets = { ...films, unused: asset({ id: 'unused' }) };
  const item = makeItem(project, ['a', 'b', 'c', 'nest', 'gone'], 'x', 'id')!;
  expect(item.clips.map(({ start }) => start)).toEqual([0, 0.5, 7.75]);
  expect(item.duration).toBe(9.75);
  expect(Object.keys(item.assets)).toEqual(['film']);
  const copies = withIds(
    item,
    new Map([
      ['a', 'b'],
      ['b', 'c'],
      ['c', 'd'],
      ['film', 'own'],
    ]),
  );
  expect(copies.map(({ id, assetId }) => [id, assetId])).toEqual([
    ['b', 'own'],
    ['c', 'own'],
    ['d', undefined],
  ]);
  expect(copies[0]!.behind).toEqual({ target: 'c' });
  expect(copies[2]!.behind).toBeUndefined();
  expect(copies[2]!.textSound!.clips).toEqual(['c']);
  expect(withIds({ clips: item.clips.slice(2) }, new Map())[0]!.textSound!.clips).toEqual([]);
  expect(makeItem(project, ['nest'], 'x', 'id')).toBeNull();
});

test('what touched still touches in a project of another rate, and nothing lies over another', async () => {
  for (const fps of [24, 25, 60]) {
    const thirds = Array.from({ length: 40 }, (_, i) => ({ id: `c${i}`, start: (i * 7) / 30, duration: 7 / 30 }));
    const id = keep(thirds);
    set({ project: { ...get().project, fps } });
    const clips = placedClips(await insertLibraryItem(id, 1.01));
    expect(clips[0]!.start).toBeCloseTo(Math.round(1.01 * fps) / fps);
    for (const [i, clip] of clips.entries()) {
      expect(Math.abs(clip.start * fps - Math.round(clip.start * fps))).toBeLessThan(1e-3);
      if (i > 0) expect(Math.abs(clip.start - clipEnd(clips[i - 1]!))).toBeLessThan(TOUCH);
    }
  }
});

test('pictures land on the lowest free tracks with their order kept, and never on a locked one', async () => {
  const id = keep(
    [
      { id: 'low', name: 'Low', start: 0, duration: 2 },
      { id: 'high', name: 'High', start: 0, duration: 2 },
    ],
    30,
    (project) => {
      const top = ensureTrack(project, 'visual', 'top');
      project.clips.high!.trackId = top.id;
      return project;
    },
  );
  const locked = { ...newTrack('visual'), locked: true };
  const [bottom, sound] = get().project.tracks;
  set({ project: { ...get().project, tracks: [locked, bottom!, sound!] } });

  const tracksOf = (ids: string[]) =>
    Object.fromEntries(
      placedClips(ids).map((clip) => [
        clip.name,
        get().project.tracks.findIndex(({ id: own }) => own === clip.trackId),
      ]),
    );
  // A new track came over the two.
  expect(tracksOf(await insertLibraryItem(id))).toEqual({ Low: 2, High: 0 });
  const again = tracksOf(await insertLibraryItem(id));
  expect(again.High).toBeLessThan(again.Low!);
  expect(get().past).toHaveLength(2);
});

test('media that are gone become missing, unless they come from a link; an item that comes too late for its project is dropped', async () => {
  const id = keep([{ id: 'a', start: 0, duration: 2, assetId: 'film' }]);
  set({ project: createProject() });
  host.fileExists = async () => false;
  const [clip] = placedClips(await insertLibraryItem(id));
  expect(get().project.assets[clip!.assetId!]).toMatchObject({ path: '/media/film.mp4', missing: true });

  const cloud = { provider: 'direct', fileId: 'film', url: 'http://127.0.0.1/film', total: 9, from: 'Trip' } as const;
  const linked = keep([{ id: 'a', start: 0, duration: 2, assetId: 'film' }], 30, (project) => ({
    ...project,
    assets: { film: { ...films.film!, cloud: { ...cloud, pending: true } } },
  }));
  set({ project: createProject() });
  const [coming] = placedClips(await insertLibraryItem(linked));
  expect(get().project.assets[coming!.assetId!]).toMatchObject({ missing: false, cloud: { pending: true } });

  set({ project: createProject() });
  const late = insertLibraryItem(id);
  const other = createProject();
  set({ project: other });
  expect(await late).toEqual([]);
  expect(get().project).toBe(other);
});

test('a file keeps its name in another project, and what was made of it while it is the same', async () => {
  const mattes = { person2: { path: '/matte', start: 0, end: 10, width: 8, height: 8 } };
  const film = asset({ id: 'film', name: 'Opening', mattes });
  const id = keep([{ id: 'a', start: 0, duration: 2, assetId: 'film' }], 30, (project) => ({
    ...project,
    assets: { film },
  }));
  for (const size of [film.size, 900]) {
    host.probe = async (path) => asset({ id: 'new', name: 'film.mp4', path, size });
    set({ project: createProject() });
    await insertLibraryItem(id);
    const [placed] = Object.values(get().project.assets);
    expect([placed!.name, placed!.mattes]).toEqual(['Opening', size === film.size ? mattes : undefined]);
  }
});

test('what was made for another frame stands in this one as it did there', async () => {
  const transform = { ...DEFAULT_TRANSFORM, x: 480, y: 270 };
  const id = keep([{ id: 'title', kind: 'text', start: 0, duration: 2, text: DEFAULT_TEXT, transform }]);
  set({ project: { ...get().project, width: 1080, height: 1920 } });
  const [title] = placedClips(await insertLibraryItem(id));
  expect(title!.transform).toMatchObject({ x: 270, y: 480 });
});

test('names are kept trimmed, and an item without one has that of its first clip', () => {
  const id = keep([{ id: 'a', name: 'Opening', start: 0, duration: 2 }]);
  const nameNow = () => useLibrary.getState().items.find((item) => item.id === id)?.name;
  expect(nameNow()).toBe('Opening');
  store.renameLibraryItem(id, '  ');
  expect(nameNow()).toBe('Opening');
  store.renameLibraryItem(id, ' Intro ');
  expect(nameNow()).toBe('Intro');
});
