import { beforeEach, expect, it } from 'vitest';
import { asset, host, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set } = store;

const found = { bpm: 120.5, times: [0.5, 1, 1.5], strong: [0.5] };

beforeEach(() => {
  const project = projectWith([{ id: 'music', kind: 'audio', start: 0, duration: 5, assetId: 'song' }]);
  project.assets.song = asset({ id: 'song' });
  set({ project, past: [], future: [] });
});

it('keeps the beats on the clip, and which of them are shown when they are found again', async () => {
  host.makeBeats = async () => found;
  expect(await store.analyzeBeats('music')).toBe(120.5);
  store.setBeatShow('music', 'strong');
  await store.analyzeBeats('music');
  expect(get().project.clips.music!.beats).toEqual({ ...found, show: 'strong' });
  store.removeBeats('music');
  expect(get().project.clips.music).not.toHaveProperty('beats');
});

it('changes nothing without a clear beat, or when the clip went meanwhile', async () => {
  const { project } = get();
  host.makeBeats = async () => ({ bpm: 0, times: [], strong: [] });
  expect(await store.analyzeBeats('music')).toBe(0);
  expect(get().project).toBe(project);
  host.makeBeats = async () => {
    set({ project: projectWith([]) });
    return found;
  };
  expect(await store.analyzeBeats('music')).toBe(0);
  expect(get().project.clips).toEqual({});
});
