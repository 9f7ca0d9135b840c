/*
 * Checks how layers go behind the person of a video, how rings of words and flashes are set, and
 * how links to a video survive its deletion. The store is reset before each test to a film from 1
 * to 5 seconds, a song from 2 to 12 and a title from 2 to 3. Setting a ring also puts the text
 * behind the video under it, which in turn may move it to a lower track, so one call can change
 * several things in a single undo step.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { DEFAULT_RING, flashOn } from '#shared/layers/person.ts';
import { activeVisual, withClips } from '#shared/motion/clipTime.ts';
import { type Clip, DEFAULT_TRANSFORM, newClip, newTrack } from '#shared/project.ts';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';
import { measureLayersBy } from './frameChange.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([
    { id: 'film', start: 1, duration: 4, offset: 2 },
    { id: 'song', start: 2, duration: 10, offset: 1, kind: 'audio', trackId: 'sound' },
    { id: 'title', start: 2, duration: 1, kind: 'text', trackId: 'front', text: DEFAULT_TEXT },
  ]);
  // The first track is the topmost one, so the title lies over the film and finds it as the video
  // under it.
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 2 });
});

const clip = (id = 'film') => get().project.clips[id]!;

test('words round a person go behind them, and in front again they lose the ring', () => {
  store.setRing('title', { size: 0.4 });
  // The default text is read from right to left, which turns the sign of the ring's speed.
  expect(clip('title')).toMatchObject({
    behind: { target: 'film' },
    ring: { ...DEFAULT_RING, size: 0.4, speed: -DEFAULT_RING.speed },
  });
  store.setRing('title', null);
  expect(clip('title')).toMatchObject({ behind: { target: 'film' } });
  store.setRing('title', {});
  // The items are evaluated in order, so both fields are read after setBehind has run. Going in
  // front deletes the ring too, while removing the ring above left the layer behind the film.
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

test('what goes behind a person goes under the captions and cards too, which stay in front, but not under its own panel', () => {
  onTestFinished(() => measureLayersBy(() => ({ width: 0, height: 0 })));
  // Layers now measure 400 by 100, so at full scale two of them at the same x overlap only if
  // their y differs by less than 100. That keeps the price, at 400, clear of the title.
  measureLayersBy(() => ({ width: 400, height: 100 }));
  const layer = (id: string, y: number, more: Partial<Clip> = {}) =>
    newClip({
      ...{ kind: 'text', name: id, trackId: id, start: 1, duration: 4, transform: { ...DEFAULT_TRANSFORM, y } },
      ...more,
      id,
    });
  const others = [
    layer('lines', 0, { caption: defaultCaption('plain', []) }),
    layer('price', 400),
    layer('panel', 0, { start: 3, duration: 2 }),
  ];
  const { project } = get();
  const title = clip('title');
  const [front, ...below] = project.tracks;
  const tracks = [front!, ...others.map(({ id }) => ({ ...newTrack('visual'), id })), ...below];
  const fromBack = (t: number) => activeVisual(get().project, t).map(({ id }) => id);

  // From 2 to 3 the title doesn't meet the panel, which begins at 3, and can take the free time on
  // its track. From 3.5 it does: the overlap stops the search there, and a new track is put in
  // between price and panel. The captions overlap the title as well but never stop it.
  for (const [start, order] of [
    [2, ['film', 'title', 'price', 'lines']],
    [3.5, ['film', 'panel', 'title', 'price', 'lines']],
  ] as const) {
    const film = { ...project, tracks, clips: withClips(project.clips, [...others, { ...title, start }]) };
    set({ project: film, past: [] });
    store.setRing('title', {});
    expect(fromBack(start)).toEqual(order);
    store.undo();
    // Being the very same object shows that ring, link and move were undone in one step.
    expect(get().project).toBe(film);
    // A layer on a locked track stays where it is.
    set({ project: { ...film, tracks: tracks.with(0, { ...front!, locked: true }) } });
    store.setBehind('title', 'film');
    expect(fromBack(start).at(-1)).toBe('title');
  }
});

/** The frames of the timeline on which a flash begins. */
function flashes(): number[] {
  const on = (frame: number) => flashOn(clip(), frame / 30, 30);
  // 200 frames at 30 a second reach past the film's end at frame 150, so a flash that is wrongly
  // put there would show up.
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
  // The film is active from 1 up to but not including 5, so 5 and 0.9 are refused. The second 2
  // returns true, but equal times are merged into one flash.
  const added = [2.5, 2, 2, 5, 0.9].map((playhead) => {
    set({ playhead });
    return store.addFlashAtPlayhead('film');
  });
  expect([added, flashes()]).toEqual([
    [true, true, true, false, false],
    [60, 75],
  ]);

  // A beat at second s of the song is heard at 2 + (s - 1). So 0.5 falls before the song and 20
  // after it, 4 lands on the film's end at 5 and is left out, and 1.51 goes to 2.51, whose nearest
  // frame is 75.
  const beats = { times: [0.5, 1.51, 2, 3, 4, 20], strong: [1.51, 4], bpm: 120, show: 'all' as const };
  // Without beats the flashes from above stay; with them, the next call replaces the whole list.
  expect(store.flashOnBeats('film', 'all')).toBe(0);
  store.updateClip('song', { beats });
  expect([store.flashOnBeats('film', 'all'), flashes()]).toEqual([3, [75, 90, 120]]);
  expect([store.flashOnBeats('film', 'strong'), flashes()]).toEqual([1, [75]]);
  store.setFlash('film', null);
  expect(clip().flash).toBeUndefined();
});

test('a layer whose person is deleted goes behind that of the video that closes up under it', () => {
  const { project } = get();
  const later = { ...clip(), id: 'later', start: 5 };
  set({ project: { ...project, clips: { ...project.clips, later } }, selection: ['film'] });
  store.setBehind('title', 'film');
  store.deleteSelection();
  // The gap closes, so the later clip moves from 5 to 1 and lies under the title, which takes it
  // as its new target.
  expect([clip('later').start, clip('title').behind]).toEqual([1, { target: 'later' }]);
  store.select(['later']);
  store.deleteSelection();
  // With no video left under the title, the link itself is removed.
  expect(clip('title').behind).toBeUndefined();
});

test('a name that follows a face goes on with the next piece of its talk when the one under it is deleted', () => {
  const film = { ...clip(), assetId: 'talk' };
  set({ project: { ...get().project, clips: { ...get().project.clips, film } } });
  store.splitAtPlayhead(false, 4, 'film');
  const next = get().selection[0]!;
  const { project } = get();
  const follow = { clipId: 'film', track: 'face@0.500,0.500,0.00', size: false, ref: 0, pending: false };
  set({ project: { ...project, clips: { ...project.clips, title: { ...clip('title'), start: 1, follow } } } });
  store.select(['film']);
  store.deleteSelection();
  // Only the clip's id changes in the link; the followed track and the other settings are kept.
  expect([clip(next).start, clip('title').follow]).toEqual([1, { ...follow, clipId: next }]);
});
