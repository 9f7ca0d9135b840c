import '../testing.ts';
import { expect, it } from 'vitest';
import { trackClips } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';
import { openForTest } from '../testTimeline.ts';

const { get } = store;

it('moves a clip over another one, which is whole again behind it, in one undo step', () => {
  openForTest(
    projectWith([
      { id: 'a', start: 0, duration: 1 },
      { id: 'b', start: 2, duration: 0.5 },
    ]),
  );
  const before = get().project;
  store.select(['a']);
  const track = before.clips.a!.trackId;
  const starts = () =>
    trackClips(get().project, track).map(({ id, start, duration }) => [id, +start.toFixed(3), duration]);
  for (let press = 0; press < 5; press++) store.moveSelection(10);
  expect(starts()).toEqual([['a', 1.667, 1]]);
  for (let press = 0; press < 5; press++) store.moveSelection(10);
  expect(starts()).toEqual([
    ['b', 2, 0.5],
    ['a', 3.333, 1],
  ]);
  expect(get().past).toHaveLength(1);
  store.undo();
  expect(get().project).toBe(before);

  store.moveSelection(-10);
  expect([get().project, get().past]).toEqual([before, []]);
});
