import { expect, test } from 'vitest';
import { type Clip, createProject, newClip, newTrack, type Project, type Sequence } from '../project.ts';
import { flatten, groupActive, groupGain, groupGainVaries, groupWindow, nestView, owners, ownView } from './nest.ts';

const clip = (id: string, more: Partial<Clip> = {}) =>
  newClip({ id, kind: 'video', name: '', trackId: 't', start: 0, duration: 10, ...more });
const nest = (id: string, seqId: string, more: Partial<Clip> = {}) => clip(id, { nest: { seqId }, ...more });
const byId = (clips: Clip[]) => Object.fromEntries(clips.map((one) => [one.id, one]));
const tracks = () => [{ ...newTrack('visual'), id: 't' }];

function project(open: Clip[], sequences: Record<string, Clip[]>): Project {
  const aside = Object.entries(sequences).map(([id, clips]): [string, Sequence] => [
    id,
    { id, name: id, width: 1080, height: 1920, fps: 25, tracks: tracks(), clips: byId(clips) },
  ]);
  return {
    ...createProject(),
    seqId: 'open',
    tracks: tracks(),
    clips: byId(open),
    sequences: Object.fromEntries(aside),
  };
}
const ids = (flat: Project) => Object.keys(flat.clips);

test('a project without nests is its own flattened form, and one with nests keeps its result', () => {
  const plain = project([clip('a')], {});
  expect(flatten(plain)).toBe(plain);
  const nested = project([nest('n', 's')], { s: [clip('a')] });
  expect(flatten(nested)).toBe(flatten(nested));
  expect(ids(nested)).toEqual(['n']);
});

test("a nest's clips lie on the open sequence's clock, under the nest's name, and point at each other", () => {
  const flat = flatten(
    project([nest('n', 's', { start: 10, offset: 2, speed: 2 }), nest('m', 's')], {
      s: [
        clip('video', { start: 3 }),
        clip('sound', { linkedTo: 'video', behind: { target: 'video' } }),
        clip('pinned', { pin: { footage: 'video', track: 'quad@', fixes: [] } }),
        clip('follower', { follow: { clipId: 'video', track: 'face@', size: false, ref: 0, pending: false } }),
        clip('wave', { ui: { source: 'video' } as Clip['ui'] }),
      ],
    }),
  );
  expect(flat.tracks.map((track) => track.id)).toEqual(['t', 'n~t', 'm~t']);
  expect(flat.clips['n~video']).toMatchObject({ id: 'n~video', trackId: 'n~t', start: 11, duration: 10, group: 'n' });
  expect(flat.clips['m~video']).toMatchObject({ id: 'm~video', start: 3, group: 'm' });
  expect(flat.clips['n~sound']).toMatchObject({ linkedTo: 'n~video', behind: { target: 'n~video' } });
  expect(flat.clips['n~pinned']?.pin?.footage).toBe('n~video');
  expect(flat.clips['n~follower']?.follow?.clipId).toBe('n~video');
  expect(flat.clips['n~wave']?.ui?.source).toBe('n~video');
});

test('only what a nest reaches is laid out, with the transition at its edge and what its clips are tied to', () => {
  const follow = { clipId: 'early', track: 'face@', size: false, ref: 0, pending: false };
  const flat = flatten(
    project([nest('n', 's', { offset: 20, duration: 10 })], {
      s: [
        clip('early'),
        clip('before', { start: 10 }),
        clip('shown', { start: 25, follow }),
        clip('title', { start: 15, duration: 10, behind: { target: 'person' } }),
        clip('person', { start: 10, duration: 8 }),
        clip('cut', { start: 30, transitionIn: { id: 'blur', duration: 0.5 } }),
        clip('after', { start: 30 }),
      ],
    }),
  );
  expect(ids(flat)).toEqual(['n', 'n~shown', 'n~title', 'n~cut', 'n~early', 'n~person']);
});

test('a damaged file whose sequences show themselves is laid out once', () => {
  const flat = flatten(
    project([nest('n', 'a'), nest('self', 'open'), nest('lost', 'gone')], {
      a: [clip('x'), nest('b', 'b'), nest('a', 'a')],
      b: [clip('y'), nest('a', 'a'), nest('open', 'open')],
    }),
  );
  expect(ids(flat).filter((id) => /[xy]$/.test(id))).toEqual(['n~x', 'n~b~y']);
});

test('nests are laid out eight levels deep', () => {
  const levels = Array.from({ length: 9 }, (_, i) => [`${i + 1}`, [clip('x'), nest('n', `${i + 2}`)]]);
  const flat = flatten(project([nest('n', '1')], Object.fromEntries(levels)));
  expect(ids(flat).filter((id) => id.endsWith('x'))).toHaveLength(8);
});

test('a nested clip is seen, heard and sized as all the nests around it let it', () => {
  const outer = nest('outer', 'a', { start: 10, volume: 0.5 });
  const inner = nest('inner', 'b', { start: 2, duration: 4, fadeIn: 2 });
  const sequences = { a: [inner], b: [clip('x')] };
  const flat = flatten(project([outer, clip('open')], sequences));
  const x = flat.clips['outer~inner~x']!;
  expect(owners(flat, x).map((one) => one.id)).toEqual(['outer~inner', 'outer']);
  expect(groupWindow(flat, x)).toEqual([12, 16]);
  expect([11, 13, 17].map((t) => groupActive(flat, x, t))).toEqual([false, true, false]);
  expect(groupGain(flat, x, 13)).toBe(0.25);
  expect(groupGainVaries(flat, x)).toBe(true);
  expect(ownView(flat, x)).toMatchObject({ width: 1080, height: 1920, fps: 25 });
  expect(nestView(flat, x)).toBeNull();

  for (const silent of [{ muted: true }, { disabled: true }]) {
    const quiet = flatten(project([{ ...outer, ...silent }], sequences));
    expect(groupGain(quiet, quiet.clips['outer~inner~x']!, 13)).toBe(0);
  }

  const open = flat.clips.open!;
  expect(owners(flat, open)).toEqual([]);
  expect(groupWindow(flat, open)).toEqual([Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY]);
  expect([groupActive(flat, open, 99), groupGain(flat, open, 99), ownView(flat, open)]).toEqual([true, 1, flat]);
});
