import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { newMatte } from '#shared/tracking/mattes.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const strokes = () => get().project.clips.cut?.cutFix;

beforeEach(() => {
  const image = { kind: 'image', start: 0, duration: 2 } as const;
  const project = projectWith([
    { id: 'cut', ...image, cutout: newMatte('subject') },
    { id: 'whole', ...image },
  ]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playing: true, pickingObject: 'cutout' });
});

it('a stroke is undone whole, and later ones don’t change it', () => {
  store.setCutBrush({ clipId: 'cut' });
  expect([get().playing, get().pickingObject]).toEqual([false, null]);
  store.beginCutStroke('cut', 0.1, 0.2);
  store.extendCutStroke('cut', 0.3, 0.4);
  const first = strokes()![0]!;
  const points = [
    [0.1, 0.2],
    [0.3, 0.4],
  ];
  expect(first).toEqual({ mode: 'add', size: 0.06, soft: 0.4, points });

  store.setCutBrush({ mode: 'erase', size: 0.1 });
  store.beginCutStroke('cut', 0.5, 0.5);
  store.extendCutStroke('cut', 0.6, 0.5);
  expect(strokes()).toHaveLength(2);
  // Only what has changed is painted again.
  expect(strokes()![0]).toBe(first);
  store.undo();
  expect(strokes()).toEqual([first]);
  store.clearCutFix('cut');
  expect(strokes()).toBeUndefined();
});

it('the brush paints only on the clip that it was taken up for, and only on a cut-out', () => {
  const { project } = get();
  store.setCutBrush({ mode: 'erase' });
  expect(get().cutBrush).toBeNull();
  store.beginCutStroke('cut', 0, 0);
  store.setCutBrush({ clipId: 'whole' });
  store.beginCutStroke('whole', 0, 0);
  store.beginCutStroke('cut', 0, 0);
  expect(get().project).toBe(project);
});
