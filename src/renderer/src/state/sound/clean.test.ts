import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_CLEAN, PLAIN_CLEAN } from '#shared/sound/clean.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([{ id: 'voice', start: 0, duration: 4 }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
});

const clean = () => get().project.clips.voice!.clean;
const eq = [0, 3, 0, 0, 0];
const effect = { id: 'radio', amount: 0.5 };

test('a clean-up begins with what suits the sound, and keeps the voice tools when it changes or goes', () => {
  store.setSoundTools('voice', { eq });
  expect(clean()).toEqual({ ...PLAIN_CLEAN, eq });
  store.setClean('voice', { denoise: 3 });
  expect(clean()).toEqual({ ...DEFAULT_CLEAN.voice, denoise: 3, eq });
  store.setClean('voice', { hum: false });
  expect(clean()).toEqual({ ...DEFAULT_CLEAN.voice, denoise: 3, hum: false, eq });
  store.setClean('voice', { mode: 'music' });
  expect(clean()).toEqual({ ...DEFAULT_CLEAN.music, eq });
  store.setSoundTools('voice', { eq: null, effect });
  store.setClean('voice', null);
  expect(clean()).toEqual({ ...PLAIN_CLEAN, mode: 'music', effect });
  store.setSoundTools('voice', { effect: null });
  expect(get().project.clips.voice).not.toHaveProperty('clean');
});

test('the parts that a cut has left of a recording sound as one, and what a hand has split off by itself', () => {
  store.splitAtPlayhead(true, 3);
  store.cutTimeRanges([
    { start: 1, end: 1.5 },
    { start: 2, end: 2.2 },
  ]);
  const parts = () => Object.values(get().project.clips).sort((a, b) => a.start - b.start);
  expect(parts()).toHaveLength(4);
  store.setSoundTools(parts()[0]!.id, { eq });
  store.setSoundTools(parts()[1]!.id, { enhance: 0.85 });
  store.setClean(parts()[2]!.id, {});
  const cleaned = { ...DEFAULT_CLEAN.voice, eq, enhance: 0.85 };
  expect(parts().map(({ clean: own }) => own)).toEqual([cleaned, cleaned, cleaned, undefined]);
  store.undo();
  expect(parts().map(({ clean: own }) => own?.denoise)).toEqual([0, 0, 0, undefined]);
});
