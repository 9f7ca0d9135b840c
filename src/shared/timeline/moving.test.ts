import { describe, expect, it } from 'vitest';
import { type Clip, createProject, newClip, newTrack, type Project } from '../project.ts';
import { withClipsMoved, withCopies } from './moving.ts';
import { clipEnd, trackClips } from './tracks.ts';

type Placed = Pick<Clip, 'id' | 'start' | 'duration'> & Partial<Clip>;

/** One visual track, "v", and two for sound, "s" and "s2". */
function projectWith(clips: Placed[]): Project {
  const project = createProject();
  project.tracks = [
    { ...newTrack('visual'), id: 'v' },
    { ...newTrack('audio'), id: 's' },
    { ...newTrack('audio'), id: 's2' },
  ];
  for (const clip of clips) {
    const kind = clip.trackId && clip.trackId !== 'v' ? 'audio' : 'video';
    project.clips[clip.id] = newClip({ kind, name: clip.id, trackId: 'v', ...clip });
  }
  return project;
}

function layout(project: Project, trackId = 'v'): string {
  return trackClips(project, trackId)
    .map((clip) => `${+clip.start.toFixed(3)}-${+clipEnd(clip).toFixed(3)}`)
    .join(' ');
}

/** The project after clips were dragged by `by` seconds. */
function moved(project: Project, ids: string[], by: number): Project {
  const placed = ids.map((id) => ({ ...project.clips[id]!, start: project.clips[id]!.start + by }));
  return { ...project, ...withClipsMoved(project, placed) };
}

describe('a move', () => {
  const row = projectWith([
    { id: 'a', start: 0, duration: 4 },
    { id: 'b', start: 4, duration: 1 },
    { id: 'c', start: 6, duration: 6 },
  ]);

  it.each<[string, string[], number, string]>([
    ['cuts back the clip under its edge', ['b'], -2, '0-2 2-3 3-4 6-12'],
    ['goes into the middle of a longer clip', ['b'], 4, '0-4 6-8 8-9 9-12'],
    ['removes a clip that it covers', ['a'], 3, '3-7 7-12'],
    ['leaves the clips of a group alone', ['a', 'b'], 2, '2-6 6-7 7-12'],
  ])('%s', (_, ids, by, expected) => {
    expect(layout(moved(row, ids, by))).toBe(expected);
  });

  it('leaves a follower with the piece under it when several clips land on what it follows', () => {
    const follow = { clipId: 'long', track: 'face@', size: false, ref: 0, pending: false };
    const project = projectWith([
      { id: 'long', start: 0, duration: 10 },
      { id: 'a', start: 12, duration: 1 },
      { id: 'b', start: 15, duration: 1 },
      { id: 'sticker', start: 8, duration: 1, trackId: 's', follow },
    ]);
    const after = moved(project, ['a', 'b'], -10);
    const followed = after.clips[after.clips.sticker!.follow!.clipId];
    expect([layout(after), followed?.start]).toEqual(['0-2 2-3 3-5 5-6 6-10', 6]);
  });

  it.each<[string, Placed[], string, string]>([
    ['stays on its track where that is free', [], '5-6', ''],
    [
      'goes to another track rather than onto a clip',
      [{ id: 'song', start: 5.5, duration: 9, trackId: 's' }],
      '5.5-14.5',
      '5-6',
    ],
  ])('takes the transition’s sound along, which %s', (_, sounds, own, other) => {
    const whoosh = { id: 'whoosh', start: 3.5, duration: 1, trackId: 's' };
    const project = projectWith([
      { id: 'b', start: 4, duration: 1, transitionIn: { id: 'blur', duration: 0.5, soundClip: 'whoosh' } },
      whoosh,
      ...sounds,
    ]);
    const after = moved(project, ['b'], 1.5);
    expect([layout(after, 's'), layout(after, 's2')]).toEqual([own, other]);
  });
});

it('takes the sounds of a text and of zooms on words along, also when they are picked too', () => {
  const project = projectWith([
    {
      id: 'talk',
      start: 0,
      duration: 4,
      wordZoom: { style: 'punch', amount: 20, sound: true, words: [], spans: [], sfx: ['punch'] },
    },
    { id: 'title', start: 4, duration: 2, textSound: { on: true, clips: ['pop'] } },
    { id: 'punch', start: 1, duration: 0.9, trackId: 's' },
    { id: 'pop', start: 4, duration: 0.4, trackId: 's' },
  ]);
  for (const picked of [['talk', 'title'], Object.keys(project.clips)])
    expect(layout(moved(project, picked, 3), 's')).toBe('4-4.9 7-7.4');
});

it('gives the pieces of a clip the same names at each step of a drag', () => {
  const project = projectWith([
    { id: 'long', start: 0, duration: 10 },
    { id: 'a', start: 12, duration: 1 },
  ]);
  const [one, other] = [-9, -5].map((by) => moved(project, ['a'], by));
  expect(layout(one!)).toBe('0-3 3-4 4-10');
  expect(Object.keys(other!.clips)).toEqual(Object.keys(one!.clips));
});

it('a copy drag leaves the copy with sounds of its own', () => {
  const project = projectWith([
    { id: 'a', start: 0, duration: 4 },
    { id: 'b', start: 4, duration: 1, transitionIn: { id: 'blur', duration: 0.5, soundClip: 'whoosh' } },
    { id: 'whoosh', start: 3.5, duration: 1, trackId: 's' },
  ]);
  const after = withCopies(project, [project.clips.b!]).clips;
  const copy = Object.values(after).find((clip) => clip.name === 'b' && clip.id !== 'b');
  expect(copy!.start).toBe(4);
  expect(after[copy!.transitionIn!.soundClip!]).toMatchObject({ name: 'whoosh', start: 3.5 });
  expect(after.b?.transitionIn).toEqual({ id: 'blur', duration: 0.5, soundClip: 'whoosh' });
});
