/*
 * Runs the chroma key and grade actions on a store that is refilled before each test with a video,
 * a sound and a text clip. Both tests are chains of steps: keyframes and nodes made by earlier
 * calls are what later ones change or remove, so the order counts.
 */
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { defaultGrade, newColorLayer, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([
    { id: 'film', start: 1, duration: 4, offset: 2 },
    { id: 'song', start: 2, duration: 10, offset: 1, kind: 'audio', trackId: 'sound' },
    { id: 'title', start: 2, duration: 1, kind: 'text', trackId: 'front', text: DEFAULT_TEXT },
  ]);
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 2 });
});

const clip = (id = 'film') => get().project.clips[id]!;

test('a chroma key begins with the usual one, and takes its keyframes and tools with it', () => {
  store.setChroma('film', { color: '#102030' });
  expect(clip().chroma).toEqual({ ...DEFAULT_CHROMA, color: '#102030' });
  store.toggleKey('film', 'chroma.soft');
  // A keyframe outside `chroma.` has to outlive the removal below, which empties only the paths
  // with that prefix.
  store.toggleKey('film', 'x');
  store.setChroma('film', { soft: 0.9 });
  expect(clip().keys!['chroma.soft']).toMatchObject([{ v: 0.9 }]);
  set({ chromaView: true, pickingChroma: true });
  store.setChroma('film', null);
  expect(Object.keys(clip().keys!)).toEqual(['x']);
  expect([clip().chroma, get().chromaView, get().pickingChroma]).toEqual([undefined, false, false]);
  // Text isn't footage, so the patch that would give a video the default key is ignored.
  store.setChroma('title', {});
  expect(clip('title').chroma).toBeUndefined();
});

test('a keyed colour changes at the playhead, and a node only while it is there', () => {
  store.updateColor('film', (grade) => {
    grade.exposure = 0.1;
    grade.layers = [newColorLayer('node', '')];
  });
  store.toggleKey('film', 'grade.exposure');
  store.updateColor('film', (grade) => Object.assign(grade, { exposure: 0.5, contrast: 0.2 }));
  // Exposure has keyframes, so its plain value stays 0.1 and the 0.5 lands at clip time 3: offset
  // 2, plus playhead 2, less start 1. Contrast has none and changes directly.
  expect(clip().color).toMatchObject({ exposure: 0.1, contrast: 0.2 });
  expect(clip().keys!['grade.exposure']).toMatchObject([{ t: 3, v: 0.5 }]);

  // Compared by identity below: a missing node, a whole video without a grade and a sound must
  // leave the very same project object.
  const { project } = get();
  const rename = (id: string, layer: string) =>
    store.updateColorLayer(id, layer, (node) => Object.assign(node, { name: 'Sky' }));
  rename('film', 'gone');
  rename(WHOLE_VIDEO, 'node');
  store.updateColor('song', (grade) => Object.assign(grade, { fade: 1 }));
  expect(get().project).toBe(project);
  rename('film', 'node');
  expect(clip().color?.layers).toMatchObject([{ name: 'Sky' }]);
  store.updateColor(WHOLE_VIDEO, (grade) => Object.assign(grade, { fade: 1 }));
  expect(get().project.grade).toEqual({ ...defaultGrade(), fade: 1 });
});
