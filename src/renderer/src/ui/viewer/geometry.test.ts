import { expect, it } from 'vitest';
import { DEFAULT_TRANSFORM } from '#shared/project.ts';
import { projectWith } from '#window/state/testing.ts';
import { boxOf, clipsUnder, cornerOf, fitFrame, isInBox, outlineOf } from './geometry.ts';

const FULL_HD = { width: 1920, height: 1080 };

it('fits the frame into the stage with its margin, and keeps a frame where there is no room', () => {
  expect(fitFrame(FULL_HD, { width: 1000, height: 2000 })).toEqual({ k: 0.5, width: 960, height: 540 });
  expect(fitFrame({ width: 1080, height: 1920 }, { width: 2000, height: 520 })).toMatchObject({
    width: 270,
    height: 480,
  });
  for (const side of [0, 40]) {
    expect(fitFrame(FULL_HD, { width: side, height: 900 })).toEqual({ k: 0.01, width: 19, height: 11 });
  }
});

const frame = { k: 0.5, width: 960, height: 540 };

it('places a clip as it is shown, turned and scaled apart in width', () => {
  const place = { ...DEFAULT_TRANSFORM, x: 100, y: -40, scale: 0.5, uniform: false, scaleW: 1, rotation: 90 };
  const box = boxOf({ width: 400, height: 200 }, place, frame);
  expect(box).toEqual({ x: 530, y: 250, w: 200, h: 50, rotation: 90 });
  // Upright, it is 50 wide and 200 high.
  expect([isInBox(box!, { x: 530, y: 349 }), isInBox(box!, { x: 556, y: 250 })]).toEqual([true, false]);
});

it('keeps the corners and the outline of a clip within reach that is larger than the frame', () => {
  const large = { x: 480, y: 270, w: 1056, h: 594, rotation: 0 };
  expect(cornerOf(large, 45, frame)).toEqual({ x: 972, y: 552 });
  expect(outlineOf(large, frame)).toEqual({ x: 480, y: 270, w: 984, h: 564, rotation: 0 });
  const upright = { x: 480, y: 270, w: 1000, h: 100, rotation: 90 };
  expect(outlineOf(upright, frame).w).toBeCloseTo(100);
  expect(outlineOf(upright, frame).h).toBe(564);
  const small = { x: 480, y: 270, w: 100, h: 100, rotation: 45 };
  expect(cornerOf(small, 225, frame).y).toBeCloseTo(270 - 50 * Math.SQRT2);
  expect(outlineOf(small, frame)).toBe(small);
});

it('has nothing to press where a clip is shown at no size', () => {
  expect(boxOf(FULL_HD, { ...DEFAULT_TRANSFORM, scale: 0 }, frame)).toBeNull();
});

it('finds the clips under a point from the front, without what is off or has no picture', () => {
  const project = projectWith([
    { id: 'back', start: 0, duration: 4 },
    { id: 'later', start: 4, duration: 4 },
  ]);
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' }, { ...project.tracks[0]!, id: 'hidden', hidden: true });
  const add = (id: string, trackId: string, kind: 'adjust' | 'image') => {
    project.clips[id] = { ...project.clips.back!, id, trackId, kind };
  };
  add('grade', 'front', 'adjust');
  add('picture', 'front', 'image');
  add('unseen', 'hidden', 'image');
  const box = { x: 50, y: 50, w: 100, h: 100, rotation: 0 };
  const under = (x: number, t: number) => clipsUnder({ x, y: 50 }, project, t, () => box).map((clip) => clip.id);
  expect(under(50, 2)).toEqual(['picture', 'back']);
  expect(under(50, 4)).toEqual(['later']);
  expect(under(101, 2)).toEqual([]);
});
