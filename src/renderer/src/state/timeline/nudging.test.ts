import '../testing.ts';
import { expect, it } from 'vitest';
import { trackClips } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

function show(): void {
  const project = projectWith([
    { id: 'a', start: 0, duration: 1 },
    { id: 'b', start: 2, duration: 0.5 },
    { id: 'sound', start: 0, duration: 4, kind: 'audio', trackId: 'sounds' },
    { id: 'title', start: 0, duration: 4, kind: 'text', trackId: 'front' },
  ]);
  const switches = { muted: false, hidden: false, locked: false };
  project.tracks.unshift({ ...switches, id: 'front', kind: 'visual' });
  project.tracks.push({ ...switches, id: 'sounds', kind: 'audio' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0 });
}

it('picks the clips at the playhead one after another, the front one first', () => {
  show();
  const picked = Array.from({ length: 4 }, () => {
    store.selectAtPlayhead();
    return get().selection.join();
  });
  expect(picked).toEqual(['title', 'a', 'sound', 'title']);
});

it('moves a clip over another one, which is whole again behind it, in one undo step', () => {
  show();
  const before = get().project;
  store.select(['a']);
  const track = before.clips.a!.trackId;
  const starts = () =>
    trackClips(get().project, track).map(({ id, start, duration }) => [id, +start.toFixed(3), duration]);
  for (let press = 0; press < 5; press++) store.moveSelection(10);
  expect(starts()).toEqual([['a', 1.667, 1]]);
  for (let press = 0; press < 5; press++) store.moveSelection(10);
  expect(starts()).toEqual([
    ['b', 2, 0.5],
    ['a', 3.333, 1],
  ]);
  expect(get().past).toHaveLength(1);
  store.undo();
  expect(get().project).toBe(before);

  store.moveSelection(-10);
  expect([get().project, get().past]).toEqual([before, []]);
});
