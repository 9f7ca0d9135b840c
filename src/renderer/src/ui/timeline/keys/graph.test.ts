/*
 * Checks the value graph's scales, curve and grips, and the moves that dragging makes, on a small
 * project in the store. `keys` builds the lists, and `show` puts one on a clip and returns that
 * clip. The curve and drag tests run on a plain clip and on a ramped one, where clip time and
 * timeline time part ways. Moves write to the store, so the drag test reads the clip from there
 * again afterwards.
 */
import '#window/state/testing.ts';
import { describe, expect, it } from 'vitest';
import { type Keyframe, keyTime, valueAt } from '#shared/motion/keyframes.ts';
import { meanSpeed, RAMP_PRESETS } from '#shared/motion/ramp.ts';
import { get, set } from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { type Grip, partAt, partsIn, rangeOf, sameGrip, scales, traceCurve } from './graph.ts';
import { gripMove } from './graphMove.ts';

/**
 * At this scale and frame rate, one frame is about 3.3 pixels wide.
 */
const PPS = 100;
const FPS = 30;

function keys(...rows: [t: number, v: number, ease?: Keyframe['ease']][]): Keyframe[] {
  return rows.map(([t, v, ease = 'smooth']) => ({ t, v, ease }));
}

/**
 * Mixes the eases on purpose. Between 6 and 7.5 the value does not change, so handles there are
 * measured by a quarter of the range.
 */
const LIST = keys([1, 0], [3, 100, 'spring'], [5, 40, 'hold'], [6, 90, 'linear'], [7.5, 90], [9, 20]);
const { points: ramp } = RAMP_PRESETS[0];
const CLIPS = [
  ['a clip', {}],
  ['a ramped clip', { speed: meanSpeed(ramp), ramp }],
] as const;

/** Puts a clip with these keyframes of its place into the store. */
function show(list: Keyframe[], given = {}) {
  // `given` is spread last, so it can add to the clip or replace any part of it.
  const project = projectWith([{ id: 'a', start: 2, duration: 8, offset: 0.5, keys: { x: list }, ...given }]);
  set({ project: { ...project, fps: FPS }, keySel: null });
  return project.clips.a!;
}

// The margin is at least 1, so a constant 4 gives 3 to 5. With handles, -0.5 of a rise of 100
// reaches -50, and 12% of the 150 from there to 100 adds 18 on both sides: -68 to 118.
it.each([
  ['no keyframes', [], -1, 1],
  ['a value that never changes', keys([0, 4], [1, 4]), 3, 5],
  ['shares from 0 to 1', keys([0, 0, 'linear'], [1, 1]), -1, 2],
  ['a spring, which goes beyond its end', keys([0, 0, 'spring'], [1, 100]), -17, 158.2],
  ['handles', [{ t: 0, v: 0, ease: 'bezier', out: [0.2, -0.5] }, ...keys([1, 100])], -68, 118],
] satisfies [string, Keyframe[], number, number][])('the graph has room for %s', (_, list, low, high) => {
  const range = rangeOf(list);
  expect(range.low).toBeCloseTo(low, 0);
  expect(range.high).toBeCloseTo(high, 0);
});

describe.each(CLIPS)('on %s', (_, given) => {
  it('the curve shows the value of every frame, and nothing beyond the stretch that is drawn', () => {
    const clip = show(LIST, given);
    const scale = scales(PPS, rangeOf(LIST));
    const line: [x: number, y: number][] = [];
    traceCurve(clip, LIST, scale, [350, 900], (x, y) => line.push([x, y]));
    expect(line[0]![0]).toBe(350);
    expect(line.at(-1)![0]).toBe(900);
    // 550 pixels at a point every 2 make about 275, which leaves a little room for corners.
    expect(line.length).toBeLessThan(300);
    for (let t = 3.5; t <= 9; t += 1 / FPS) {
      const after = line.findIndex(([x]) => x > t * PPS);
      const [a, b] = [line[after - 1]!, line[after] ?? line.at(-1)!];
      // The height of the traced line at this frame, between the corners on either side of it.
      const y = a[1] + ((b[1] - a[1]) * (t * PPS - a[0])) / (b[0] - a[0] || 1);
      expect(Math.abs(y - scale.y(valueAt(LIST, keyTime(clip, t))))).toBeLessThan(1);
    }
  });

  it.each([
    { side: 'key', index: 1 },
    { side: 'out', index: 0 },
    { side: 'in', index: 1 },
    { side: 'out', index: 3 },
  ] satisfies Grip[])('$side $index stays under the pointer that drags it', (grip) => {
    // Kept from before the move, as in a real drag, so that the scale does not shift under the
    // part.
    const range = rangeOf(LIST);
    const scale = scales(PPS, range);
    const partNow = () => {
      const clip = get().project.clips.a!;
      return partsIn(clip, clip.keys!.x!, range, scale, [0, 2000]).find((part) => sameGrip(part, grip))!;
    };
    const clip = show(LIST, given);
    const { x, y } = partNow();
    // 0.2 s is 20 pixels to the right. Pixels count downwards, so this difference of values is
    // positive and moves the part 12 pixels up.
    gripMove(clip, 'x', grip, range)(0.2, scale.value(0) - scale.value(12));
    // Keyframes lie on frames.
    expect(Math.abs(partNow().x - x - 20)).toBeLessThanOrEqual(PPS / FPS / 2 + 0.01);
    // Values are not rounded to steps as times are, so this can be exact.
    expect(partNow().y).toBeCloseTo(y - 12, 6);
  });
});

// The first pair is 200 pixels wide and gets handles, while the second is only 10, less than the
// 16 they need. Both offsets of 3 pixels lie within the reach of 9, and 20 lies outside it.
it('takes hold of what is nearest, and shows no handles that could not be told apart', () => {
  const list = keys([1, 0], [3, 0], [3.1, 50]);
  const range = rangeOf(list);
  const clip = show(list);
  const parts = partsIn(clip, list, range, scales(PPS, range), [0, 2000]);
  expect(parts.map(({ side, index }) => `${side} ${index}`)).toEqual(['out 0', 'in 1', 'key 0', 'key 1', 'key 2']);
  const [handle, , key] = parts;
  expect(partAt(parts, handle!.x + 3, handle!.y - 3)).toBe(handle);
  expect(partAt(parts, key!.x + 3, key!.y)).toBe(key);
  expect(partAt(parts, key!.x, key!.y + 20)).toBeNull();
});
