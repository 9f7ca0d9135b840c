import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '../store.ts';
import { openThreeClips } from '../testTimeline.ts';

const { get } = store;

beforeEach(openThreeClips);

it('makes one step of a volume key that is held, and another for other clips', () => {
  for (const id of ['a', 'b']) {
    store.select([id]);
    for (let press = 0; press < 300; press++) store.nudgeVolume(-0.1);
  }
  expect(get().project.clips.b?.volume).toBeCloseTo(10 ** (-30 / 20));
  expect(get().past).toHaveLength(2);
  store.undo();
  expect(get().project.clips.b?.volume).toBe(1);
});
