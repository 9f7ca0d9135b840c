/*
 * Sets, changes and removes photo frames through the store, and checks that the picture's scale
 * gives way to a frame only while nobody has changed it.
 */
import '../testing.ts';
import { expect, test } from 'vitest';
import { get, set, setPhotoFrame, updateTransform } from '../store.ts';
import { projectWith } from '../testing.ts';

test('frames go round pictures and videos only, and another style keeps the caption', () => {
  const kinds = (['video', 'image', 'text', 'audio'] as const).map((kind, i) => ({
    id: kind,
    kind,
    start: i,
    duration: 1,
  }));
  set({ project: projectWith(kinds), past: [] });
  const frame = (id = 'video') => get().project.clips[id]!.frame;
  setPhotoFrame(['video', 'image', 'text', 'audio', 'gone'], { caption: 'صيف' });
  // Clips of other kinds and unknown ids are skipped, and both framed clips share one undo step.
  expect(get().past).toHaveLength(1);
  expect(['image', 'text', 'audio'].map((id) => frame(id)?.style)).toEqual(['polaroid', undefined, undefined]);

  setPhotoFrame(['video'], { tilt: 7, color: '#123456' });
  setPhotoFrame(['video'], { style: 'polaroid' });
  // The style is the one already in use, so the frame's own settings are the base and nothing is
  // reset.
  expect(frame()).toMatchObject({ caption: 'صيف', tilt: 7, color: '#123456' });
  setPhotoFrame(['video'], { style: 'film' });
  expect(frame()).toEqual({ style: 'film', caption: 'صيف', tilt: 0, color: '#111111', enter: 'slide' });
  setPhotoFrame(['video'], null);
  expect(frame()).toBeUndefined();
});

test('a picture that fills the film makes room for its frame, and one that was scaled stays as it is', () => {
  const clips = [{ id: 'a', kind: 'image' as const, start: 0, duration: 1 }];
  set({ project: projectWith(clips) });
  const scale = () => get().project.clips.a!.transform.scale;
  setPhotoFrame(['a'], { style: 'polaroid' });
  expect(scale()).toBeLessThan(0.9);
  setPhotoFrame(['a'], null);
  // The scale still equalled what the frame had called for, so it counts as untouched and returns
  // to 1.
  expect(scale()).toBe(1);

  updateTransform('a', { scale: 0.5 });
  setPhotoFrame(['a'], { style: 'polaroid' });
  // 0.5 is not the 1 that an unframed picture has, so it is taken as chosen by hand.
  expect(scale()).toBe(0.5);
});
