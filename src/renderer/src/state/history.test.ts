import './testing.ts';
import { beforeEach, describe, expect, it } from 'vitest';
import { withClips } from '#shared/motion/clipTime.ts';
import type { Project } from '#shared/project.ts';
import * as store from './store.ts';
import { asset, projectWith } from './testing.ts';
import { openForTest } from './testTimeline.ts';

const { edit, get, set } = store;

function rename(name: string, history = true): void {
  edit((draft) => {
    draft.name = name;
  }, history);
}

beforeEach(() => {
  openForTest(
    projectWith([
      { id: 'a', start: 0, duration: 2 },
      { id: 'b', start: 4, duration: 2 },
    ]),
  );
});

describe('undo', () => {
  it('keeps 201 steps', () => {
    for (let n = 1; n <= 205; n++) rename(`step ${n}`);
    expect(get().past).toHaveLength(201);
    for (let n = 0; n < 202; n++) store.undo();
    expect(get().project.name).toBe('step 4');
  });

  it('records nothing for a change that changes nothing', () => {
    const before = get();
    edit((draft) => {
      draft.name = 'Test';
      delete draft.assets.gone;
    });
    store.updateClip('gone', { start: 1 });
    store.updateClip('a', { transform: { ...get().project.clips.a!.transform } });
    expect(get()).toBe(before);
  });

  it('reads clips as they are, and takes others in their place only', () => {
    edit((draft) => {
      expect(draft.clips).toBe(get().project.clips);
      draft.clips = withClips(draft.clips, [{ ...draft.clips.a!, name: 'other' }]);
      expect(() => {
        // @ts-expect-error: the compiler says so too.
        draft.clips.a!.transform.x = 1;
      }).toThrow();
    });
    expect(get().project.clips.a).toMatchObject({ name: 'other', transform: { x: 0 } });
  });

  it('brings a sequence back as it was left', () => {
    const first = get().project.seqId;
    store.newSequence();
    rename('in the second');
    store.openSequence(first);
    store.select(['a']);
    set({ playhead: 3 });
    rename('in the first');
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
    expect(get().project).toBe(dragged);
    store.undo();
    expect(get().project).toBe(project);
  });

  it('goes on with the last step, unless another came after it', () => {
    const { project } = get();
    let step: Project | null = null;
    const type = (name: string) => {
      step = store.inOneStep(() => rename(name), step);
      return get().past.length;
    };
    expect([type('x'), type('y'), type('Test')]).toEqual([1, 1, 0]);
    expect(get().project).toBe(project);
    rename('other');
    expect([type('z'), type('zz')]).toEqual([2, 2]);
  });

  it('takes back what was imported since, and says so; what comes after it stays', () => {
    const come = (id: string) => edit((draft) => Object.assign(draft.assets, { [id]: asset({ id }) }), false);
    const media = () => Object.keys(get().project.assets).sort().join(' ');
    const gone = () => store.undoneImports(get()).map(({ id }) => id);
    come('first');
    rename('older');
    rename('undone');
    come('early');
    store.undo();
    expect([media(), gone()]).toEqual(['first', ['early']]);
    come('late');
    store.undo();
    expect([media(), gone()]).toEqual(['first late', ['early']]);
    store.redo();
    store.redo();
    expect([media(), gone()]).toEqual(['early first late', []]);
  });

  it('is redone until the next recorded step, and keeps only clips that exist selected', () => {
    store.select(['b']);
    store.deleteSelection();
    store.undo();
    store.select(['a', 'b']);
    rename('quiet', false);
    store.redo();
    expect(get().selection).toEqual(['a']);
    store.undo();
    rename('loud');
    expect(get().future).toEqual([]);
  });
});

describe('a press', () => {
  /** One event of a press that has begun. */
  const move = (name: string) => store.duringGesture(() => rename(name));
  const arrive = () => store.patchAsset('film', { thumb: 'thumb.jpg' });

  beforeEach(() => {
    set({ project: { ...get().project, assets: { film: asset({ id: 'film' }) } } });
    rename('older');
    rename('undone');
    store.undo();
    store.duringGesture(store.beginGesture);
    move('pressed');
  });

  it('ends as a step of its own before anything else changes the project', () => {
    rename('key');
    expect(get()).toMatchObject({ gesture: null, project: { name: 'key' }, future: [] });
    expect(get().past.map(({ name }) => name)).toEqual(['Test', 'older', 'pressed']);
  });

  it('is taken back by undo, and nothing else is', () => {
    const { past, future } = get();
    store.undo();
    expect(get()).toMatchObject({ gesture: null, project: { name: 'older' }, past, future });
    store.redo();
    expect(get().project.name).toBe('undone');
  });

  it('goes on when something arrives, which stays whether it is taken back or not', () => {
    store.duringGesture(() => store.updateClip('a', { start: 1 }));
    arrive();
    store.updateClip('a', { name: 'heard' }, false);
    move('on');
    expect(get().gesture).not.toBeNull();
    store.undo();
    expect(get().project).toMatchObject({ name: 'older', assets: { film: { thumb: 'thumb.jpg' } } });
    expect(get().project.clips.a).toMatchObject({ name: 'heard', start: 0 });

    store.duringGesture(store.beginGesture);
    arrive();
    store.endGesture();
    expect(get().past).toHaveLength(1);
  });

  it('ends when another sequence is shown', () => {
    const first = get().project.seqId;
    const second = store.duplicateSequence(first)!;
    store.duringGesture(store.beginGesture);
    move('again');
    store.openSequence(second);
    expect(get()).toMatchObject({ gesture: null, project: { seqId: second, name: 'again' } });
    store.undo();
    expect(get().project).toMatchObject({ seqId: first, name: 'pressed' });
  });
});
