import { expect, test } from 'vitest';
import { ANIM_PRESETS } from '#shared/motion/anims.ts';
import { MOTION_PRESETS } from '#shared/motion/motionPresets.ts';
import { animFrames, motionFrames } from './stageFrames.ts';

test('every animation begins unlike it ends, in time for its words to be read', () => {
  for (const { id } of ANIM_PRESETS) {
    for (const frames of animFrames(id, 'one two three')!) {
      const { offset, ...end } = frames.at(-1)!;
      const offsets = frames.map((frame) => frame.offset).filter((at) => at != null);
      expect(frames[0], id).not.toMatchObject(end);
      expect(offsets, id).toEqual(offsets.toSorted((a, b) => a - b));
      expect(offsets.at(-2) ?? 0, id).toBeLessThan(0.6);
    }
  }
});

test('a ready motion crosses the same share of the stage as of the frame', () => {
  const rise = MOTION_PRESETS.find(({ id }) => id === 'rise')!;
  const [frames] = motionFrames(rise, 'medium', 1920, 1080);
  expect(frames![0]).toMatchObject({ opacity: 0, transform: expect.stringContaining('(0.00cqw, 8.33cqh)') });
  expect(frames!.at(-1)).toMatchObject({ opacity: 1, transform: expect.stringContaining('(0.00cqw, 0.00cqh)') });
});
