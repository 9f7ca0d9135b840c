import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { defaultGrade, newColorLayer, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { DEFAULT_RING, flashOn } from '#shared/color/occlusion.ts';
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
  store.toggleKey('film', 'x');
  set({ chromaView: true, pickingChroma: true });
  store.setChroma('film', null);
  expect(Object.keys(clip().keys!)).toEqual(['x']);
  expect([clip().chroma, get().chromaView, get().pickingChroma]).toEqual([undefined, false, false]);
  store.setChroma('title', {});
  expect(clip('title').chroma).toBeUndefined();
});

test('words round a person go behind them, and in front again they lose the ring', () => {
  store.setRing('title', { size: 0.4 });
  expect(clip('title')).toMatchObject({
    behind: { target: 'film' },
    ring: { ...DEFAULT_RING, size: 0.4, speed: -DEFAULT_RING.speed },
  });
  store.setRing('title', null);
  expect(clip('title')).toMatchObject({ behind: { target: 'film' } });
  store.setRing('title', {});
  expect([store.setBehind('title', null), clip('title').behind, clip('title').ring]).toEqual([
    null,
    undefined,
    undefined,
  ]);
  expect([store.setBehind('title', 'auto'), store.setBehind('film', 'auto'), store.setBehind('gone', 'auto')]).toEqual([
    'film',
    null,
    null,
  ]);
});

/** The frames of the timeline on which a flash begins. */
function flashes(): number[] {
  const on = (frame: number) => flashOn(clip(), frame / 30, 30);
  return Array.from({ length: 200 }, (_, frame) => frame).filter((frame) => on(frame) && !on(frame - 1));
}

const ramp = [
  { x: 0, v: 1 },
  { x: 1, v: 2 },
];

test.each([
  ['at one speed', {}],
  ['while its speed changes', { ramp, speed: 1.5 }],
])('a clip flashes where the playhead was, or on the beats over it, %s', (_, change) => {
  store.updateClip('film', change);
  const added = [2.5, 2, 2, 5, 0.9].map((playhead) => {
    set({ playhead });
    return store.addFlashAtPlayhead('film');
  });
  expect([added, flashes()]).toEqual([
    [true, true, true, false, false],
    [60, 75],
  ]);

  const beats = { times: [0.5, 1.51, 2, 3, 4, 20], strong: [1.51, 4], bpm: 120, show: 'all' as const };
  expect(store.flashOnBeats('film', 'all')).toBe(0);
  store.updateClip('song', { beats });
  expect([store.flashOnBeats('film', 'all'), flashes()]).toEqual([3, [75, 90, 120]]);
  expect([store.flashOnBeats('film', 'strong'), flashes()]).toEqual([1, [75]]);
  store.setFlash('film', null);
  expect(clip().flash).toBeUndefined();
});

test('a keyed colour changes at the playhead, and a node only while it is there', () => {
  store.updateColor('film', (grade) => {
    grade.exposure = 0.1;
    grade.layers = [newColorLayer('node', '')];
  });
  store.toggleKey('film', 'grade.exposure');
  store.updateColor('film', (grade) => Object.assign(grade, { exposure: 0.5, contrast: 0.2 }));
  expect(clip().color).toMatchObject({ exposure: 0.1, contrast: 0.2 });
  expect(clip().keys!['grade.exposure']).toMatchObject([{ t: 3, v: 0.5 }]);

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
