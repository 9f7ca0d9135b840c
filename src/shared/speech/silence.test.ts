/*
 * Checks that pauses are found by loudness and that stretches of a file land in the right place on
 * the timeline. Made-up sounds go through `findSilences` with the default settings. `toTimeline`
 * gets hand-written spans, so its test doesn't depend on the detection.
 */
import { expect, test } from 'vitest';
import { footageTime, RAMP_PRESETS } from '../motion/ramp.ts';
import { newClip } from '../project.ts';
import { DEFAULT_SILENCE, findSilences, toTimeline } from './silence.ts';
import { soundLevels } from './testing.ts';

// A pause may run over up to 0.04 s of sound: the click of 0.03 s is bridged, the word of 0.05 s
// isn't. In the last row `to` lies past the end of the readings, and missing ones count as silent.
test.each([
  ['leaves room for the words on both sides', soundLevels(1, 0.6, 1), [1.12, 1.48]],
  ['reaches to where the sound begins and ends', soundLevels(0, 0.6, 1, 0.6), [0, 0.48, 1.72, 2.2]],
  ['takes its time', soundLevels(1, 0.4, 1), []],
  ['goes on over a click', soundLevels(1, 0.5, 0.03, 0.47, 1), [1.12, 1.88]],
  ['ends with a word', soundLevels(1, 0.5, 0.05, 0.5, 1), [1.12, 1.38, 1.67, 1.93]],
  ['doesn’t take in a click at the very end', soundLevels(0.03, 0.6, 0.03), [0.15, 0.51]],
  ['goes on with the picture where the sound has ended', soundLevels(1, 0.3), [1.12, 2], 2],
])('a silence %s', (_, levels, times, to = levels.data.length / levels.perSecond) => {
  const found = findSilences(levels, 0, to, DEFAULT_SILENCE).flatMap(({ start, end }) => [start, end]);
  expect(found.map((t) => Math.round(t * 1000) / 1000)).toEqual(times);
});

test('a stretch of the file lies where the clip plays it, whatever its speed', () => {
  const clip = newClip({ kind: 'video', name: '', trackId: '', start: 10, duration: 4, offset: 3, speed: 2 });
  const stretches = [
    { start: 0, end: 5 },
    { start: 6, end: 6.01 },
    { start: 7, end: 8 },
  ];
  // The clip plays from second 3 of the file at double speed: 0 is clamped to the clip's start,
  // and 5 lies at 10 + (5 - 3) / 2 = 11. The stretch at 6 is shorter than a frame and drops out.
  expect(toTimeline(stretches, clip, 50)).toEqual([
    { start: 10, end: 11 },
    { start: 12, end: 12.5 },
  ]);
  for (const { points } of RAMP_PRESETS) {
    const [stretch] = toTimeline([{ start: 5, end: 9 }], { ...clip, ramp: points }, 1000);
    const shown = [stretch!.start, stretch!.end].map((t) => footageTime({ ...clip, ramp: points }, t));
    expect(shown[0]).toBeCloseTo(5, 2);
    expect(shown[1]).toBeCloseTo(9, 2);
  }
});
