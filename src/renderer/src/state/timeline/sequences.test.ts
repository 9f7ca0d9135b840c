import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '../store.ts';
import { openThreeClips, trackLayout } from '../testTimeline.ts';

const { get } = store;

beforeEach(openThreeClips);

it('leaves the lines with a talk that is put into a sequence of its own', () => {
  store.seek(1);
  const line = store.addTextClip('one two');
  store.updateClip(line, { heardIn: 'a' });
  store.select(['a']);
  store.nestSelection();
  expect(get().project.clips[line]?.heardIn).toBe(get().selection[0]);
  store.deleteSelection();
  expect(get().project.clips[line]).toBeUndefined();
});

it.each(['hidden', 'muted'] as const)('shows a sequence made of clips though the titles were %s', (how) => {
  store.addTextClip('Title');
  store.toggleTrack(get().project.tracks[0]!.id, how);
  store.selectAll();
  store.nestSelection();
  const { project, selection } = get();
  const track = project.tracks.find(({ id }) => id === project.clips[selection[0]!]!.trackId);
  expect(track).toMatchObject({ hidden: false, muted: false });
});

it('keeps the transition on the cut before clips that are put into a sequence of their own', () => {
  const transitionIn = { id: 'slideLeft', duration: 0.8 } as const;
  for (const id of ['b', 'c']) store.updateClip(id, { transitionIn });
  store.select(['b', 'c']);
  const inner = store.nestSelection()!;
  const { project, selection } = get();
  expect(project.clips[selection[0]!]!.transitionIn).toEqual(transitionIn);
  const { b, c } = project.sequences[inner]!.clips;
  expect([b!.transitionIn, c!.transitionIn]).toEqual([undefined, transitionIn]);
});

it('ends a sequence made of clips on a frame, whatever sounds in it', () => {
  store.updateClip('c', { duration: 1.71 });
  store.select(['b', 'c']);
  store.nestSelection();
  expect(trackLayout()).toBe('0-4@0 4-11.733@0');
});

it('closes up around a sequence that was cut inside, and takes the captions over it along', () => {
  for (const id of ['a', 'b']) store.updateClip(id, { assetId: 'film' });
  const lines = [1, 5, 7].map((time) => {
    store.seek(time);
    const line = store.addTextClip('one two');
    store.updateClip(line, { duration: 0.5, fromSpeech: true, heardIn: time < 4 ? 'a' : 'b' });
    return line;
  });
  store.select(['a', 'b']);
  const inner = store.nestSelection()!;
  const { seqId } = get().project;
  store.openSequence(inner);
  store.cutTimeRanges([{ start: 4.5, end: 6 }]);
  store.openSequence(seqId);
  expect(trackLayout(1)).toBe('0-6.5@0 8.5-10.5@0');
  expect(lines.map((id) => get().project.clips[id]?.start)).toEqual([1, undefined, 5.5]);
});
