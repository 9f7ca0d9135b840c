import { describe, expect, test } from 'vitest';
import { type Clip, DEFAULT_TRANSFORM, newClip } from '../project.ts';
import { bezierAt, EASES, EASY_IN, EASY_OUT, ease, LINEAR_IN, LINEAR_OUT, PRESET_HANDLES } from './easing.ts';
import {
  centred,
  handlesOf,
  inSide,
  type Keyframe,
  keyedTransform,
  keyTimes,
  loopTime,
  outSide,
  setInterp,
  upsertKey,
  valueAt,
  volumeAt,
  volumeLine,
  withCurve,
  withHandle,
} from './keyframes.ts';

function key(t: number, v: number, more: Partial<Keyframe> = {}): Keyframe {
  return { t, v, ease: 'linear', ...more };
}

function clipWith(more: Partial<Clip>): Clip {
  return newClip({ kind: 'video', name: '', trackId: '', start: 10, duration: 4, ...more });
}

describe('curves', () => {
  test('every ease runs from 0 to 1, and one that is not known runs straight', () => {
    for (const id of EASES) expect([ease(id, -1), ease(id, 1)]).toEqual([0, 1]);
    expect(ease(JSON.parse('"wobble"'), 0.3)).toBe(0.3);
  });

  test('a Bézier curve rises as its control points say, steep ones too', () => {
    // x(u) and y(u) at u = 0.5 are (3·x1 + 3·x2 + 1) / 8 and the same for y.
    for (const [x1, y1, x2, y2] of [
      [0.25, 0.1, 0.25, 1],
      [0.9, 0, 0.1, 1],
      [1, 0, 0, 1],
      [0, 1.6, 0.4, -0.5],
    ] as const)
      expect(bezierAt(x1, y1, x2, y2, (3 * x1 + 3 * x2 + 1) / 8)).toBeCloseTo((3 * y1 + 3 * y2 + 1) / 8, 3);
  });

  test.each(['smooth', 'cinematic', 'apple', 'punch', 'whip', 'easeIn', 'easeOut'] as const)(
    'a stretch with the ease %s keeps its look when it gets handles',
    (id) => {
      const [out, into] = PRESET_HANDLES[id];
      const bent = [key(0, 0, { ease: 'bezier', out }), key(1, 1, { in: into })];
      for (const p of [0.1, 0.3, 0.5, 0.8]) expect(Math.abs(valueAt(bent, p) - ease(id, p))).toBeLessThan(0.05);
    },
  );
});

describe('reading a list', () => {
  test('values hold outside the keyframes and are exact on them', () => {
    const list = [key(1, 10), key(2, 20, { ease: 'hold' }), key(4, 5)];
    const times = [0, 1, 1.5, 2, 3.999, 4, 9];
    expect(times.map((s) => valueAt(list, s))).toEqual([10, 10, 15, 20, 20, 5, 5]);
    expect(valueAt([key(3, 7)], 0)).toBe(7);
  });

  test('a Bézier keyframe without handles is straight', () => {
    expect(valueAt([key(0, 0, { ease: 'bezier' }), key(10, 1)], 3)).toBeCloseTo(0.3, 4);
  });

  test.each([
    [3.5, 1.5, 2.5],
    [5.5, 1.5, 1.5],
    [0.5, 0.5, 0.5],
  ])('keyframes from 1 to 3 s that repeat are read at %d s as at %d, back and forth as at %d', (s, cycle, pingpong) => {
    const list = [key(1, 0), key(3, 1)];
    expect([loopTime(list, s, 'cycle'), loopTime(list, s, 'pingpong'), loopTime(list, s)]).toEqual([
      cycle,
      pingpong,
      s,
    ]);
  });
});

describe('a clip at a time', () => {
  test('its own transform comes back when none of it is keyed', () => {
    const clip = clipWith({ keys: { volume: [key(0, 1)] } });
    expect(keyedTransform(clip, 11)).toBe(clip.transform);
    expect(centred(clip.transform)).toBe(clip.transform);
  });

  test('keyed values are read on the clip’s own clock and repeat with its motion', () => {
    const clip = clipWith({ offset: 5, speed: 2, keys: { x: [key(5, 0), key(7, 100)] }, motion: { loop: 'cycle' } });
    expect(keyedTransform(clip, 10.5)).toEqual({ ...DEFAULT_TRANSFORM, x: 50 });
    expect(keyedTransform(clip, 11.25)).toEqual({ ...DEFAULT_TRANSFORM, x: 25 });
  });

  test('the centre lies where the turned and stretched anchor puts it', () => {
    const tr = { ...DEFAULT_TRANSFORM, x: 10, scale: 2, uniform: false, scaleW: 3, rotation: 90, ax: 10, ay: 5 };
    const { x, y } = centred(tr);
    expect([x, y]).toEqual([expect.closeTo(10 + 10), expect.closeTo(-30)]);
  });
});

describe('the volume line', () => {
  const list = [key(0, 0), key(4, 1, { ease: 'smooth' }), key(6, 0.2, { ease: 'hold' }), key(10, 2)];

  /** What straight lines between the points give. */
  function heard(line: [number, number][], t: number): number {
    return valueAt(
      line.map(([at, v]) => key(at, v)),
      t,
    );
  }

  test.each([
    ['whole', { duration: 10 }],
    ['trimmed inside a stretch', { offset: 1, duration: 2 }],
    ['cut out of the middle', { offset: 4.5, duration: 3 }],
    ['longer than its keyframes', { duration: 14 }],
    ['at double speed', { offset: 2, duration: 4, speed: 2 }],
  ])('sounds as the clip does: %s', (_, more) => {
    const clip = clipWith({ ...more, keys: { volume: list } });
    const line = volumeLine(clip);
    expect([line[0]![0], line.at(-1)![0]]).toEqual([0, clip.duration]);
    for (let t = 0; t < clip.duration; t += 0.09) expect(heard(line, t)).toBeCloseTo(volumeAt(clip, 10 + t), 1);
  });

  test('a hold lasts until just before the next keyframe', () => {
    const line = volumeLine(clipWith({ duration: 10, keys: { volume: list } }));
    expect(heard(line, 9.99)).toBeCloseTo(0.2);
    expect(heard(line, 10)).toBe(2);
  });

  test('there is none without keyframes', () => {
    expect(volumeLine(clipWith({}))).toEqual([]);
  });
});

describe('changing a list', () => {
  test('a value within half a frame of a keyframe goes onto it', () => {
    const list = [key(1, 5, { ease: 'bounce' })];
    expect(upsertKey(list, 1 + 0.4 / 30, 6, 30)).toEqual([{ ...list[0], v: 6 }]);
    expect(upsertKey(list, 1 - 0.6 / 30, 6, 30)).toEqual([{ t: 1 - 0.6 / 30, v: 6, ease: 'smooth' }, list[0]]);
    expect(keyTimes({ x: [key(2, 0)], y: [key(1, 0), key(2.01, 0)] }, 30)).toEqual([1, 2]);
  });

  test('a curve or a handle shapes one stretch, and the last keyframe has none', () => {
    const list = [key(0, 0), key(1, 1, { ease: 'smooth' }), key(2, 2)];
    const bez = PRESET_HANDLES.whip;
    expect(handlesOf(withCurve(list, 0, { bez }), 0)).toEqual(bez);
    expect(withCurve(list, 2, { bez })).toEqual(list);
    expect(withHandle(list, 0, 'in', [0.5, 0.5])).toEqual(list);

    const pulled = withHandle(list, 2, 'in', [1.4, 3]);
    expect(handlesOf(pulled, 1)).toEqual([PRESET_HANDLES.smooth[0], [1, 3]]);
    expect(list[1]!.ease).toBe('smooth');
  });

  test('the assistants shape how a keyframe is reached and left', () => {
    const list = [key(0, 0, { ease: 'bounce' }), key(1, 1, { ease: 'hold' }), key(2, 2)];
    const easy = setInterp(list, [1], 'easy');
    expect([handlesOf(easy, 0), handlesOf(easy, 1)]).toEqual([
      [LINEAR_OUT, EASY_IN],
      [EASY_OUT, LINEAR_IN],
    ]);
    expect(setInterp(list, [0], 'easyIn')).toEqual([{ ...list[0], in: EASY_IN }, list[1], list[2]]);
    expect(setInterp(list, [0], 'hold')[0]!.ease).toBe('hold');

    expect([outSide(easy[0]!), inSide(easy[0], easy[1]!), outSide(easy[1]!)]).toEqual(['linear', 'ease', 'ease']);
    expect([outSide(list[1]!), inSide(list[1], list[2]!), inSide(undefined, list[0]!)]).toEqual([
      'hold',
      'hold',
      'linear',
    ]);
  });
});
