import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { buildAudioList } from '#shared/sound/audioList.ts';
import { trackClips } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { openThreeClips, openWithFilm, trackLayout } from '../testTimeline.ts';

const { get } = store;

beforeEach(openThreeClips);

it('leaves the sound of a video that is switched off unheard when it is taken out', () => {
  store.addAssetClip('film', { time: 20 });
  store.toggleDisabled();
  store.toggleDetachAudio();
  expect(trackLayout(1)).toBe('20-30@0');
  expect(buildAudioList(get().project)).toEqual([]);
});

it('takes a video’s sound out and back', () => {
  const id = store.addAssetClip('film', { time: 20 })!;
  store.toggleDetachAudio();
  expect(trackLayout(1)).toBe('20-30@0');
  expect(get().project.clips[id]?.detached).toBe(true);
  // Closing the gap before it would part it from its picture.
  expect(store.closeGapAt(get().project.tracks[1]!.id, 5)).toBe(false);
  store.toggleDetachAudio();
  expect(trackLayout(1)).toBe('');
  expect(get().project.clips[id]?.detached).toBe(false);
});

it.each([
  ['the first part of a video', 0, 0],
  ['the last part of a video', 0, 1],
  ['the video of a sound', 1, 0],
])('puts a sound back once, into %s that was cut by itself', (_, cut, part) => {
  store.addAssetClip('film', { time: 20 });
  store.toggleDetachAudio();
  const on = (track: number) => trackClips(get().project, get().project.tracks[track]!.id).filter((c) => c.start >= 20);
  store.select([on(cut)[0]!.id]);
  store.splitAtPlayhead(false, 24);
  store.select([on(0)[part]!.id]);
  store.toggleDetachAudio();
  expect(on(1)).toEqual([]);
  expect(on(0).some(({ detached }) => detached)).toBe(false);
});

it('leaves copies of a video and of its sound as they are when the sound is put back', () => {
  const video = store.addAssetClip('film', { time: 20 })!;
  store.toggleDetachAudio();
  const sound = Object.values(get().project.clips).find(({ linkedTo }) => linkedTo === video)!;
  store.seek(20);
  const [silent = '', louder = ''] = [video, sound.id].map((id) => {
    store.select([id]);
    store.copySelection();
    store.paste();
    return get().selection[0];
  });
  store.select([video]);
  store.toggleDetachAudio();
  const { clips } = get().project;
  expect([clips[video]!.detached, clips[sound.id]]).toEqual([false, undefined]);
  expect(clips[silent]?.detached).toBe(true);
  expect(clips[louder]).toBeDefined();
});

it('what is picked is there', () => {
  openWithFilm([{ id: 'a', start: 0, duration: 4, assetId: 'film' }]);
  store.select(['a']);
  store.toggleDetachAudio();
  store.selectAll();
  store.toggleDetachAudio();
  expect(get().selection).toEqual(['a']);
});
