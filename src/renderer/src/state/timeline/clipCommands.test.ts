import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { defaultFrame } from '#shared/layers/photoFrame.ts';
import { fadeGain, withClips } from '#shared/motion/clipTime.ts';
import { volumeAt } from '#shared/motion/keyframes.ts';
import { newClip } from '#shared/project.ts';
import { clipEnd, ensureTrack, mainTrackId, trackClips } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';
import { type EditCase, expectEdit, openForTest, openThreeClips, openWithFilm, trackLayout } from '../testTimeline.ts';

const { edit, get } = store;

beforeEach(openThreeClips);

it.each<EditCase>([
  ['split', () => store.splitAtPlayhead(false, 5), '0-4@0 4-5@0 5-8@1 10-12@0'],
  ['no split at an edge', () => store.splitAtPlayhead(false, 4), '0-4@0 4-8@0 10-12@0'],
  ['no split of others than the named clip', () => store.splitAtPlayhead(false, 5, 'a'), '0-4@0 4-8@0 10-12@0'],
  [
    'the magnet closes the main track after a delete',
    () => {
      store.select(['a', 'b']);
      store.deleteSelection();
    },
    '2-4@0',
  ],
  [
    'a delete that leaves the gap, whatever the magnet does',
    () => {
      store.select(['a']);
      store.deleteSelection(false, false);
    },
    '4-8@0 10-12@0',
  ],
  [
    'trim to the playhead',
    () => {
      store.seek(5);
      store.trimToPlayhead('left');
    },
    '0-4@0 4-7@1 9-11@0',
  ],
])('%s', (_, act, expected) => expectEdit(act, expected));

it('takes the footage for the main track, not a moving background below it', () => {
  store.addUiPieceClip('bg');
  store.select(['a']);
  store.deleteSelection();
  store.seek(2);
  store.trimToPlayhead('left');
  expect(trackLayout()).toBe('0-2@2 4-6@0');
  expect(trackLayout(1)).toBe('0-12@0');
});

it.each<[string, () => void]>([
  ['a split', () => store.splitAtPlayhead(true, 2)],
  ['a cut range', () => store.cutTimeRanges([{ start: 1, end: 2 }])],
])('ties what lies after %s to the piece under it', (_, cut) => {
  const text = (id: string, start: number) => ({ id, start, duration: 1, behind: { target: 'film' } });
  const project = projectWith([{ id: 'film', start: 0, duration: 8, assetId: 'film' }]);
  project.assets.film = asset({ id: 'film' });
  openForTest(project);
  store.select(['film']);
  store.toggleDetachAudio();
  edit((draft) => {
    const trackId = ensureTrack(draft, 'visual', 'top').id;
    const texts = [text('early', 0), text('late', 5)];
    draft.clips = withClips(
      draft.clips,
      texts.map((clip) => newClip({ ...clip, kind: 'text', name: clip.id, trackId })),
    );
  });
  cut();
  const { clips } = get().project;
  const late = clips[clips.late?.behind?.target ?? ''];
  expect(clips.early?.behind?.target).toBe('film');
  expect(late).toMatchObject({ kind: 'video', offset: 2 });
  const sounds = Object.values(clips).filter((clip) => clip.kind === 'audio');
  expect(sounds.map((clip) => [clip.offset, clip.linkedTo])).toEqual([
    [0, 'film'],
    [2, late?.id],
  ]);
});

it.each<[string, () => void]>([
  ['deleted', () => store.deleteSelection()],
  ['cut out of the film', () => store.cutTimeRanges([{ start: 0, end: 3 }])],
])('leaves a follower with the rest of its footage when the part it was tied to is %s', (_, remove) => {
  const follow = { clipId: 'film', track: 'face@0.5,0.5,1', size: false, ref: 0, pending: false };
  const project = projectWith([{ id: 'film', start: 0, duration: 8, assetId: 'film' }]);
  project.assets.film = asset({ id: 'film' });
  openForTest(project);
  edit((draft) => {
    const trackId = ensureTrack(draft, 'visual', 'top').id;
    const title = newClip({ id: 'title', kind: 'text', name: 'title', trackId, start: 2, duration: 4, follow });
    draft.clips = withClips(draft.clips, [title]);
  });
  store.splitAtPlayhead(false, 3, 'film');
  const [rest] = get().selection;
  store.select(['film']);
  remove();
  expect(get().project.clips.title?.follow).toEqual({ ...follow, clipId: rest });
  store.select([rest!]);
  store.deleteSelection();
  expect(get().project.clips.title?.follow).toBeUndefined();
});

it('a clip comes and goes only at its own ends, however often it is split', () => {
  const [into, out] = [
    { id: 'fade', duration: 0.5 },
    { id: 'zoom', duration: 0.5 },
  ];
  openWithFilm([{ id: 'a', start: 0, duration: 6, anim: { in: into, out }, assetId: 'film' }]);
  for (const t of [2, 4]) store.splitAtPlayhead(true, t);
  const parts = Object.values(get().project.clips).sort((a, b) => a.start - b.start);
  expect(parts.map(({ anim }) => [anim?.in?.id, anim?.out?.id])).toEqual([
    ['fade', undefined],
    [undefined, undefined],
    [undefined, 'zoom'],
  ]);
});

it('it comes in as it did when its first part is deleted or cut away, and leaves as it did', () => {
  const [into, out] = [
    { id: 'fade', duration: 0.5 },
    { id: 'zoom', duration: 0.5 },
  ];
  const frame = defaultFrame('tape');
  openWithFilm([{ id: 'a', start: 0, duration: 9, anim: { in: into, out }, frame, assetId: 'film' }]);
  for (const t of [2, 5, 7]) store.splitAtPlayhead(true, t);
  const parts = () => trackClips(get().project, mainTrackId(get().project)!);
  const ends = () => parts().map(({ anim }) => [anim?.in?.id, anim?.out?.id]);
  store.select([parts()[0]!.id, parts()[3]!.id]);
  store.deleteSelection();
  expect(ends()).toEqual([
    ['fade', undefined],
    [undefined, 'zoom'],
  ]);
  store.cutTimeRanges([
    { start: 0, end: 3 },
    { start: 4, end: 4.5 },
  ]);
  expect(ends()).toEqual([
    ['fade', undefined],
    [undefined, 'zoom'],
  ]);
  expect(parts().map((part) => part.frame)).toEqual([frame, frame]);
});

it('a fade goes on over a split as loud as it was', () => {
  openWithFilm([{ id: 'a', start: 0, duration: 6, fadeIn: 2, fadeOut: 4, volume: 0.8, assetId: 'film' }]);
  const times = [0, 0.5, 0.9, 1.1, 1.9, 2.5, 3.1, 4.5, 5.5];
  const levels = () =>
    times.map((t) => {
      const clip = Object.values(get().project.clips).find((one) => one.start <= t && t < clipEnd(one))!;
      return +(volumeAt(clip, t) * fadeGain(clip, t)).toFixed(6);
    });
  const before = levels();
  for (const t of [1, 3, 5]) store.splitAtPlayhead(true, t);
  expect(trackLayout()).toBe('0-1@0 1-3@1 3-5@3 5-6@5');
  expect(levels()).toEqual(before);
});
