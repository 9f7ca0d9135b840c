import { expect, test } from 'vitest';
import { newSplit } from '../layers/split.ts';
import type { AudioEntry } from '../media.ts';
import type { Keyframe } from '../motion/keyframes.ts';
import { type Asset, type Clip, createProject, newClip, type Project, type Track } from '../project.ts';
import { flatten } from '../timeline/nest.ts';
import { buildAudioList } from './audioList.ts';

type Row = Partial<Clip> & Pick<Clip, 'start' | 'duration'>;

function asset(id: string, more: Partial<Asset> = {}): Asset {
  const file = { path: `/${id}`, name: id, kind: 'video', size: 0, codec: '', duration: 60, fps: 30 } as const;
  return { id, ...file, width: 16, height: 9, hasAudio: true, hasVideo: true, ...more };
}

function clipsOf(rows: Row[]): Record<string, Clip> {
  return Object.fromEntries(
    rows.map((row, i) => {
      const id = row.id ?? `clip${i}`;
      return [id, newClip({ id, kind: 'video', name: id, trackId: 'track', assetId: 'talk', ...row })];
    }),
  );
}

function film(rows: Row[], inside: Row[] = [], track: Partial<Track> = {}): Project {
  const project = createProject();
  const tracks = [{ ...project.tracks[0]!, id: 'track', ...track }];
  return {
    ...project,
    tracks,
    clips: clipsOf(rows),
    assets: {
      talk: asset('talk'),
      silent: asset('silent', { hasAudio: false }),
      gone: asset('gone', { missing: true }),
    },
    sequences: {
      inside: { ...project, tracks: [{ ...project.tracks[0]!, id: 'track' }], clips: clipsOf(inside), id: 'inside' },
    },
  };
}

function sounds(project: Project, cleaned?: Map<string, string>): AudioEntry[] {
  return buildAudioList(flatten(project), cleaned);
}

const NEST: Row = { id: 'nest', start: 10, duration: 4, assetId: undefined, nest: { seqId: 'inside' } };

function key(t: number, v: number): Keyframe {
  return { t, v, ease: 'linear' };
}

test('what can be heard is listed by its start, and clean sound takes the place of the file', () => {
  const project = film([
    { id: 'late', start: 5, duration: 2, offset: 3, speed: 2, volume: 0.5, fadeIn: 0.1, fadeOut: 0.2 },
    { id: 'early', start: 0, duration: 5 },
    { start: 8, duration: 1, muted: true },
    { start: 8, duration: 1, disabled: true },
    { start: 8, duration: 1, detached: true },
    { start: 8, duration: 1, volume: 0 },
    { start: 8, duration: 1, ramp: [{ x: 0, v: 1 }] },
    { start: 8, duration: 1, assetId: 'silent' },
    { start: 8, duration: 1, assetId: 'gone' },
  ]);
  const plain = { speed: 1, volume: 1, volumeLine: [], fadeIn: 0, fadeOut: 0 };
  expect(sounds(project, new Map([['early', '/clean']]))).toEqual([
    { ...plain, path: '/clean', start: 0, duration: 5, offset: 0 },
    { ...plain, path: '/talk', start: 5, duration: 2, offset: 3, speed: 2, volume: 0.5, fadeIn: 0.1, fadeOut: 0.2 },
  ]);
});

test('a clip with volume keys is heard when any of them lets it', () => {
  const volumeKeys = (...keys: Keyframe[]) => film([{ start: 0, duration: 4, volume: 0, keys: { volume: keys } }]);
  expect(sounds(volumeKeys(key(0, 0), key(4, 1)))[0]?.volumeLine).toEqual([
    [0, 0],
    [4, 1],
  ]);
  expect(sounds(volumeKeys(key(0, 0)))).toEqual([]);
});

test('a clip that is shorter than its fade-out begins in the middle of it, and still ends in silence', () => {
  const [entry] = sounds(film([{ start: 2, duration: 1, offset: 5, volume: 0.8, fadeOut: 4 }]));
  expect(entry).toMatchObject({ fadeOut: 0 });
  expect(entry?.volumeLine?.flat()).toEqual([0, 0.2, 1, 0].map((value) => expect.closeTo(value)));
});

test('a nested sound is cut to its nest, and as loud as both let it be', () => {
  const inside = [{ start: 1, duration: 9, offset: 5, volume: 0.5 }];
  const nest = { ...NEST, offset: 2, volume: 0.4 };
  const [cut] = sounds(film([nest], inside));
  expect(cut).toMatchObject({ path: '/talk', start: 10, duration: 4, offset: 6, speed: 1, volume: 0.2 });
  expect(cut?.volumeLine).toEqual([
    [0, 0.2],
    [4, 0.2],
  ]);
  expect(sounds(film([{ ...nest, duration: 20, offset: 0 }], inside))[0]).toMatchObject({
    volume: 0.2,
    volumeLine: [],
  });

  for (const silenced of [{ muted: true }, { disabled: true }, { volume: 0 }]) {
    expect(sounds(film([{ ...nest, ...silenced }], inside))).toEqual([]);
  }
  expect(sounds(film([nest], inside, { muted: true }))).toEqual([]);
  // The viewer plays what lies on hidden tracks too.
  expect(sounds(film([nest], inside, { hidden: true }))).toHaveLength(1);
});

test('short fades keep their length in a long nest', () => {
  const hour = 3600;
  const project = film(
    [{ ...NEST, start: 0, duration: hour, fadeIn: 0.02 }],
    [{ start: 0, duration: hour, fadeOut: 0.01 }],
  );
  const line = sounds(project)[0]?.volumeLine ?? [];
  const expected = [
    [0, 0],
    [0.02, 1],
    [hour - 0.01, 1],
    [hour, 0],
  ];
  expect(line).toHaveLength(expected.length);
  for (const [i, [x, gain]] of expected.entries()) {
    expect(Math.abs(line[i]![0] - x!)).toBeLessThan(0.001);
    expect(Math.abs(line[i]![1] - gain!)).toBeLessThan(0.001);
  }
});

test('a split screen sounds like its chosen cell, whose video starts over', () => {
  const cells = ['silent', 'talk'].map((id) => ({ asset: id, zoom: 1, panX: 0, panY: 0, from: 58 }));
  const split = { ...newSplit('h2'), cells };
  const row: Row = { kind: 'text', start: 3, duration: 5, volume: 0.7 };
  const heard = (sound: number, more: Partial<Row> = {}) =>
    sounds(film([{ ...row, ...more, split: { ...split, sound } }]));
  const rounds = heard(1, { fadeOut: 2 });
  expect(rounds).toMatchObject([
    { path: '/talk', start: 3, offset: 58, speed: 1, volume: 0.7 },
    { path: '/talk', offset: 0, speed: 1, volume: 0.7 },
  ]);
  expect([rounds[0]?.duration, rounds[1]?.start, rounds[1]?.duration]).toEqual([1.95, 4.95, 3.05].map(near));
  expect(rounds[1]?.volumeLine?.at(-1)).toEqual([near(3.05), near(0)]);
  expect([heard(0), heard(-1), heard(1, { muted: true }), heard(1, { volume: 0 })]).toEqual([[], [], [], []]);

  // In a nest that is on from 10 to 14.
  const nested = sounds(film([{ ...NEST, volume: 0.5 }], [{ ...row, start: 1, split: { ...split, sound: 1 } }]));
  expect(nested.map(({ start, offset, volume }) => [start, offset, volume])).toEqual([
    [11, 58, 0.35],
    [near(12.95), 0, 0.35],
  ]);
  expect(sounds(film([{ ...NEST, muted: true }], [{ ...row, split: { ...split, sound: 1 } }]))).toEqual([]);
});

const near = (value: number) => expect.closeTo(value, 5);

test('of a pocket recorder’s file, in which ffmpeg can’t jump, the film reads the copy that the viewer plays', () => {
  const project = film([{ start: 0, duration: 2 }]);
  project.assets.talk = asset('talk', { kind: 'audio', codec: 'adpcm_ima_wav', proxyPath: '/copy.mkv' });
  expect(sounds(project)[0]).toMatchObject({ path: '/copy.mkv' });
});
