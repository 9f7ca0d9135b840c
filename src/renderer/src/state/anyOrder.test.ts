import './testing.ts';
import { expect, it } from 'vitest';
import { faultsIn } from '#shared/testFaults.ts';
import { pick, random, runRandomAction, startRandomRun } from './anyAction.ts';
import * as store from './store.ts';

const { get } = store;

const ROUNDS = 200;
const STEPS = 60;

/** What becomes of a press that lasts while other things are done. */
const PRESS: readonly (() => unknown)[] = [
  () => {
    store.endGesture();
    store.duringGesture(store.beginGesture);
  },
  () => store.duringGesture(runRandomAction),
  () => store.duringGesture(runRandomAction),
  store.endGesture,
  store.cancelGesture,
];

it.each([
  ['whatever is done in whatever order', 0],
  ['also while something is pressed', 0.4],
])('leaves no fault in the project and can be undone and redone, %s', (_, pressed) => {
  for (let round = 0; round < ROUNDS; round++) {
    startRandomRun(round);
    const done: string[] = [];
    for (let step = 0; step < STEPS; step++) {
      const press = random() < pressed ? pick(PRESS) : null;
      press?.();
      done.push(press ? String(press) : runRandomAction());
      expect(faultsIn(get().project), done.slice(-4).join('\n')).toEqual([]);
    }
    store.endGesture();
    const { past, project: end } = get();
    for (const _ of past) store.undo();
    expect(get().project).toBe(past[0] ?? end);
    for (const _ of past) store.redo();
    expect(get().project).toBe(end);
  }
});
