import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '../store.ts';
import { type EditCase, expectEdit, openThreeClips, trackLayout } from '../testTimeline.ts';

const { get } = store;

beforeEach(openThreeClips);

it.each<EditCase>([
  [
    'insert',
    () => store.addAssetClip('film', { time: 5, insert: true, part: { from: 2, to: 4 } }),
    '0-4@0 4-5@0 5-7@2 7-10@1 12-14@0',
  ],
  [
    'overwrite',
    () => {
      const trackId = get().project.tracks[0]!.id;
      store.addAssetClip('film', { trackId, time: 1, overwrite: true, part: { from: 0, to: 2 } });
    },
    '0-1@0 1-3@0 3-4@3 4-8@0 10-12@0',
  ],
  ['free place', () => store.addAssetClip('film', { time: 7, part: { from: 0, to: 2 } }), '0-4@0 4-8@0 8-10@0 10-12@0'],
])('%s', (_, act, expected) => expectEdit(act, expected));

it('lets nothing overlap after an insert just behind a clip’s start', () => {
  store.updateClip('a', { duration: 3.99 });
  store.updateClip('b', { start: 3.99 });
  store.addAssetClip('film', { time: 4, insert: true, part: { from: 0, to: 2 } });
  expect(trackLayout()).toBe('0-3.99@0 4-6@0 6-9.99@0.01 12-14@0');
});
