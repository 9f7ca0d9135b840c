import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { addRefs, get, pickFromRef, removeRef, set, showRef, useRefs } = store;

beforeEach(() => set({ project: projectWith([]), past: [], gesture: null }));

test('a picture is one reference, however often it is added; other files are none', () => {
  const { project } = get();
  expect(addRefs(['/a/film.mp4', '/a/notes.txt'])).toEqual([]);
  expect(get().project).toBe(project);

  const [poster, still] = addRefs(['/a/Poster.final.JPG', '/a/notes.txt', '/a/still.png', '/a/Poster.final.JPG']);
  expect(addRefs(['/a/still.png', '/a/Poster.final.JPG'])).toEqual([still, poster]);
  expect(get().project.refs).toEqual([
    { id: poster, path: '/a/Poster.final.JPG', name: 'Poster.final' },
    { id: still, path: '/a/still.png', name: 'still' },
  ]);
  addRefs(['C:\\refs\\Sea.png']);
  expect(get().project.refs?.at(-1)?.name).toBe('Sea');
  expect(get().past).toEqual([]);
});

test('a colour is picked only from a reference that is shown, and removing it ends that', () => {
  pickFromRef(true);
  expect(useRefs.getState().picking).toBe(false);
  const [id = ''] = addRefs(['/a/still.png']);
  showRef(id, 'split');
  pickFromRef(true);
  expect(useRefs.getState()).toMatchObject({ show: id, mode: 'split', picking: true });
  removeRef(id);
  expect(useRefs.getState()).toMatchObject({ show: null, picking: false });
  expect(get().project.refs).toEqual([]);
});
