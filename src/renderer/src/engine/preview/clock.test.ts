import { expect, test } from 'vitest';
import { advanceClock, type Clock } from './clock.ts';

test('the clock runs by itself, and is set only by a start, a seek or another rate', () => {
  let clock: Clock | null = null;
  const steps: [now: number, movedTo: number | null, rate: number, playhead: number][] = [
    [1000, 5, 1, 5],
    [1500, null, 1, 5.5],
    [4000, null, 1, 8],
    [4100, 2, 1, 2],
    [4200, null, 1, 2.1],
    [4200, null, 4, 2.1],
    [4700, null, 4, 4.1],
  ];
  for (const [now, movedTo, rate, playhead] of steps) {
    clock = advanceClock(clock, now, movedTo ?? clock?.playhead ?? 0, rate);
    expect(clock.playhead).toBeCloseTo(playhead);
  }
});
