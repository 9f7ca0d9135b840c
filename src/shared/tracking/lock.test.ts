import { describe, expect, test } from 'vitest';
import { fillScale, lockPoint, MIDDLE, shakeOffset, steadyFill, steadyPoint, steadyWindow } from './lock.ts';
import type { TrackData } from './motionTrack.ts';

const FRAME = { width: 1920, height: 1080 };

/** 30 rows a second. */
function track(seconds: number, x: (t: number) => number, seen: (t: number) => boolean = () => true): TrackData {
  const samples = Array.from({ length: Math.round(seconds * 30) + 1 }, (_, i) => {
    const t = i / 30;
    return [t, x(t), 0.5, 0.1, 0.2, Number(seen(t))];
  });
  return { start: 0, end: seconds, samples };
}

describe('the place that a lock holds', () => {
  test('is averaged to both sides, and not behind at the ends', () => {
    const step = track(4, (t) => (t < 2 ? 0.2 : 0.6));
    expect(lockPoint(step, 1, 0.5).x).toBeCloseTo(0.2);
    expect(lockPoint(step, 2, 0.5).x).toBeCloseTo(0.4, 1);
    const walk = track(4, (t) => t / 10);
    for (const t of [0, 0.1, 2, 3.9, 4]) expect(lockPoint(walk, t, 0.6).x).toBeCloseTo(t / 10);
  });

  test('leaves out where the subject wasn’t seen, and holds the nearest seen place', () => {
    const lost = (from: number, to: number) =>
      track(
        6,
        (t) => (t < from || t > to ? 0.3 : 0.9),
        (t) => t < from || t > to,
      );
    expect(lockPoint(lost(2, 2.3), 2.15, 0.6).x).toBeCloseTo(0.3);
    expect(lockPoint(lost(1, 5), 3, 0.6).x).toBeCloseTo(0.3);
    expect(lockPoint(lost(-1, 7), 3, 0.6).x).toBeCloseTo(0.9);
  });

  test('is there for a track of one row, and the middle for one of none', () => {
    expect(lockPoint({ start: 0, end: 0, samples: [[1, 0.2, 0.3, 0.1, 0.1, 1]] }, 5, 0.6)).toEqual({ x: 0.2, y: 0.3 });
    expect(lockPoint({ start: 0, end: 0, samples: [] }, 5, 0.6)).toEqual(MIDDLE);
  });
});

describe('stabilising', () => {
  const shaky = (t: number) => 0.02 * t + 0.004 * Math.sin(2 * Math.PI * 5 * t);

  test('leaves a steady pan alone, from its first frame to its last', () => {
    const pan = track(10, (t) => 0.1 + 0.05 * t);
    for (const t of [0, 0.4, 5, 10]) expect(shakeOffset(pan, t, steadyWindow(0.5)).x).toBeCloseTo(0);
    expect(steadyFill(pan, 0, 10, steadyWindow(0.5), FRAME, FRAME)).toBeCloseTo(1.01);
  });

  test('takes the shake out, and zooms as far as that moves the picture', () => {
    const film = track(10, shaky);
    const half = steadyWindow(0.5);
    for (const t of [2, 3.3, 7]) expect(steadyPoint(film, t, half).x).toBeCloseTo(0.02 * t, 3);
    expect(steadyFill(film, 1, 9, half, FRAME, FRAME)).toBeCloseTo(1.01 / (1 - 2 * 0.004), 2);
  });
});

test('no frame is left out of the smoothing where a row lies on the edge of its window', () => {
  const restless = track(10, (t) => 0.5 + (Math.round(t * 30) % 2 ? 0.01 : -0.01));
  const late = { ...restless, samples: restless.samples.map(([t, ...row]) => [t! + 1.4, ...row]) };
  for (let frame = 3; frame < 290; frame++) {
    const t = frame / 30;
    for (const strength of [0.2, 0.6, 1]) expect(steadyPoint(restless, t, steadyWindow(strength)).x).toBeCloseTo(0.5);
    expect(lockPoint(late, t + 1.4, 0.6).x).toBeCloseTo(0.5);
  }
});

describe('the zoom that hides the edges', () => {
  const film = track(20, (t) => (t < 10 ? 0.5 : 0.7));

  test.each([
    ['a still subject in the middle', 0, 9, null, 1.01],
    ['one beside it', 11, 19, null, 1.01 / 0.6],
    ['one held where it is', 11, 19, { x: 0.7, y: 0.5 }, 1.01],
    ['only the clip’s last moment', 0, 10.2, null, 1.01 / 0.6],
    ['less than a second', 10.9, 11.2, null, 1.01 / 0.6],
  ])('looks at all that the clip shows: %s', (_, from, to, ref, zoom) => {
    expect(fillScale(film, from, to, 0, FRAME, FRAME, ref)).toBeCloseTo(zoom);
  });

  test('covers the frame with a picture of another shape, and has an end', () => {
    expect(fillScale(film, 0, 5, 0, { width: 1440, height: 1080 }, FRAME)).toBeCloseTo((1.01 * 4) / 3);
    const upright = { width: 1080, height: 1920 };
    const wide = { width: 1080, height: 607.5 };
    expect(fillScale(film, 0, 5, 0, wide, upright)).toBeCloseTo((1.01 * 1920) / 607.5);
    const atTheEdge = track(5, () => 0.95);
    expect(fillScale(atTheEdge, 0, 5, 0, FRAME, FRAME)).toBe(3);
  });
});
