/*
 * Checks how the level of silence is measured, on made-up readings whose result can be worked out
 * by hand. `autoThreshold` measures, `firstThreshold` lets that only lower the wanted level, and
 * `talkThreshold` takes the lower one if the sound varies as talk does.
 */
import { expect, test } from 'vitest';
import { autoThreshold, firstThreshold, talkThreshold } from './silenceLevel.ts';
import { voiceLevels } from './testing.ts';

/** A second of silence after each two of talk, both as loud as given. */
function talkIn(noise: number, voice: number) {
  return { data: Array.from({ length: 900 }, (_, i) => (i % 300 < 200 ? voice : noise)), perSecond: 100 };
}

// For -70 and -20 the level lies 35% of the way up from the noise: -70 + 0.35 * 50 = -52.5,
// rounded to -52. For -44 and -24, 18 dB under the voice would be -42, so the least distance of 6
// dB over the noise decides: -38.
test.each([
  ['in a quiet room', talkIn(-70, -20), -52],
  ['at 24 dB over the noise', talkIn(-48, -24), -42],
  ['in a noisy room', talkIn(-44, -24), -38],
  ['close to the noise', talkIn(-40, -28), -34],
  ['far from the microphone', talkIn(-100, -42), -70],
  ['in the noise', talkIn(-30, -21), -40],
  ['in the noise, and far away', talkIn(-52, -46), -52],
  [
    'where someone speaks now and then',
    { data: talkIn(-60, -25).data.map((level, i) => (i % 300 < 15 ? level : -60)), perSecond: 100 },
    -48,
  ],
  [
    'in a room that is heard after a second of nothing',
    { data: [...Array<number>(100).fill(-100), ...talkIn(-50, -22).data], perSecond: 100 },
    -40,
  ],
  ['after hardly any sound', { data: [-70, -20], perSecond: 100 }, -40],
])('silence ends %s', (_, levels, threshold) => {
  expect(autoThreshold(levels, 0, 9)).toBe(threshold);
});

test('the usual level gives way to a lower one, under which no soft word lies', () => {
  expect(firstThreshold(talkIn(-60, -25), 0, 9, -40)).toBe(-48);
  // Measured alone this gives -34, but the wanted -40 is lower and stays.
  expect(firstThreshold(talkIn(-40, -20), 0, 9, -40)).toBe(-40);
  expect(firstThreshold(talkIn(-65, -42), 0, 9, -40)).toBe(-59);
});

test('only a voice is looked for below the usual level, and only where nobody chose another', () => {
  const quiet = voiceLevels(-42, 4, 1, 3, 1, 6);
  const like = (data: number[]) => ({ data, perSecond: 100 });
  // In each second 24 of 100 readings are within 12 dB of the loudest, too few for talk.
  const steps = like(Array.from({ length: 1500 }, (_, i) => (i % 50 < 12 ? -44 - (i % 50) : -80)));
  // The slow wave moves less than 12 dB within a second, so every reading is close to the loudest,
  // too many for talk.
  const traffic = like(Array.from({ length: 1500 }, (_, i) => Math.round(-60 + 15 * Math.sin(i / 200) + (i % 3))));
  const sounds = [quiet, voiceLevels(-20, 4, 1, 3, 1, 6), steps, traffic, like([])];
  expect(sounds.map((levels) => talkThreshold(levels, -40))).toEqual([-67, -55, -40, -40, -40]);
  // A level other than the default comes back as it is, although -67 was just found for the same
  // sound.
  expect(talkThreshold(quiet, -45)).toBe(-45);
});
