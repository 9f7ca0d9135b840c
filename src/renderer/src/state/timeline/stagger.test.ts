import { beforeEach, expect, it } from 'vitest';
import { withClips } from '#shared/motion/clipTime.ts';
import { newTrack, type Project } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { asset, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set } = store;

let project: Project;

/** Three clips on three tracks, from the front one down: c, b, a. */
beforeEach(() => {
  project = projectWith([
    { id: 'a', start: 2, duration: 2, assetId: 'film' },
    { id: 'b', start: 5, duration: 2, assetId: 'film' },
    { id: 'c', start: 7, duration: 2, assetId: 'film' },
  ]);
  project.assets.film = asset({ id: 'film' });
  const { a, b, c } = project.clips;
  project.tracks.unshift(newTrack('visual'), newTrack('visual'));
  for (const [i, clip] of [c!, b!, a!].entries()) clip.trackId = project.tracks[i]!.id;
  set({ ...store.CLIP_STATE, project, past: [], future: [] });
});

const ids = ['a', 'b', 'c'];
const starts = () => ids.map((id) => Math.round(get().project.clips[id]!.start * 30));
const stagger = (given: Partial<Parameters<typeof store.staggerClips>[1]>, picked = ids) =>
  store.staggerClips(picked, { step: 4 / 30, order: 'top', what: 'clips', ...given });

it('starts each clip a step after the one before, in the order asked for', () => {
  expect(stagger({})).toEqual({ ok: true, count: 3 });
  expect(starts()).toEqual([68, 64, 60]);
  expect(get().past).toHaveLength(1);
  store.undo();
  stagger({ order: 'time' });
  expect(starts()).toEqual([60, 64, 68]);
  const random = (seed: number) => store.staggerOrder(ids, 'random', seed).map(({ id }) => id);
  expect(random(7)).toEqual(random(7));
  expect(new Set([1, 2, 3, 4, 5, 6].map((n) => random(n * 999_999_937).join())).size).toBeGreaterThan(2);
});

it('cuts what stays where a clip lands', () => {
  store.edit((draft) => {
    const { clips, tracks } = draft;
    draft.clips = withClips(clips, [{ ...clips.a!, id: 'under', start: 0, duration: 7, trackId: tracks[0]!.id }]);
  });
  stagger({ order: 'time', step: 1 }, ['a', 'c']);
  const row = Object.values(get().project.clips).filter(({ trackId }) => trackId === project.tracks[0]!.id);
  expect(row.map((clip) => [clip.start, clipEnd(clip)]).sort((a, b) => a[0]! - b[0]!)).toEqual([
    [0, 3],
    [3, 5],
    [5, 7],
  ]);
});

it('takes sounds along, never onto each other, and leaves locked tracks alone', () => {
  store.select(['a', 'c']);
  store.toggleDetachAudio();
  const sounds = () => Object.values(get().project.clips).filter(({ linkedTo }) => linkedTo);
  expect(new Set(sounds().map(({ trackId }) => trackId)).size).toBe(1);
  const picked = [...ids, ...sounds().map(({ id }) => id)];
  expect(stagger({}, picked)).toEqual({ ok: true, count: 3 });
  for (const { linkedTo, start } of sounds()) expect(start).toBe(get().project.clips[linkedTo!]!.start);
  expect(new Set(sounds().map(({ trackId }) => trackId)).size).toBe(2);

  store.undo();
  store.toggleTrack(project.tracks[0]!.id, 'locked');
  expect(stagger({})).toEqual({ ok: true, count: 2 });
  expect(starts()).toEqual([64, 60, 210]);
});

it('changes nothing where clips would land on each other, or there is nothing to stagger', () => {
  store.updateClip('b', { trackId: project.clips.a!.trackId });
  const { project: before } = get();
  expect(stagger({})).toEqual({ ok: false, reason: 'sameTrack' });
  expect(stagger({}, ['a'])).toEqual({ ok: false, reason: 'few' });
  expect(stagger({ what: 'keys' })).toEqual({ ok: false, reason: 'noKeys' });
  store.updateClip('b', { keys: { x: [{ t: 0, v: 1, ease: 'linear' }] } });
  expect(stagger({ what: 'keys', copyFirst: true })).toEqual({ ok: false, reason: 'noKeys' });
  expect(get().project.clips.a).toBe(before.clips.a);
  expect(stagger({ step: 2 })).toEqual({ ok: true, count: 3 });
});

const line = (id: string, prop: string) => get().project.clips[id]!.keys?.[prop]?.map(({ t, v }) => [t, v]);

it('gives the others the first clip’s motion, each where it stands and a step later', () => {
  const linear = { ease: 'linear' as const };
  store.updateClip('c', {
    offset: 3,
    keys: {
      x: [
        { t: 3, v: -200, ...linear },
        { t: 4, v: 0, ...linear },
      ],
      scale: [
        { t: 3, v: 0, ...linear },
        { t: 4.75, v: 1, ...linear },
      ],
    },
  });
  store.updateClip('b', { speed: 2 });
  store.updateTransform('b', { x: 300, scale: 0.5 });
  stagger({ what: 'keys', copyFirst: true, step: 0.5 });
  expect(line('b', 'x')).toEqual([
    [1, 100],
    [3, 300],
  ]);
  // No later than the clip's last moment.
  expect(line('b', 'scale')).toEqual([
    [1, 0],
    [4, 0.5],
  ]);
  expect(line('a', 'x')).toEqual([
    [1, -200],
    [2, 0],
  ]);
  expect(line('c', 'x')![0]).toEqual([3, -200]);
});

it('only delays the motion that each has, and never the volume', () => {
  for (const id of ids)
    store.updateClip(id, { keys: Object.fromEntries(['y', 'volume'].map((k) => [k, [{ t: 1, v: 1, ease: 'hold' }]])) });
  stagger({ what: 'keys', step: 0.25 });
  expect(ids.map((id) => line(id, 'y')![0]![0])).toEqual([1.5, 1.25, 1]);
  expect(ids.map((id) => line(id, 'volume')![0]![0])).toEqual([1, 1, 1]);
});
