import { describe, expect, test } from 'vitest';
import { DEFAULT_TEXT3D, distanceField, smoothField, type Text3D, text3dPose, text3dSolid } from './text3d.ts';

const title = (patch: Partial<Text3D>): Text3D => ({ ...DEFAULT_TEXT3D, turn: 0, tilt: 0, lightAngle: 0, ...patch });

test.each<[Partial<Text3D>, number, [turn: number, tilt: number, light: number]]>([
  [{ motion: 'none' }, 3, [0, 0, 0]],
  [{ motion: 'turnIn' }, 0, [-100, 14, 0]],
  [{ motion: 'turnIn', speed: 2 }, 0.5, [0, 0, 0]],
  [{ motion: 'spin' }, 2, [180, 0, 0]],
  [{ motion: 'spin', speed: 0 }, 2, [9, 0, 0]],
  [{ motion: 'spin' }, -1, [0, 0, 0]],
  [{ motion: 'shine' }, 1, [0, 0, 120]],
  [{ motion: 'sway' }, 1, [14, 5 * Math.sin((2 * Math.PI) / 5.5 + 1), 0]],
])('the pose of %o after %f s', (patch, local, degrees) => {
  const { turn, tilt, lightAngle } = text3dPose(title(patch), local);
  expect([turn, tilt, lightAngle]).toEqual(degrees.map((angle) => expect.closeTo((angle * Math.PI) / 180)));
});

test('the letters have a thickness, and edges no rounder than it allows', () => {
  expect(text3dSolid(DEFAULT_TEXT3D, 100)).toEqual({ half: expect.closeTo(15.5), bevel: expect.closeTo(3.825) });
  expect(text3dSolid(title({ depth: 0, bevel: 5 }), 20)).toEqual({ half: 1, bevel: 1 });
});

describe('the distance field', () => {
  test('measures from the outline, between the pixels', () => {
    const [w, h, radius] = [90, 70, 20.3];
    const fromDisc = (i: number) => Math.hypot((i % w) - 40.2, Math.floor(i / w) - 33.7) - radius;
    const pixels = new Uint8ClampedArray(4 * w * h);
    for (let i = 0; i < w * h; i++) pixels[4 * i + 3] = 255 * (0.5 - fromDisc(i));
    const field = distanceField(pixels, w, h);
    const errors = field.map((distance, i) => Math.abs(distance - fromDisc(i)));
    expect(Math.max(...errors)).toBeLessThan(0.5);
    expect(errors.reduce((sum, error) => sum + error, 0) / errors.length).toBeLessThan(0.02);
  });

  test('is far outside everywhere when there is nothing to see', () => {
    expect(distanceField(new Uint8ClampedArray(4 * 6), 3, 2)).toEqual(new Float32Array(6).fill(5));
  });

  test('is smoothed along both axes without moving', () => {
    const [w, h] = [9, 7];
    const field = new Float32Array(w * h);
    field[3 * w + 4] = 256;
    const smooth = smoothField(field, w, h);
    expect([...smooth.subarray(3 * w, 4 * w)]).toEqual([0, 0, 6, 24, 36, 24, 6, 0, 0]);
    expect([1, 2, 3, 4, 5].map((y) => smooth[y * w + 4])).toEqual([6, 24, 36, 24, 6]);
    expect(smoothField(new Float32Array(12).fill(3), 4, 3)).toEqual(new Float32Array(12).fill(3));
  });
});
