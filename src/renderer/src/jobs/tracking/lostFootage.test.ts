/*
 * Checks what becomes of clips that were tied to a film once that film is gone from the timeline.
 * Each case opens a film with something tied to it, starts `keepUntiedInPlace`, removes the film
 * through the store, and waits a moment before it looks. The clip has to end up untied with plain
 * values that show it where it was seen at the playhead.
 */
import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { PLACEMENT_STEPS, placed } from '#shared/motion/clipTime.ts';
import { DEFAULT_TRANSFORM } from '#shared/project.ts';
import { loadTestTrack } from '#window/engine/loaded/testTracks.ts';
import { placeByTracks } from '#window/engine/tracking/placementSteps.ts';
import * as store from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { keepUntiedInPlace, useLostFootage } from './lostFootage.ts';

const { get, set } = store;
const FACE = 'face@0.500,0.500,0.00';

// At the playhead, 5 seconds, the face is halfway: in the middle across, 0.4 down and 0.3 high.
await loadTestTrack('/walk.json', [
  [0, 0.3, 0.4, 0.1, 0.2, 1],
  [10, 0.7, 0.4, 0.1, 0.4, 1],
]);
if (!PLACEMENT_STEPS.length) placeByTracks();

test.each([
  ['deleted', () => store.deleteSelection()],
  ['nested', () => store.nestSelection()],
])('a title stays where it was seen last when only its talk is %s, which is said and can be undone', async (_, go) => {
  // The reference is in pixels: 216 is 0.2 of 1080, the height of the face at the start.
  const follow = { clipId: 'film', track: FACE, size: true, ref: 216, pending: false };
  const project = projectWith([
    { id: 'film', start: 0, duration: 10, assetId: 'film' },
    {
      id: 'title',
      start: 0,
      duration: 10,
      kind: 'text',
      trackId: 'front',
      transform: { ...DEFAULT_TRANSFORM, x: 100 },
      follow,
    },
    { id: 'logo', start: 0, duration: 10, kind: 'text', trackId: 'front', behind: { target: 'film' } },
  ]);
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  project.assets.film = asset({ id: 'film', tracks: { [FACE]: { path: '/walk.json', start: 0, end: 10 } } });
  // Only the film is selected, so the title and logo outlive both the deletion and the nesting.
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 5, selection: ['film'] });
  keepUntiedInPlace();
  const seen = () => placed(get().project, get().project.clips.title!, 5);
  const before = seen();
  // The face is 324 pixels high now, 1.5 times the reference. The offset of 100 grows along with
  // the title, to 150.
  expect([before.x, before.scale]).toEqual([expect.closeTo(150), expect.closeTo(1.5)]);

  // A timer fires after all queued microtasks, so work put off until after an edit has had its
  // turn.
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  go();
  await settled();
  expect(get().project.clips.title!.follow).toBeFalsy();
  expect(seen()).toMatchObject({ x: 150, y: Math.round(before.y), scale: expect.closeTo(1.5) });
  // The logo was behind the person: it is told of as what is across them now.
  expect(useLostFootage.getState()).toMatchObject({ clips: [{ id: 'title' }], inFront: [{ id: 'logo' }] });
  store.undo();
  await settled();
  // One undo has to bring back the link and the old offset together, and waiting first shows that
  // the title isn't untied again.
  expect(get().project.clips.title).toMatchObject({ follow, transform: { x: 100, scale: 1 } });
  store.redo();
  await settled();
  expect(seen().x).toBe(150);
});

test('a picture lies flat where the surface was that it stuck to', async () => {
  const QUAD = 'quad@0.500,0.500,0.750,0.500,0.750,0.750,0.500,0.750,0.00';
  // The row ends with the four corners. Its box is centred on 0.6, unlike the corners, so the
  // result shows which of them counts.
  await loadTestTrack('/sign.json', [[0, 0.6, 0.6, 0.2, 0.2, 1, 0.5, 0.5, 0.75, 0.5, 0.75, 0.75, 0.5, 0.75]]);
  const pin = { footage: 'film', track: QUAD, fixes: [] };
  const project = projectWith([
    { id: 'film', start: 0, duration: 10, assetId: 'film' },
    { id: 'photo', kind: 'image', start: 0, duration: 10, assetId: 'film', trackId: 'front', pin },
  ]);
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  project.assets.film = asset({ id: 'film', tracks: { [QUAD]: { path: '/sign.json', start: 0, end: 10 } } });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 5, selection: ['film'] });
  keepUntiedInPlace();
  store.deleteSelection();
  await new Promise((resolve) => setTimeout(resolve));
  // The corners centre on 0.625, which is 0.125 from the middle: 240 of 1920 pixels and 135 of
  // 1080. They span a quarter of the picture each way, hence 0.25.
  expect(get().project.clips.photo!.transform).toMatchObject({
    x: 240,
    y: 135,
    scale: 0.25,
    scaleW: 0.25,
    rotation: 0,
  });
});
