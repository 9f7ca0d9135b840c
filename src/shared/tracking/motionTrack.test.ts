import { expect, test } from 'vitest';
import { parseTrack, sampleRow, sampleTrack, type TrackSpec, trackName } from './motionTrack.ts';

test.each<[string, TrackSpec]>([
  ['camera@0', { mode: 'camera', t: 0 }],
  ['face@0.500,0.420,3.14', { mode: 'face', x: 0.5, y: 0.42, t: 3.14 }],
  ['marks@0.250,0.333,0.00', { mode: 'marks', x: 0.25, y: 0.333, t: 0 }],
  ['box@0.100,0.200,0.300,0.400,12.50', { mode: 'box', x: 0.1, y: 0.2, w: 0.3, h: 0.4, t: 12.5 }],
  [
    'quad@-0.100,0.000,1.000,0.000,1.000,1.250,0.000,1.000,2.00',
    { mode: 'quad', pts: [-0.1, 0, 1, 0, 1, 1.25, 0, 1], t: 2 },
  ],
])('%s names its request and gives it back', (name, spec) => {
  expect(trackName(spec)).toBe(name);
  expect(parseTrack(name)).toEqual(spec);
});

test('a track name is rounded, and the camera has one track whatever the time', () => {
  expect(trackName({ mode: 'face', x: 0.50049, y: 0.4196, t: Math.PI })).toBe('face@0.500,0.420,3.14');
  expect(trackName({ mode: 'camera', t: 7 })).toBe('camera@0');
});

test.each(['', 'face', 'face@,,', 'face@0.5,x,1', 'box@0.1,0.2,0.3,4', 'hand@0.5,0.5,1', 'quad@1,2,3'])(
  '"%s" names no track',
  (name) => expect(parseTrack(name)).toBeNull(),
);

const track = (...samples: number[][]) => ({ start: 0, end: 10, samples });

test('a subject moves in straight lines between samples and rests before the first and after the last', () => {
  const walk = track([1, 0.2, 0.5, 0.1, 0.3, 1], [1.1, 0.6, 0.5, 0.1, 0.5, 1], [1.2, 0.6, 0.9, 0.1, 0.5, 1]);
  expect(sampleTrack(walk, 0)).toEqual({ x: 0.2, y: 0.5, w: 0.1, h: 0.3 });
  expect(sampleTrack(walk, 1.025).x).toBeCloseTo(0.3);
  expect(sampleTrack(walk, 1.025).h).toBeCloseTo(0.35);
  expect(sampleTrack(walk, 1.15).y).toBeCloseTo(0.7);
  expect(sampleTrack(walk, 99)).toEqual({ x: 0.6, y: 0.9, w: 0.1, h: 0.5 });
});

test('rows of different lengths and an empty track still answer', () => {
  expect(sampleRow(track([0, 0, 0, 0, 0, 1, 7, 8], [1, 1, 1, 1, 1, 1]), 0.5)).toEqual([
    0.5, 0.5, 0.5, 0.5, 0.5, 1, 7, 8,
  ]);
  expect(sampleRow(track(), 1)).toEqual([]);
  expect(sampleTrack(track(), 1)).toEqual({ x: 0.5, y: 0.5, w: 0.2, h: 0.2 });
});
