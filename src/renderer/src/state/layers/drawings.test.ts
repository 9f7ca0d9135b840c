import '../testing.ts';
import { beforeEach, expect, it, test } from 'vitest';
import { DEFAULT_BRUSH } from '#shared/layers/drawing.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const strokes = (id: string) => get().project.clips[id]!.drawing!.strokes;

beforeEach(() => {
  set({ ...store.CLIP_STATE, project: projectWith([]), past: [], future: [], gesture: null, playhead: 0, lang: 'en' });
  set({ brush: DEFAULT_BRUSH });
});

it('a new drawing is drawn on at once, and picking another clip ends that', () => {
  set({ playing: true });
  const id = store.addDrawingClip();
  expect(get()).toMatchObject({ drawMode: id, playing: false });
  expect(get().project.clips[id]).toMatchObject({ name: 'Drawing', duration: 5, drawing: { strokes: [] } });
  store.select([]);
  expect(get().drawMode).toBeNull();
});

test('a stroke is one undo step, however long it is, and keeps the brush it was begun with', () => {
  const id = store.addDrawingClip();
  store.setBrush({ color: '#ff0000' });
  store.beginStroke(id, 0.1, 0.2, 0.5);
  store.extendStroke(id, 0.2, 0.2, 0.3, 0.6);
  store.extendStroke(id, 0.3, 0.2, 0.25, 0.7);
  store.setBrush({ color: '#00ff00' });
  const points = [
    [0.1, 0.2, 0, 0.5],
    [0.2, 0.2, 0.3, 0.6],
    [0.3, 0.2, 0.3, 0.7],
  ];
  expect(strokes(id)).toEqual([{ ...DEFAULT_BRUSH, color: '#ff0000', points }]);
  store.undo();
  expect(strokes(id)).toEqual([]);
  store.redo();
  expect(strokes(id)[0]!.points).toEqual(points);
});

test('strokes are taken back one by one, or all at once', () => {
  const id = store.addDrawingClip();
  for (const x of [0.1, 0.2, 0.3]) store.beginStroke(id, x, 0, 1);
  store.undoStroke(id);
  expect(strokes(id).map(({ points }) => points[0]![0])).toEqual([0.1, 0.2]);
  store.clearDrawing(id);
  expect(strokes(id)).toEqual([]);
});

test('a drawing that was cut is drawn on in all its parts', () => {
  const id = store.addDrawingClip();
  store.cutTimeRanges([{ start: 2, end: 3 }]);
  const [first, second] = Object.keys(get().project.clips);
  store.beginStroke(second!, 0.1, 0.2, 0.5);
  store.extendStroke(second!, 0.2, 0.2, 0.3, 0.6);
  store.updateDrawing(second!, { speed: 2 });
  expect(first).toBe(id);
  expect(strokes(id)[0]!.points).toHaveLength(2);
  expect(get().project.clips[second!]!.drawing).toEqual(get().project.clips[id]!.drawing);
});

test('a drawing lasts until all of it is drawn, unless a hand has cut it short', () => {
  const id = store.addDrawingClip();
  const drawFor = (seconds: number) => {
    store.beginStroke(id, 0.1, 0.2, 0.5);
    store.extendStroke(id, 0.2, 0.2, seconds, 0.6);
  };
  const length = () => get().project.clips[id]!.duration;
  drawFor(3);
  expect(length()).toBe(5);
  drawFor(4);
  expect(length()).toBeCloseTo(3 + 0.12 + 4 + 1, 1);
  store.updateDrawing(id, { speed: 0.5 });
  expect(length()).toBeCloseTo(2 * (3 + 0.12 + 4) + 1, 1);
  store.undo();
  expect(length()).toBeCloseTo(8.12, 1);
  store.updateClip(id, { duration: 2 });
  drawFor(1);
  expect(length()).toBe(2);
});
