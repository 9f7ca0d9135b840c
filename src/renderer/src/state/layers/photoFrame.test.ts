import '../testing.ts';
import { expect, test } from 'vitest';
import { get, set, setPhotoFrame } from '../store.ts';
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
  expect(get().past).toHaveLength(1);
  expect(['image', 'text', 'audio'].map((id) => frame(id)?.style)).toEqual(['polaroid', undefined, undefined]);

  setPhotoFrame(['video'], { tilt: 7, color: '#123456' });
  setPhotoFrame(['video'], { style: 'polaroid' });
  expect(frame()).toMatchObject({ caption: 'صيف', tilt: 7, color: '#123456' });
  setPhotoFrame(['video'], { style: 'film' });
  expect(frame()).toEqual({ style: 'film', caption: 'صيف', tilt: 0, color: '#111111', enter: 'slide' });
  setPhotoFrame(['video'], null);
  expect(frame()).toBeUndefined();
});
