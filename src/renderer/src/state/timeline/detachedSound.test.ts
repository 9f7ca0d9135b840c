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

it.each([
  ['both were cut', true, () => store.deleteSelection()],
  ['only the video was cut', false, () => store.deleteSelection()],
  ['all gaps close', false, () => store.deleteSelection(true, false)],
])('a deleted sentence isn’t heard over the next one: %s', (_, all, remove) => {
  openWithFilm([{ id: 'a', start: 0, duration: 10, assetId: 'film' }]);
  store.select(['a']);
  store.toggleDetachAudio();
  for (const t of [6, 4, 2]) store.splitAtPlayhead(all, t, all ? undefined : 'a');
  const second = trackClips(get().project, get().project.tracks[0]!.id)[1]!;
  store.select([second.id]);
  const before = get().project;
  remove();
  expect(trackLayout(0)).toBe('0-2@0 2-4@4 4-8@6');
  expect(trackLayout(1)).toBe(all ? '0-2@0 2-4@4 4-8@6' : '0-2@0 2-8@4');
  store.undo();
  expect(get().project).toBe(before);
  // Where the gap stays, nothing else is said then.
  store.deleteSelection(false, false);
  expect(trackLayout(1)).toBe(all ? '0-2@0 2-4@2 4-6@4 6-10@6' : '0-10@0');
  store.undo();
  store.select([second.id, ...trackClips(get().project, get().project.tracks[1]!.id).map(({ id }) => id)]);
  remove();
  expect(trackLayout(1)).toBe('');
});

it('a sentence that is cut out and put elsewhere is heard there', () => {
  openWithFilm([{ id: 'a', start: 0, duration: 10, assetId: 'film' }]);
  store.select(['a']);
  store.toggleDetachAudio();
  for (const t of [6, 4]) store.splitAtPlayhead(false, t, 'a');
  store.select([trackClips(get().project, get().project.tracks[0]!.id)[1]!.id]);
  const { length } = get().past;
  store.cutSelection();
  expect(get().past).toHaveLength(length + 1);
  expect([trackLayout(0), trackLayout(1)]).toEqual(['0-4@0 4-8@6', '0-4@0 4-8@6']);
  store.seek(8);
  store.paste();
  expect([trackLayout(0), trackLayout(1)]).toEqual(['0-4@0 4-8@6 8-10@4', '0-4@0 4-8@6 8-10@4']);
});

it('trimming a part of a video to the playhead leaves the sound of the others', () => {
  openWithFilm([{ id: 'a', start: 0, duration: 10, assetId: 'film' }]);
  store.select(['a']);
  store.toggleDetachAudio();
  store.splitAtPlayhead(false, 4, 'a');
  store.seek(3);
  store.trimToPlayhead('right');
  expect(trackLayout(1)).toBe('0-3@0 3-9@4');
  store.seek(1);
  store.selectAll();
  store.trimToPlayhead('left');
  expect([trackLayout(0), trackLayout(1)]).toEqual(['0-2@1 2-8@4', '0-2@1 2-8@4']);
});
