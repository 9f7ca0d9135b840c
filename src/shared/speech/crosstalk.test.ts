import { describe, expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { isInSync, othersTalking } from './crosstalk.ts';
import type { LoudnessLevels } from './silence.ts';
import { voiceLevels } from './testing.ts';

/** Two people take turns for 4 s each; each microphone hears the other one `over` dB softer. */
function microphone(first: boolean, over: number): LoudnessLevels {
  const turns = Array.from({ length: 10 }, () => 4);
  const [own, other] = [voiceLevels(-20, ...turns), voiceLevels(-20, 0, ...turns)];
  const [near, far] = first ? [own, other] : [other, own];
  const data = Array.from({ length: 4000 }, (_, i) => Math.max(near.data[i] ?? -80, (far.data[i] ?? -80) - over));
  return { data, perSecond: 100 };
}

const changed = ({ data, perSecond }: LoudnessLevels, change: (level: number, i: number) => number) => {
  return { data: Array.from(data, change), perSecond };
};
const music = changed(voiceLevels(-20, 40), (_, i) => -18 - (i % 50) / 8);

/** The film begins 10 s into the talk's file, and 5 s into the other one's. */
const part = newClip({ kind: 'video', name: '', trackId: '', start: 0, duration: 30, offset: 10 });
const played = [{ start: 0, duration: 30, offset: 5, speed: 1 }];
const shifted = (levels: LoudnessLevels) => ({ ...levels, data: Array.from(levels.data).slice(500) });

describe('who else talks', () => {
  const first = microphone(true, 15);
  test.each([
    ['each with a microphone', microphone(false, 15), [12, 20, 28, 36]],
    ['in a noisy place', changed(microphone(false, 15), (level) => Math.max(level, -32)), [12, 20, 28, 36]],
    ['in a call', microphone(false, 60), [12, 20, 28, 36]],
    ['another camera hears the same', changed(first, (level) => Math.max(level - 12, -62)), []],
    ['music', music, []],
  ])('%s', (_, levels, starts) => {
    const talk = { parts: [part], levels: first };
    const spans = othersTalking(talk, [{ played, levels: shifted(levels) }]);
    expect(spans.map(({ start }) => Math.round(start))).toEqual(starts);
    for (const { start, end } of spans) expect(end - start).toBeGreaterThan(3.5);
  });
});

test.each([
  [
    'another camera in a noisy room',
    (own: LoudnessLevels) => changed(own, (level) => Math.max(level - 10, -41)),
    30,
    true,
  ],
  ['a screen recording without sound', () => null, 30, true],
  ['a short picture without sound', () => null, 5, false],
  ['music', () => music, 30, false],
])('what keeps step with a talk: %s', (_, levelsOf, duration, isIt) => {
  const levels = microphone(true, 60);
  const other = levelsOf(levels);
  const rest = [{ ...played[0]!, duration }];
  expect(isInSync({ parts: [part], levels }, rest, other && shifted(other))).toBe(isIt);
});
