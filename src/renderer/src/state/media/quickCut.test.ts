import { beforeEach, expect, it } from 'vitest';
import { asset, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set } = store;

beforeEach(() => {
  const project = projectWith([{ id: 'after', start: 4, duration: 3, assetId: 'film' }]);
  project.assets.film = asset({ id: 'film' });
  project.assets.photo = asset({ id: 'photo', kind: 'image' });
  project.assets.lost = asset({ id: 'lost', missing: true });
  set({ ...store.CLIP_STATE, project, past: [], future: [], playhead: 1 });
});

const places = () =>
  Object.values(get().project.clips)
    .map(({ start, duration, offset }) => [start, duration, offset])
    .sort((a, b) => a[0]! - b[0]!);

it('lines up the parts that are taken one after the other', () => {
  store.addCutPart('film', 2, 3);
  store.addCutPart('film', 6, 7.5);
  expect(places()).toEqual([
    [1, 1, 2],
    [2, 1.5, 6],
    [4, 3, 0],
  ]);
  expect(get().playhead).toBe(3.5);
  expect(get().past).toHaveLength(2);
});

it('puts the next part where one was taken back', () => {
  store.addCutPart('film', 2, 3);
  store.addCutPart('film', 6, 7);
  store.undo();
  store.undo();
  store.redo();
  store.addCutPart('film', 8, 8.5, true);
  expect(places()).toEqual([
    [1, 1, 2],
    [2, 0.5, 8],
    [4.5, 3, 0],
  ]);
});

it('inserts a part exactly at the playhead', () => {
  set({ playhead: 5 });
  store.addCutPart('film', 2, 4, true);
  expect(places()).toEqual([
    [4, 1, 0],
    [5, 2, 2],
    [7, 2, 1],
  ]);
  expect(get().playhead).toBe(7);
});

it('opens for what has parts only', () => {
  expect(['photo', 'lost', 'gone'].map((id) => store.openQuickCut(id))).toEqual([false, false, false]);
  expect(store.useQuickCut.getState().assetId).toBeNull();
  expect(store.openQuickCut('film')).toBe(true);
  expect([store.addCutPart('photo', 0, 1), store.addCutPart('film', 2, 2)]).toEqual([null, null]);
  expect(get().past).toHaveLength(0);
  store.closeQuickCut();
});
