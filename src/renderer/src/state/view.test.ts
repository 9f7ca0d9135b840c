import './testing.ts';
import { expect, it } from 'vitest';
import * as store from './store.ts';
import { projectWith } from './testing.ts';

const { get, set } = store;

it('zooms out far enough to see a sequence of hours', () => {
  store.setZoom(1);
  expect(get().pps).toBe(4);
  set({ project: projectWith([{ id: 'lecture', start: 0, duration: 10_800 }]) });
  store.setZoom(0.1);
  expect(get().pps).toBe(0.1);
});
