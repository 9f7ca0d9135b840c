import { expect, test } from 'vitest';
import { defaultGrade } from '../color/grade.ts';
import { DEFAULT_GLASS } from '../layers/glass.ts';
import { type Clip, newClip } from '../project.ts';
import { DEFAULT_TEXT } from '../text/style.ts';
import type { Ease } from './easing.ts';
import { colourAt, EXTRA, EXTRA_PROPS, keyedExtras } from './extraProps.ts';
import type { Keyframe } from './keyframes.ts';

const clip = (more: Partial<Clip>) =>
  newClip({ kind: 'text', name: '', trackId: '', start: 0, duration: 10, text: { ...DEFAULT_TEXT }, ...more });
const keys = (from: number, to: number, ease: Ease = 'linear'): Keyframe[] => [
  { t: 0, v: from, ease },
  { t: 2, v: to, ease },
];

test.each<[string, number, number, Partial<Clip>]>([
  ['text.size', 2, 4, {}],
  ['text.color', 0x12_34_56, 0x12_34_56, {}],
  ['text.color', -5, 0, {}],
  ['glass.w', 0, 0.02, { glass: { ...DEFAULT_GLASS } }],
  ['glass.tiltX', 75, 70, { glass: { ...DEFAULT_GLASS } }],
  ['grade.fade', -0.5, 0, { kind: 'video' }],
  [
    'grade.lut',
    3,
    1,
    { kind: 'video', color: { ...defaultGrade(), lut: { id: 'a', name: 'a', intensity: 0, first: false } } },
  ],
  ['chroma.soft', 0.5, 0, { kind: 'video' }],
])('writing %s %d stores %d', (id, value, stored, more) => {
  const target = clip(more);
  EXTRA[id]!.set(target, value);
  expect(EXTRA[id]!.get(target)).toBe(stored);
});

test('a grade slider gives an ungraded clip a neutral grade', () => {
  const video = clip({ kind: 'video' });
  EXTRA['grade.exposure']!.set(video, 0.3);
  expect(video.color).toEqual({ ...defaultGrade(), exposure: 0.3 });
});

test('property ids are unique', () => expect(Object.values(EXTRA)).toEqual(EXTRA_PROPS));

test('colours blend channel by channel and an overshooting ease stays within each', () => {
  expect(colourAt(keys(0xff0000, 0x0000ff), 1)).toBe(0x800080);
  expect(colourAt(keys(0x00f000, 0x00ff00, 'overshoot'), 1.4)).toBe(0x00ff00);
  expect(colourAt(keys(0x112233, 0x445566), -1)).toBe(0x112233);
  expect(colourAt(keys(0x112233, 0x445566), 2)).toBe(0x445566);
  expect(colourAt([], 1)).toBe(0);
});

test('a clip is seen with its keyed settings, and the stored clip stays as it is', () => {
  const stored = clip({ keys: { 'text.size': keys(50, 100), 'text.color': keys(0, 0xffffff), x: keys(0, 9) } });
  const before = structuredClone(stored);
  expect(keyedExtras(stored, 1).text).toEqual({ ...DEFAULT_TEXT, fontSize: 75, color: '#808080' });
  expect(stored).toEqual(before);
  expect(keyedExtras({ ...stored, motion: { loop: 'cycle' } }, 2.5).text?.fontSize).toBe(62.5);
});

test('a clip without settings that count as keyed comes back as the same record', () => {
  const icon = clip({ icon: { name: 'a' } as Clip['icon'], keys: { 'text.size': keys(50, 100), x: keys(0, 9) } });
  for (const plain of [clip({}), icon, clip({ kind: 'video', keys: { 'grade.lut': keys(0, 1) } })]) {
    expect(keyedExtras(plain, 1)).toBe(plain);
  }
});
