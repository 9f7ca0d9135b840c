/*
 * Carries a three-node grade between clips and keeps looks in a data file that is mocked in
 * memory. The first test copies, spreads, undoes and pastes, with clips that differ in kind, track
 * lock and keyframes, so that the returned counts show which were skipped. The second saves a look
 * while the file can't be read yet, then renames, applies and removes looks from the list that
 * results.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { defaultGrade, type Grade, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { chain } from '#shared/color/testing.ts';
import { newTrack } from '#shared/project.ts';
import { newMatte } from '#shared/tracking/mattes.ts';
import { host, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set, useChains } = store;

/** A node on the person, and one after it. */
function graded(): Grade {
  const grade = { ...chain('a b'), exposure: 0.1 };
  grade.layers![0]!.mask.matte = newMatte('person');
  grade.layers![0]!.grade.contrast = 0.4;
  return grade;
}

beforeEach(() => {
  const project = projectWith([
    {
      id: 'film',
      start: 0,
      duration: 4,
      color: graded(),
      keys: { 'grade.exposure': [{ t: 0, v: 0.5, ease: 'linear' }] },
    },
    { id: 'next', start: 4, duration: 5, keys: { 'grade.fade': [{ t: 0, v: 1, ease: 'linear' }] } },
    { id: 'photo', start: 9, duration: 5, kind: 'image' },
    { id: 'over', start: 0, duration: 5, kind: 'adjust', trackId: 'front' },
    { id: 'kept', start: 5, duration: 5, trackId: 'locked' },
    { id: 'song', start: 2, duration: 10, kind: 'audio', trackId: 'sound' },
  ]);
  project.tracks.unshift({ ...newTrack('visual'), id: 'front' }, { ...newTrack('visual'), id: 'locked', locked: true });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 2, lang: 'en' });
  // The copied grade lives in a store of its own, which the reset above doesn't touch.
  useChains.setState({ copied: null });
});

const clip = (id: string) => get().project.clips[id]!;

test('nodes are carried as they are seen, in one step, and spare locked tracks', () => {
  expect([store.copyNodes(), store.pasteNodes('all'), store.spreadNodes('all')]).toEqual([0, 0, 0]);
  store.select(['film']);
  store.editColorLayer('a');
  const { project } = get();
  // Three nodes are node 1 with `a` and `b`. Two clips get them, `next` and `photo`: `over` isn't
  // footage, `kept` is on a locked track, and `film` is the source.
  expect([store.copyNodes(), store.spreadNodes('all')]).toEqual([3, 2]);
  expect([get().colorLayerId, clip('over').color, clip('kept').color]).toEqual([null, undefined, undefined]);
  // Exposure is 0.5, as the keyframe shows it at the playhead, not the plain 0.1.
  expect(clip('next')).toMatchObject({ color: { exposure: 0.5, layers: [{ enabled: true }, {}] } });
  expect(clip('next').keys?.['grade.fade'] ?? []).toEqual([]);
  // Three clips with two layers each must give six different ids, so copies can't share a node id
  // with their source.
  const ids = ['film', 'next', 'photo'].flatMap((id) => clip(id).color!.layers!.map((layer) => layer.id));
  expect(new Set(ids).size).toBe(6);
  store.undo();
  expect(get().project).toBe(project);

  store.select(['over', 'kept', 'song', 'next']);
  expect(store.pasteNodes('selected')).toBe(2);
  // An adjustment clip can't keep the person matte: the copy drops it and switches that node off,
  // while on `next` it stayed on.
  expect(clip('over').color!.layers![0]).toMatchObject({ enabled: false, mask: { matte: null } });
});

test('saved looks are never written over ones that were not read yet, or can’t be read', async () => {
  vi.useFakeTimers();
  const old = { id: 'old', name: 'Old', createdAt: 1, nodes: 1, grade: { ...defaultGrade(), fade: 0.5 } };
  let file = JSON.stringify([old, { id: 'bad' }]);
  const written: string[] = [];
  host.readData = vi
    .fn()
    .mockRejectedValueOnce(new Error('busy'))
    .mockImplementation(async () => file);
  host.writeData = async (name, text) => {
    written.push(name);
    if (name === 'chains') file = text;
  };
  const names = () => useChains.getState().items.map(({ name }) => name);

  const id = store.keepLook(' ', graded());
  await vi.advanceTimersByTimeAsync(100);
  // The first read has failed, so the new look is neither listed nor written; it waits for a read
  // that succeeds.
  expect([names(), written]).toEqual([[], []]);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  // The blank name is numbered when the change is applied to the loaded list: one readable look
  // plus one gives 2. The entry with only an id is dropped.
  expect(names()).toEqual(['Look 2', 'Old']);
  // The damaged file is set aside under another name before the list is written over it.
  expect(written).toEqual([expect.stringMatching(/^chains-damaged/), 'chains']);

  store.renameChain(id, ' Warm ');
  store.renameChain('old', '  ');
  expect(names()).toEqual(['Warm', 'Old']);
  expect(JSON.parse(file)).toMatchObject([{ id, name: 'Warm', nodes: 3 }, { id: 'old' }]);

  store.select([]);
  expect(store.applyChain('old')).toBe(0);
  store.setColorScope('video');
  expect(store.applyChain('old')).toBe(1);
  expect(get().project.grade).toEqual(old.grade);
  expect(store.colorOf(WHOLE_VIDEO)?.fade).toBe(0.5);
  store.removeChain('old');
  expect(names()).toEqual(['Warm']);
});
