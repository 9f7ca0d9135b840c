import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';
import { type EditCase, expectEdit, openForTest, openThreeClips, trackLayout } from '../testTimeline.ts';

beforeEach(openThreeClips);

it.each<EditCase>([
  ['speed pulls later clips along', () => store.setSpeed('a', 2), '0-2@0 2-6@0 8-10@0'],
  ['speed has limits', () => store.setSpeed('c', 0.01), '0-4@0 4-8@0 10-30@0'],
])('%s', (_, act, expected) => expectEdit(act, expected));

it('keeps a ramped clip’s footage and moves the clips after it', () => {
  const clip = (id: string) => store.get().project.clips[id]!;
  store.setRamp('a', [
    { x: 1, v: 20 },
    { x: -1, v: 2 },
  ]);
  expect(clip('a').ramp).toEqual([
    { x: 0, v: 2 },
    { x: 1, v: 10 },
  ]);
  expect(clip('a').duration * clip('a').speed).toBeCloseTo(4);
  expect(clip('b').start).toBeCloseTo(clip('a').duration);
  store.setRamp('a', null);
  expect([clip('a').duration, clip('a').speed, clip('b').start]).toEqual([4, 1, 4]);
});

it.each<[string, () => void, string]>([
  ['goes at the speed of its part of the video', () => store.splitAtPlayhead(true, 24), '20-22@0 22-28@4'],
  ['stays whole where only the video was split', () => store.splitAtPlayhead(false, 24, 'film'), '20-30@0'],
  [
    'stays as it is on a locked track',
    () => [store.splitAtPlayhead(true, 24), store.toggleTrack(store.get().project.tracks[1]!.id, 'locked')],
    '20-24@0 24-30@4',
  ],
])('a sound that was taken out %s, and is never heard twice', (_, split, sounds) => {
  const project = projectWith([{ id: 'film', start: 20, duration: 10, assetId: 'film' }]);
  project.assets.film = asset({ id: 'film' });
  openForTest(project);
  store.select(['film']);
  store.toggleDetachAudio();
  split();
  store.setSpeed('film', 2);
  expect([trackLayout(), trackLayout(1)]).toEqual(['20-22@0 22-28@4', sounds]);
});

it('all parts of a film at once take their sounds along', () => {
  const project = projectWith([
    { id: 'intro', start: 0, duration: 4, assetId: 'other' },
    { id: 'film', start: 4, duration: 12, assetId: 'film' },
  ]);
  Object.assign(project.assets, { film: asset({ id: 'film' }), other: asset({ id: 'other' }) });
  openForTest(project);
  store.select(['film']);
  store.toggleDetachAudio();
  store.splitAtPlayhead(true, 8);
  const { clips } = store.get().project;
  store.setSpeeds(
    Object.keys(clips).filter((id) => clips[id]!.kind === 'video'),
    2,
  );
  expect([trackLayout(), trackLayout(1)]).toEqual(['0-2@0 2-4@0 4-7@4', '2-4@0 4-7@4']);
});
