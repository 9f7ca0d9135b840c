import './testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from './store.ts';
import { projectWith } from './testing.ts';
import { openForTest } from './testTimeline.ts';

const { get, set } = store;

beforeEach(() => {
  openForTest(
    projectWith([
      { id: 'a', start: 0, duration: 2 },
      { id: 'b', start: 4, duration: 2 },
    ]),
  );
  set({ playRate: 1 });
});

it('speeds up and slows down by the L and J keys', () => {
  const rates = ['l', 'l', 'l', 'l', 'l', 'j', 'j', 'j', 'j'].map((key) => {
    store.shuttle(key);
    return get().playing ? get().playRate : 0;
  });
  expect(rates).toEqual([1, 2, 4, 8, 8, 4, 2, 1, 0]);
});

it('starts over at the end, seeks to frames, and stays during a recording', () => {
  set({ playhead: 6 });
  store.togglePlay();
  expect(get().playhead).toBe(0);
  store.seek(2.51);
  store.seek(Number.NaN);
  store.setPlayhead(Number.NaN);
  expect(get().playhead).toBe(2.5);
  set({ recPhase: 'live' });
  store.seek(1);
  expect(get().playhead).toBe(2.5);
  set({ recPhase: 'idle' });
});

it('goes from cut to cut, past the one under the playhead', () => {
  const visited = [1, 1, 1, 1, -1].map((dir) => {
    store.gotoCut(dir);
    return get().playhead;
  });
  expect(visited).toEqual([2, 4, 6, 6, 4]);
  store.openSequence(store.newSequence());
  set({ playhead: 5 });
  store.gotoCut(-1);
  expect(get().playhead).toBe(0);
});
