import './testing.ts';
import { expect, it } from 'vitest';
import { faultsIn } from '#shared/testFaults.ts';
import { pick, random, runRandomAction, startRandomRun } from './anyAction.ts';
import * as store from './store.ts';
import { asset, projectWith } from './testing.ts';
import { openForTest, randomNumbers, sequenceFaults } from './testTimeline.ts';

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

it('holds together after any sequence of edits, and comes back by undo', () => {
  for (let seed = 1; seed <= 60; seed++) {
    const next = randomNumbers(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
    // A new rate leaves the clips as they are, so only their shortest length at the fastest rate is sure.
    const rates = seed % 2 ? [30] : [24, 25, 30, 50, 60];
    const project = projectWith([]);
    project.assets.film = asset({ id: 'film' });
    project.assets.song = asset({ id: 'song', kind: 'audio', hasVideo: false, duration: 7.3 });
    project.assets.click = asset({ id: 'click', kind: 'audio', hasVideo: false, duration: 0.01 });
    project.assets.photo = asset({ id: 'photo', kind: 'image', hasAudio: false, duration: 0 });
    openForTest(project);

    const clipIds = () => Object.keys(get().project.clips);
    const time = () => next() * 30;
    const actions: Record<string, () => unknown> = {
      add: () => store.addAssetClip(pick(['film', 'song', 'click', 'photo']), { time: time() }),
      append: () => store.addAssetClip(pick(['film', 'photo'])),
      insert: () =>
        store.addAssetClip(pick(['film', 'click']), {
          time: time(),
          insert: true,
          trackId: pick(get().project.tracks).id,
        }),
      overwrite: () =>
        store.addAssetClip(pick(['film', 'song']), {
          time: time(),
          overwrite: true,
          trackId: pick(get().project.tracks).id,
          part: { from: next() * 5, to: next() * 10 },
        }),
      select: () => store.select(clipIds().filter(() => next() < 0.3)),
      seek: () => store.seek(time()),
      split: () => store.splitAtPlayhead(next() < 0.5),
      remove: () => store.deleteSelection(next() < 0.5),
      removeTime: () => store.rippleDeleteAll(),
      trim: () => store.trimToPlayhead(pick(['left', 'right'])),
      copy: () => store.copySelection(),
      paste: () => store.paste(),
      duplicate: () => store.duplicateSelection(),
      speed: () => clipIds().length && store.setSpeed(pick(clipIds()), 0.1 + next() * 9),
      ranges: () =>
        store.cutTimeRanges(
          [time(), time(), time()].map((start) => ({ start, end: start + next() * 4 })),
          0.02,
        ),
      sound: () => store.toggleDetachAudio(),
      gaps: () => store.closeGaps(pick(get().project.tracks).id),
      gap: () => store.closeGapAt(pick(get().project.tracks).id, time()),
      lock: () => next() < 0.3 && store.toggleTrack(pick(get().project.tracks).id, 'locked'),
      format: () => next() < 0.2 && store.setProjectFormat(1920, 1080, pick(rates)),
      nest: () => next() < 0.3 && store.nestSelection(),
      place: () => store.addNestClip(pick(get().project.seqOrder), { time: time() }),
      open: () => next() < 0.3 && store.openSequence(pick(get().project.seqOrder)),
      copySequence: () => next() < 0.1 && store.duplicateSequence(pick(get().project.seqOrder)),
    };

    const done: string[] = [];
    for (let step = 0; step < 60; step++) {
      const name = pick(Object.keys(actions));
      done.push(name);
      actions[name]!();
      const now = get().project;
      const wrong = [now, ...Object.values(now.sequences)].flatMap((sequence) =>
        sequenceFaults(now, sequence, Math.max(...rates)),
      );
      expect(wrong, `seed ${seed}: ${done.join(', ')}`).toEqual([]);
    }

    const end = get().project;
    const steps = get().past.length;
    for (let step = 0; step < steps; step++) store.undo();
    for (let step = 0; step < steps; step++) store.redo();
    expect(get().project).toBe(end);
  }
});
