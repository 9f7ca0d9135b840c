import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { keyedTransform } from '#shared/motion/keyframes.ts';
import { RAMP_PRESETS, timelineTime } from '#shared/motion/ramp.ts';
import { DEFAULT_AUTOZOOM } from '#shared/speech/autozoom.ts';
import { soundLevels, voiceLevels } from '#shared/speech/testing.ts';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { get, set } = store;

function clip(id = 'a') {
  return get().project.clips[id]!;
}

/** A clip's size at the seconds of its footage. */
function sizes(...seconds: number[]): number[] {
  return seconds.map((s) => Math.round(keyedTransform(clip(), timelineTime(clip(), s)).scale * 1000) / 1000);
}

/** Talk from 1 to 3, from 3.5 to 5 and from 7 to 8. */
const talk = soundLevels(0, 1, 2, 0.5, 1.5, 2, 1, 2);

beforeEach(() => {
  const project = projectWith([{ id: 'a', start: 4, duration: 10, assetId: 'film' }]);
  project.assets.film = asset({ id: 'film' });
  set({ ...store.CLIP_STATE, project, past: [], future: [] });
});

it('comes closer while someone talks, stays there in a short pause, and is one step', () => {
  store.updateClip(
    'a',
    {
      keys: {
        scale: [
          { t: 0, v: 1.2, ease: 'linear' },
          { t: 9, v: 3, ease: 'linear' },
        ],
      },
    },
    false,
  );
  expect(store.applyAutoZoom('a', talk, { ...DEFAULT_AUTOZOOM, ease: 0.4 })).toBe(3);
  expect(sizes(0, 1, 1.2, 1.4, 3.2, 5, 5.4, 7, 7.4, 8.4, 10)).toEqual([
    1.2, 1.2, 1.29, 1.38, 1.38, 1.38, 1.2, 1.2, 1.38, 1.2, 1.2,
  ]);
  expect(get().past).toHaveLength(1);
});

it('hears a quiet talk, until the user chooses what a pause is', () => {
  const quiet = voiceLevels(-42, 0, 1, 2, 2, 2, 1);
  expect(store.applyAutoZoom('a', quiet, DEFAULT_AUTOZOOM)).toBe(2);
  expect(store.applyAutoZoom('a', quiet, { ...DEFAULT_AUTOZOOM, threshold: -39 })).toBe(0);
});

it('jumps with every phrase', () => {
  store.applyAutoZoom('a', talk, { ...DEFAULT_AUTOZOOM, mode: 'jump' });
  expect(sizes(0.9, 1.1, 3.4, 3.6, 6.9, 7.1, 10)).toEqual([1, 1.15, 1.15, 1, 1, 1.15, 1.15]);
});

it.each(RAMP_PRESETS)('follows the footage through the ramp $id', ({ points }) => {
  store.setRamp('a', points);
  expect(store.applyAutoZoom('a', talk, { ...DEFAULT_AUTOZOOM, mode: 'jump' })).toBe(3);
  expect(sizes(0.7, 1.3, 3.2, 3.8, 6.7, 7.3)).toEqual([1, 1.15, 1.15, 1, 1, 1.15]);
});

it('hears a sound that was taken out of its video where that now lies', () => {
  store.select(['a']);
  store.toggleDetachAudio();
  const taken = Object.values(get().project.clips).find(({ linkedTo }) => linkedTo === 'a')!;
  store.updateClip(taken.id, { start: 5 });
  store.applyAutoZoom('a', talk, { ...DEFAULT_AUTOZOOM, mode: 'jump' });
  expect(sizes(1.9, 2.1)).toEqual([1, 1.15]);
  expect(store.applyAutoZoom(taken.id, talk, DEFAULT_AUTOZOOM)).toBe(-1);
});

it('keeps the shape of a picture whose width has a size of its own', () => {
  store.setUniformScale('a', false);
  store.updateTransform('a', { scaleW: 2 });
  store.applyAutoZoom('a', talk, DEFAULT_AUTOZOOM);
  expect(keyedTransform(clip(), 6)).toMatchObject({ scale: 1.15, scaleW: 2.3 });
});

it.each([
  ['is only silence', soundLevels(0, 10)],
  ['ended before the clip begins', soundLevels(1)],
])('leaves the keyframes alone when the sound %s', (_, levels) => {
  store.updateClip('a', { offset: 2, keys: { scale: [{ t: 1, v: 2, ease: 'linear' }] } });
  const { project } = get();
  expect(store.applyAutoZoom('a', levels, DEFAULT_AUTOZOOM)).toBe(0);
  expect(get().project).toBe(project);
});
