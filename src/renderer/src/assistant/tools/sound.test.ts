import '#window/state/testing.ts';
import { expect, test, vi } from 'vitest';
import { volumeAt } from '#shared/motion/keyframes.ts';
import { newClip } from '#shared/project.ts';
import { soundLevels } from '#shared/speech/testing.ts';
import * as store from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { runTool } from '../runTool.ts';

/** Somebody talks until second 6. */
vi.mock('#window/engine/loaded/levels.ts', () => ({ loadLevels: async () => soundLevels(6, 4) }));

const { get, set } = store;

test('music that shall end softly stays ducked, and after the next cut both still hold', async () => {
  const project = projectWith([{ id: 'talk', start: 0, duration: 10, assetId: 'film' }]);
  const music = { id: 'music', kind: 'audio', name: 'Music', start: 0, duration: 20, assetId: 'song' } as const;
  project.clips.music = newClip({ ...music, trackId: project.tracks[1]!.id });
  project.assets = { film: asset({ id: 'film' }), song: asset({ id: 'song', kind: 'audio' }) };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
  const levels = () => [2, 5, 9, 20].map((t) => Math.round(volumeAt(get().project.clips.music!, t) * 100) / 100);

  await runTool('set_audio', { clip_id: 'music', duck_music: true, duck_db: 20 });
  expect(levels()).toEqual([0.1, 0.1, 1, 1]);
  const keys = [
    { time: 15, value: 1, ease: 'linear' },
    { time: 20, value: 0.2, ease: 'linear' },
  ];
  await runTool('set_keyframes', { clip_id: 'music', prop: 'volume', keys });
  expect(levels()).toEqual([0.1, 0.1, 1, 0.2]);
  await runTool('trim_clip', { clip_id: 'talk', end: 4 });
  expect(levels()).toEqual([0.1, 1, 1, 0.2]);
  await runTool('set_audio', { clip_id: 'music', duck_music: false });
  expect(levels()).toEqual([1, 1, 1, 0.2]);
});
