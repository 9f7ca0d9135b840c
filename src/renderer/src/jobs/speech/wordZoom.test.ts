import '#window/state/testing.ts';
import { beforeEach, expect, it } from 'vitest';
import type { HeardWord } from '#shared/media.ts';
import { keyedTransform } from '#shared/motion/keyframes.ts';
import { trackName } from '#shared/tracking/motionTrack.ts';
import { loadTestTrack } from '#window/engine/loaded/testTracks.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import {
  applyWordZoom,
  autoZoomWords,
  clipWords,
  loadClipWords,
  prepareWordZoom,
  removeWordZoom,
  useWordZoom,
  zoomSettings,
} from './wordZoom.ts';

const { get, set } = store;

const clip = () => get().project.clips.talk!;
const sizes = (...times: number[]) => times.map((t) => Math.round(keyedTransform(clip(), t).scale * 1000) / 1000);
const sounds = () => Object.values(get().project.clips).filter(({ kind }) => kind === 'audio');

/** Shows seconds 4 to 14 of its file from second 20 on. The face is up on the right. */
beforeEach(async () => {
  const project = projectWith([{ id: 'talk', start: 20, duration: 10, offset: 4, assetId: 'film' }]);
  const face = trackName({ mode: 'face', x: 0.5, y: 0.4, t: 9 });
  await loadTestTrack('/face', [[0, 0.7, 0.3, 0.1, 0.1, 1]]);
  project.assets.film = asset({ id: 'film', duration: 30, tracks: { [face]: { path: '/face', start: 0, end: 30 } } });
  project.assets.punch = asset({ id: 'punch', path: '/sfx', kind: 'audio', duration: 2 });
  host.writeSfx = async () => '/sfx';
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
});

it('comes closer on the face, which stays where it is', async () => {
  const done = applyWordZoom('talk', [{ t: 23, text: 'now' }]);
  expect(useWordZoom.getState().busy.talk).toBe('face');
  expect(await done).toEqual({ spans: 1, face: true });
  expect(useWordZoom.getState().busy.talk).toBeUndefined();
  expect(sizes(20, 22.9, 23, 23.6, 24, 29)).toEqual([1, 1, 1.2, 1.2, 1, 1]);
  const { x, y } = keyedTransform(clip(), 23.3);
  expect([x, y].map(Math.round)).toEqual([-77, 43]);
  expect(get().past).toHaveLength(1);
});

it('goes by any track of the file in which the face is seen then, and has one made where there is none', async () => {
  const asked: unknown[] = [];
  host.trackStart = async ({ spec }) => {
    asked.push(spec);
    throw new Error('no-face');
  };
  store.updateClip('talk', { offset: 12 });
  expect(await applyWordZoom('talk', [{ t: 23, text: 'now' }])).toEqual({ spans: 1, face: true });
  await loadTestTrack('/lost', [[0, 0.7, 0.3, 0.1, 0.1, 0]]);
  const tracks = { 'face@0.500,0.400,9.00': { path: '/lost', start: 0, end: 30 } };
  store.edit(({ assets }) => Object.assign(assets.film!, { tracks }));
  expect(await applyWordZoom('talk', [{ t: 23, text: 'now' }])).toEqual({ spans: 1, face: false });
  expect(asked).toEqual([{ mode: 'face', x: 0.5, y: 0.5, t: 17 }]);
});

it('takes the face that the frame shows, of two in the recording', async () => {
  const asked: unknown[] = [];
  host.trackStart = async ({ spec }) => {
    asked.push(spec);
    throw new Error('no-face');
  };
  // An upright film shows the left half: whoever is followed already, on the right, isn't in it.
  set({ project: { ...get().project, width: 1080, height: 1920 } });
  store.updateTransform('talk', { scale: 1920 / 607.5, x: 0.25 * 1080 * (1920 / 607.5) });
  expect(await applyWordZoom('talk', [{ t: 23, text: 'now' }])).toEqual({ spans: 1, face: false });
  expect(asked).toEqual([{ mode: 'face', x: expect.closeTo(0.25), y: 0.5, t: 9 }]);

  await loadTestTrack('/left', [[0, 0.3, 0.3, 0.1, 0.1, 1]]);
  const tracks = {
    ...get().project.assets.film!.tracks,
    'face@0.300,0.300,0.00': { path: '/left', start: 0, end: 30 },
  };
  store.edit(({ assets }) => Object.assign(assets.film!, { tracks }));
  expect(await applyWordZoom('talk', [{ t: 23, text: 'now' }])).toEqual({ spans: 1, face: true });
});

it('stays on the face when the clip gets another size', async () => {
  const onFace = () => {
    const { x, y, scale } = keyedTransform(clip(), 23.3);
    return [x + 384 * scale, y - 216 * scale].map(Math.round);
  };
  await applyWordZoom('talk', [{ t: 23, text: 'now' }]);
  expect(onFace()).toEqual([384, -216]);
  const zoomAnew = await prepareWordZoom('talk');
  store.changeThroughout(() => store.updateTransform('talk', { scale: 2 }));
  zoomAnew();
  expect(sizes(22, 23.3)).toEqual([2, 2.4]);
  expect(onFace()).toEqual([768, -432]);
});

it('finds the face of a clip that is mirrored and turned', async () => {
  store.updateTransform('talk', { flipH: true, rotation: 90, x: 100, scale: 0.5 });
  await applyWordZoom('talk', [{ t: 23, text: 'now' }], { amount: 100 });
  // It is seen 108 pixels to the right of the clip's middle and 192 above it, before as after.
  const { x, y, scale } = keyedTransform(clip(), 23.3);
  expect([x + 216 * scale, y - 384 * scale]).toEqual([expect.closeTo(208), expect.closeTo(-192)]);
});

it('takes off its own keyframes and sounds only, wherever the clip is by then', async () => {
  const own = [0, 5, 13].map((t) => ({ t, v: 1 + t / 100, ease: 'linear' as const }));
  store.updateClip('talk', { keys: { scale: own } });
  await applyWordZoom('talk', [{ t: 23, text: 'now' }], { sound: true });
  expect(sounds()).toMatchObject([{ start: 23, duration: 0.9, volume: 0.7 }]);
  store.updateClip('talk', { start: 0, offset: 6, duration: 4, speed: 0.5 });
  removeWordZoom('talk');
  expect(clip().keys).toEqual({ scale: own });
  expect(clip()).not.toHaveProperty('wordZoom');
  expect(sounds()).toEqual([]);
  store.undo();
  expect(sounds()).toHaveLength(1);
});

it('leaves each part of a clip that is cut with the sounds of its own zooms', async () => {
  const starts = () => sounds().map(({ start }) => Math.round(start * 10) / 10);
  const words = [22, 24.8, 27].map((t) => ({ t, text: 'now' }));
  await applyWordZoom('talk', words, { sound: true });
  // The middle one's sound lies across the first cut, and falls into two.
  store.splitAtPlayhead(true, 25);
  store.splitAtPlayhead(true, 26);
  expect(starts().sort()).toEqual([22, 24.8, 25, 27]);
  const last = get().selection.find((id) => get().project.clips[id]!.kind === 'video');
  removeWordZoom(last!);
  expect(starts().sort()).toEqual([22, 24.8, 25]);
  removeWordZoom('talk');
  expect(starts()).toEqual([25]);
});

it.each([
  ['left', [21]],
  ['right', [22]],
] as const)('loses the sounds of the zooms that are trimmed away on the %s', async (side, left) => {
  const words = [22, 27].map((t) => ({ t, text: 'now' }));
  await applyWordZoom('talk', words, { sound: true });
  store.seek(26);
  store.trimToPlayhead(side);
  expect(sounds().map(({ start }) => Math.round(start * 10) / 10)).toEqual(left);
  expect(clip().wordZoom!.sfx).toEqual(sounds().map(({ id }) => id));
  store.undo();
  expect(sounds()).toHaveLength(2);
});

it('has its sounds again when the clip is pulled out to where it was', async () => {
  store.keepSoundsInStep();
  const starts = () => sounds().map(({ start }) => start);
  const words = [22, 27].map((t) => ({ t, text: 'now' }));
  await applyWordZoom('talk', words, { sound: true });
  store.updateClip('talk', { duration: 5 });
  await expect.poll(starts).toEqual([22]);
  store.updateClip('talk', { duration: 10 });
  await expect.poll(starts).toEqual([22, 27]);
  // One that was deleted by hand doesn't come back.
  store.select([sounds()[0]!.id]);
  store.deleteSelection();
  store.updateClip('talk', { start: 0 });
  await new Promise((done) => setTimeout(done, 50));
  expect(starts()).toEqual([7]);
});

it('begins anew from the clip’s own size with another choice of words, and ends without any', async () => {
  await applyWordZoom('talk', [{ t: 23, text: 'now' }], { sound: true, amount: 50 });
  await applyWordZoom('talk', [
    { t: 27, text: 'then' },
    { t: 23.2, text: 'now' },
  ]);
  expect(sizes(23.1, 23.3, 24.5, 27.1)).toEqual([1, 1.5, 1, 1.5]);
  expect(sounds().map(({ start }) => start)).toEqual([expect.closeTo(23.2), 27]);
  expect(clip().wordZoom!.words.map(({ t, text }) => [Math.round(t * 10) / 10, text])).toEqual([
    [7.2, 'now'],
    [11, 'then'],
  ]);
  expect(await applyWordZoom('talk', [])).toEqual({ spans: 0, face: false });
  expect(clip()).not.toHaveProperty('keys');
  expect(sounds()).toEqual([]);
});

it('lands on its words though the clip was moved while the face was looked for', async () => {
  const done = applyWordZoom('talk', [{ t: 23, text: 'now' }]);
  store.updateClip('talk', { start: 0 });
  await done;
  expect(sizes(2.9, 3.1)).toEqual([1, 1.2]);
});

it('lands on all of its words though the clip was cut while the face was looked for', async () => {
  const words = [21, 23, 27].map((t) => ({ t, text: 'now' }));
  const done = applyWordZoom('talk', words, { sound: true });
  store.cutTimeRanges([{ start: 22, end: 24 }]);
  expect(await done).toEqual({ spans: 2, face: true });
  const places = Object.values(get().project.clips).filter(({ kind }) => kind === 'video');
  expect(places.map((part) => keyedTransform(part, part.start + 1.1).scale)).toEqual([1.2, 1]);
  expect(keyedTransform(places[1]!, 25.1).scale).toBe(1.2);
  expect(sounds().map(({ start }) => start)).toEqual([21, 25]);
  store.undo();
  expect(sounds()).toEqual([]);
});

it('hears the words that a clip plays, and has them in place when it moves', async () => {
  const said: HeardWord[] = [1, 6, 8].map((t, i) => ({ text: `w${i}`, t, end: t + 0.3, p: 1 }));
  host.makeWords = async () => ({ ok: true, speech: { language: 'ar', words: said } });
  const starts = () => clipWords(get().project, 'talk', 'ar')?.map(({ start }) => Math.round(start));
  expect(starts()).toBeUndefined();
  expect((await loadClipWords('talk')).words.map(({ text }) => text)).toEqual(['w1', 'w2']);
  expect(starts()).toEqual([22, 24]);
  store.updateClip('talk', { start: 2, offset: 0 });
  expect(starts()).toEqual([3, 8, 10]);
  store.updateClip('talk', { muted: true });
  expect(await loadClipWords('talk')).toEqual({ words: [], problem: 'noWords' });
  store.edit(({ assets }) => {
    assets.film!.hasAudio = false;
  });
  expect((await loadClipWords('talk')).problem).toBe('noSound');
});

it('picks the words worth a zoom, and begins as another version’s zoom can’t', () => {
  const words = 'we sold 300 of them'.split(' ').map((text) => ({ text }));
  expect(autoZoomWords(words)).toEqual([{ text: '300' }]);
  store.updateClip('talk', { wordZoom: JSON.parse('{ "style": "spiral", "amount": 8, "sound": true }') });
  expect(zoomSettings(clip())).toEqual({ style: 'punch', amount: 8, sound: true });
});
