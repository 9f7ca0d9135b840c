import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { newClip } from '#shared/project.ts';
import { soundLevels, voiceLevels } from '#shared/speech/testing.ts';
import * as store from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { listenBeside } from './besideTalk.ts';

/** Host and guest take turns for 5 s each; the camera hears both. */
const TURNS = [5, 5, 5, 5];
const LEVELS = {
  host: voiceLevels(-20, ...TURNS),
  guest: voiceLevels(-20, 0, ...TURNS),
  camera: voiceLevels(-30, 20),
  song: soundLevels(20),
};
vi.mock('#window/engine/loaded/levels.ts', () => ({
  loadLevels: async ({ id }: { id: keyof typeof LEVELS }) => LEVELS[id],
}));

beforeEach(() => {
  const clips = ['host', 'guest', 'camera', 'song'].map((id) => ({ id, assetId: id, start: 0, duration: 20 }));
  const project = projectWith([{ ...clips[0]! }]);
  const tracks = clips.slice(1).map(({ id }) => ({ ...project.tracks.at(-1)!, id }));
  project.tracks = [...project.tracks, ...tracks];
  for (const clip of clips.slice(1))
    project.clips[clip.id] = newClip({ ...clip, kind: 'audio', name: clip.id, trackId: clip.id });
  project.clips.camera!.muted = true;
  project.assets = Object.fromEntries(clips.map(({ id }) => [id, asset({ id, path: `/${id}`, duration: 20 })]));
  store.set({ ...store.CLIP_STATE, project, past: [], future: [] });
});

async function beside() {
  const { project } = store.get();
  const talk = { parts: [project.clips.host!], levels: LEVELS.host };
  const { others, inStep } = await listenBeside(project, talk);
  return { others: others.map(({ start, end }) => [Math.round(start), Math.round(end)]), inStep: [...inStep] };
}

const GUEST = [
  [5, 10],
  [15, 20],
];

test('others talk on unlocked tracks that are heard, and a muted camera keeps step', async () => {
  expect(await beside()).toEqual({ others: GUEST, inStep: ['guest', 'camera'] });
  store.toggleTrack('guest', 'locked');
  expect(await beside()).toEqual({ others: [], inStep: ['camera'] });
});

test('who talks in a nest is heard too', async () => {
  store.select(['guest', 'song']);
  store.nestSelection();
  expect(store.get().project.clips.guest).toBeUndefined();
  expect((await beside()).others).toEqual(GUEST);
});
