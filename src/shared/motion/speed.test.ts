import { expect, it } from 'vitest';
import { type Asset, newClip } from '../project.ts';
import { RAMP_PRESETS } from './ramp.ts';
import { withRamp, withSpeed } from './speed.ts';

const FPS = 30;

it.each([
  ['whole file', 0, 10],
  ['part of it', 3.21, 61 / FPS],
  ['last frames', 9.8, 6 / FPS],
])(
  'a clip of the %s is itself again after many speeds, and none shows more than the file has',
  (_, offset, duration) => {
    const asset = { duration: 10 } as Asset;
    const clip = newClip({ kind: 'video', name: '', trackId: '', start: 0, duration, offset });
    let changed = clip;
    for (let i = 0; i < 60; i++) {
      const ramp = RAMP_PRESETS[i % 7]!.points;
      changed =
        i % 5 === 4 ? withRamp(changed, ramp, asset, FPS) : withSpeed(changed, 0.1 + ((i * 37) % 60) / 7, asset, FPS);
      const frames = changed.duration * FPS;
      expect(frames).toBeCloseTo(Math.max(1, Math.round(frames)), 9);
      expect(changed.offset + changed.duration * changed.speed).toBeLessThanOrEqual(10 + 1e-6);
    }
    expect(withSpeed(changed, 1, asset, FPS)).toEqual(clip);
  },
);
