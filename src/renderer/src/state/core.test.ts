/*
 * Checks the history and the transport of the store through its public actions, on a project with
 * clips at 0 to 2 and 4 to 6. Each recorded edit puts the project as it was before into `past`,
 * undo and redo move between `past` and `future`, and a gesture joins its edits into one step. The
 * transport tests read the playhead, the play rate and the zoom.
 */
import './testing.ts';
import { beforeEach, describe, expect, it } from 'vitest';
import * as store from './store.ts';
import { projectWith } from './testing.ts';

const { edit, get, set } = store;

function rename(name: string, history = true): void {
  edit((draft) => {
    draft.name = name;
  }, history);
}

beforeEach(() => {
  const project = projectWith([
    { id: 'a', start: 0, duration: 2 },
    { id: 'b', start: 4, duration: 2 },
  ]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, playRate: 1 });
});

describe('undo', () => {
  it('keeps 201 steps', () => {
    // `past` would hold the first project and steps 1 to 204, 205 in all. The oldest four are
    // dropped, so step 4 is the furthest back, and the 202nd undo finds nothing more to take back.
    for (let n = 1; n <= 205; n++) rename(`step ${n}`);
    expect(get().past).toHaveLength(201);
    for (let n = 0; n < 202; n++) store.undo();
    expect(get().project.name).toBe('step 4');
  });

  it('records nothing for a change that changes nothing', () => {
    const before = get();
    edit((draft) => {
      draft.name = 'Test';
      delete draft.clips.gone;
    });
    edit((draft) => {
      // New objects with equal contents count as no change either; even the state object stays the
      // same.
      draft.clips.a = { ...draft.clips.a!, transform: { ...draft.clips.a!.transform } };
    });
    expect(get()).toBe(before);
  });

  it('brings a sequence back as it was left', () => {
    const first = get().project.seqId;
    store.newSequence();
    rename('in the second');
    store.openSequence(first);
    store.select(['a']);
    set({ playhead: 3 });
    rename('in the first');
    // Three steps are taken back in turn: the rename in the first sequence, the rename in the
    // second, and the making of the second. Opening a sequence is no step of its own, but an undo
    // goes to the sequence its step belongs to.
    store.undo();
    expect(get().playhead).toBe(3);
    set({ textEdit: 'a' });
    store.undo();
    expect(get()).toMatchObject({ playhead: 0, textEdit: null, selection: [] });
    expect(get().project.seqId).not.toBe(first);
    store.undo();
    expect(get().project.seqId).toBe(first);
  });

  it('makes one step of a gesture, and none of one that ends where it began', () => {
    const { project } = get();
    store.beginGesture();
    for (const name of ['x', 'y', 'z']) rename(name);
    store.endGesture();
    expect(get().past).toEqual([project]);

    const dragged = get().project;
    store.beginGesture();
    for (const name of ['x', 'y', 'z']) rename(name);
    store.endGesture();
    expect(get().past).toHaveLength(1);
    // The gesture ended on the name it began with, so the project object from its start is put
    // back, not just an equal one.
    expect(get().project).toBe(dragged);
    store.undo();
    expect(get().project).toBe(project);
  });

  it('goes on with the last step of a gesture, unless another came after it', () => {
    const { project } = get();
    const step = store.beginGesture();
    rename('x');
    store.endGesture();
    // Passing the earlier step on makes the new edits part of it, as long as it is still the last.
    // After 'other' it no longer is, so 'z' becomes a third step.
    store.beginGesture(step);
    rename('y');
    store.endGesture();
    expect(get().past).toEqual([project]);

    rename('other');
    store.beginGesture(step);
    rename('z');
    store.endGesture();
    expect(get().past).toHaveLength(3);
  });

  it('is redone until the next recorded step, and keeps only clips that exist selected', () => {
    edit((draft) => {
      delete draft.clips.b;
    });
    store.undo();
    store.select(['a', 'b']);
    // An edit without history leaves `future` alone, so the redo below still works. It deletes 'b'
    // again, which drops it from the selection.
    rename('quiet', false);
    store.redo();
    expect(get().selection).toEqual(['a']);
    store.undo();
    rename('loud');
    expect(get().future).toEqual([]);
  });
});

describe('transport', () => {
  it('speeds up and slows down by the L and J keys', () => {
    // L starts at 1 and doubles up to 8, where it stays. J halves, and at 1 it stops, shown here
    // as 0.
    const rates = ['l', 'l', 'l', 'l', 'l', 'j', 'j', 'j', 'j'].map((key) => {
      store.shuttle(key);
      return get().playing ? get().playRate : 0;
    });
    expect(rates).toEqual([1, 2, 4, 8, 8, 4, 2, 1, 0]);
  });

  it('starts over at the end, seeks to frames, and stays during a recording', () => {
    // The last clip ends at 4 + 2 = 6, so playing from here starts over at 0.
    set({ playhead: 6 });
    store.togglePlay();
    expect(get().playhead).toBe(0);
    store.seek(2.51);
    expect(get().playhead).toBe(2.5);
    set({ recPhase: 'live' });
    store.seek(1);
    expect(get().playhead).toBe(2.5);
    // The setup before each test doesn't name this field, so it is put back here.
    set({ recPhase: 'idle' });
  });

  it('zooms out far enough to see a sequence of hours', () => {
    store.setZoom(1);
    expect(get().pps).toBe(4);
    // How far the zoom goes out depends on the length: six seconds stop at 4 pixels per second,
    // while three hours allow 0.1, which makes them 1080 pixels wide.
    set({ project: projectWith([{ id: 'lecture', start: 0, duration: 10_800 }]) });
    store.setZoom(0.1);
    expect(get().pps).toBe(0.1);
  });

  it('goes from cut to cut, past the one under the playhead', () => {
    // The cuts are at 0, 2, 4 and 6. At the last one a further step stays where it is.
    const visited = [1, 1, 1, 1, -1].map((dir) => {
      store.gotoCut(dir);
      return get().playhead;
    });
    expect(visited).toEqual([2, 4, 6, 6, 4]);
    store.openSequence(store.newSequence());
    set({ playhead: 5 });
    // An empty sequence has no cuts, so going back ends at its start.
    store.gotoCut(-1);
    expect(get().playhead).toBe(0);
  });
});
