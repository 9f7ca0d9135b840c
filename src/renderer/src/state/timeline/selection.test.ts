import '../testing.ts';
import { expect, test } from 'vitest';
import { newTrack } from '#shared/project.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';
import { openForTest } from '../testTimeline.ts';

const { get, set } = store;

test('what a cut through the talk has left of a title is picked as one, and goes as one', () => {
  set({ ...store.CLIP_STATE, project: projectWith([{ id: 'talk', start: 0, duration: 20 }]), past: [], playhead: 2 });
  const title = store.addTextClip('Name');
  store.updateClip(title, { duration: 8 });
  store.cutTimeRanges([
    { start: 4, end: 5 },
    { start: 7, end: 7.5 },
  ]);
  const parts = () => Object.values(get().project.clips).filter(({ kind }) => kind === 'text');
  expect(parts()).toHaveLength(3);

  const pressed = parts()[1]!.id;
  store.selectWhole(pressed);
  expect(get().selection).toHaveLength(3);
  expect(store.pickedClip()?.id).toBe(pressed);
  store.moveSelection(30);
  expect(parts().map(({ start }) => start)).toEqual([3, 5, 7]);
  store.selectWhole('talk');
  store.toggleWhole(pressed);
  expect(get().selection).toHaveLength(4);
  expect(store.pickedClip()).toBeUndefined();
  store.toggleWhole(pressed);
  expect(get().selection).toEqual(['talk']);
  store.selectWhole(pressed);
  store.deleteSelection();
  expect(parts()).toEqual([]);
});

test('picks the clips at the playhead one after another, the front one first', () => {
  const project = projectWith([
    { id: 'a', start: 0, duration: 1 },
    { id: 'sound', start: 0, duration: 4, kind: 'audio', trackId: 'sounds' },
    { id: 'title', start: 0, duration: 4, kind: 'text', trackId: 'front' },
  ]);
  project.tracks.unshift({ ...newTrack('visual'), id: 'front' });
  project.tracks.push({ ...newTrack('audio'), id: 'sounds' });
  openForTest(project);
  const picked = Array.from({ length: 4 }, () => {
    store.selectAtPlayhead();
    return get().selection.join();
  });
  expect(picked).toEqual(['title', 'a', 'sound', 'title']);
});
