import { expect, test } from 'vitest';
import { type Clip, createProject, emptySequence, newClip, type Project } from '../project.ts';
import {
  canNestSequence,
  copyContent,
  nestClipOf,
  nestedIn,
  seqContains,
  seqInfo,
  seqOrder,
  swapIn,
  withSequences,
} from './sequences.ts';

/** A project whose open sequence is "a", beside one sequence for each further name; "a: ['b']" makes a show b. */
function projectOf(nests: Record<string, string[]>): Project {
  const project = { ...createProject(), seqId: 'a', seqName: 'A', seqOrder: Object.keys(nests), openTabs: ['a'] };
  for (const [id, shown] of Object.entries(nests)) {
    const clips = Object.fromEntries(shown.map((seq) => [seq, nestClipOf(seq, seq, seq, 'v', 0, 2)]));
    if (id === 'a') project.clips = clips;
    else project.sequences[id] = { ...emptySequence(), id, name: id.toUpperCase(), clips };
  }
  return project;
}

test('a sequence can only be nested where it does not end up showing itself', () => {
  const project = projectOf({ a: ['b'], b: ['c'], c: [], d: ['a'], e: ['d', 'c'], loop: ['loop'] });
  expect(['a', 'b', 'c', 'd', 'e', 'gone'].filter((id) => canNestSequence(project, id))).toEqual(['b', 'c']);
  expect(seqContains(project, 'e', 'c')).toBe(true);
  expect(seqContains(project, 'loop', 'a')).toBe(false);
  expect(nestedIn(project, 'c')).toEqual(['b', 'e']);
});

test('every sequence is listed once, whatever the stored order says', () => {
  const project = projectOf({ a: [], b: [], c: [] });
  project.seqOrder = ['c', 'gone', 'c'];
  expect(seqOrder(project)).toEqual(['a', 'c', 'b']);
});

test('opening a sequence and going back restores both whole, absent fields included', () => {
  const project = projectOf({ a: ['b'], b: [] });
  project.markers = [1, 2];
  project.sequences.b!.fixedSize = true;
  const view = { playhead: 3, pps: 50 };

  const there = { ...project };
  swapIn(there, 'b', view);
  expect(there).toMatchObject({ seqId: 'b', seqName: 'B', fixedSize: true, openTabs: ['a', 'b'] });
  expect('markers' in there).toBe(false);
  expect(there.sequences).toEqual({ a: expect.objectContaining({ name: 'A', markers: [1, 2], view }) });
  expect(seqInfo(there, 'a')).toMatchObject({ name: 'A', duration: 2, clips: 1, open: false });

  const back = { ...there };
  swapIn(back, 'a');
  expect(back).toStrictEqual({ ...project, openTabs: ['a', 'b'] });
});

test('a copied sequence points at its own clips, and keeps pointing at what was not copied', () => {
  const clip = (id: string, more: Partial<Clip>) =>
    newClip({ id, kind: 'video', name: id, trackId: 't', start: 0, duration: 1, ...more });
  const follow = { track: 'face@1', size: false, ref: 0, pending: false };
  const clips = {
    video: clip('video', {}),
    sound: clip('sound', { linkedTo: 'video', trackId: 'elsewhere' }),
    near: clip('near', { follow: { ...follow, clipId: 'video' } }),
    far: clip('far', { follow: { ...follow, clipId: 'other' } }),
  };
  let made = 0;
  const copy = copyContent([{ ...createProject().tracks[0]!, id: 't' }], clips, (length) => `${length}-${++made}`);

  expect(copy.tracks.map((track) => track.id)).toEqual(['8-1']);
  expect(Object.keys(copy.clips)).toEqual(['10-2', '10-3', '10-4', '10-5']);
  const [video, sound, near, far] = Object.values(copy.clips);
  expect(video).toMatchObject({ id: '10-2', trackId: '8-1' });
  expect(sound).toMatchObject({ linkedTo: '10-2', trackId: 'elsewhere' });
  expect(near?.follow?.clipId).toBe('10-2');
  expect(far?.follow?.clipId).toBe('other');
});

test('a sequence that is gone loses its tab, and the open one always has one', () => {
  const project = projectOf({ a: [], b: [] });
  project.openTabs = ['gone', 'b', 'b'];
  expect(withSequences(project).openTabs).toEqual(['a', 'b']);
});
