import { expect, test } from 'vitest';
import { EMPTY_CELL, newSplit } from '#shared/layers/split.ts';
import { type Asset, type Clip, createProject, newClip, newTrack, type Project } from '#shared/project.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { soundsAt, upcomingFiles } from './activeSounds.ts';

const clip = (id: string, more: Partial<Clip> = {}) =>
  newClip({ id, kind: 'video', name: '', trackId: 'shown', assetId: 'file', start: 0, duration: 10, ...more });
const byId = (clips: Clip[]) => Object.fromEntries(clips.map((one) => [one.id, one]));
const file = { id: 'file', hasAudio: true } as Asset;

function project(clips: Clip[], nested: Clip[] = []): Project {
  const tracks = [
    { ...newTrack('visual'), id: 'shown' },
    { ...newTrack('visual'), id: 'hidden', hidden: true },
    { ...newTrack('visual'), id: 'muted', muted: true },
  ];
  const inside = { id: 'inside', name: '', width: 100, height: 100, fps: 30, tracks, clips: byId(nested) };
  const assets = { file, gone: { ...file, id: 'gone', missing: true }, silent: { ...file, hasAudio: false } };
  return flatten({ ...createProject(), tracks, clips: byId(clips), sequences: { inside }, assets });
}

const gains = (all: Project, t: number) =>
  Object.fromEntries(soundsAt(all, t).map(({ clip: { id }, gain }) => [id, gain]));

test('the gain of a clip comes from its volume, its keyframes and its fades', () => {
  const volume = [
    { t: 0, v: 0 },
    { t: 10, v: 1 },
  ].map((key) => ({ ...key, ease: 'linear' as const }));
  const all = project([
    clip('plain', { volume: 0.5 }),
    clip('faded', { fadeIn: 10 }),
    clip('keyed', { volume: 0, keys: { volume } }),
    clip('silenced', { muted: true }),
    clip('on a muted track', { trackId: 'muted' }),
    clip('on a hidden track', { trackId: 'hidden' }),
    clip('ramped', { ramp: [{ x: 0, v: 1 }] }),
    clip('off', { disabled: true }),
    clip('without its file', { assetId: 'gone' }),
    clip('without sound', { assetId: 'silent' }),
    clip('later', { start: 5 }),
  ]);
  expect(gains(all, 4)).toEqual({
    plain: 0.5,
    faded: 0.4,
    keyed: 0.4,
    silenced: 0,
    'on a muted track': 0,
    'on a hidden track': 1,
  });
});

test('a nested clip is heard while its nest plays, with the gain of both, also on a hidden track', () => {
  const nest = (id: string, more: Partial<Clip>) =>
    clip(id, { assetId: undefined, nest: { seqId: 'inside' }, start: 2, duration: 4, ...more });
  const all = project(
    [nest('a', { volume: 0.5 }), nest('b', { trackId: 'hidden' }), nest('c', { muted: true })],
    [clip('x')],
  );
  expect(gains(all, 3)).toEqual({ 'a~x': 0.5, 'b~x': 1, 'c~x': 0 });
  expect(gains(all, 7)).toEqual({});
  expect(upcomingFiles(all, 1, 2).map(({ clip: { id }, start }) => [id, start])).toEqual([
    ['a~x', 2],
    ['b~x', 2],
    ['c~x', 2],
  ]);
  expect(upcomingFiles(all, 2, 2)).toEqual([]);
});

test('a split screen has the sound of its chosen cell, also in a nest, and its files are prepared in advance', () => {
  const split = { ...newSplit('h2'), sound: 1, cells: ['file', 'file'].map((asset) => ({ ...EMPTY_CELL, asset })) };
  const row = { kind: 'text', assetId: undefined, split, start: 1, volume: 0.5 } as const;
  const nest = clip('nest', { assetId: undefined, nest: { seqId: 'inside' }, volume: 0.5 });
  const all = project([clip('a', row), clip('muted', { ...row, muted: true }), nest], [clip('b', row)]);
  expect(gains(all, 2)).toEqual({ 'car:a:1': 0.5, 'car:nest~b:1': 0.25 });
  expect(upcomingFiles(project([clip('a', row)]), 0, 2).map((use) => use.clip.id)).toEqual(['car:a:0', 'car:a:1']);
});
