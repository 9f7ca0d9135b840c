import { expect, it } from 'vitest';
import { wordZoomSteps, zoomSpans } from './wordZoom.ts';

const clip = { start: 10, duration: 10 };

it.each([
  ['punch', [12, 12.9], [[12, 13.6]]],
  [
    'punch',
    [12, 13],
    [
      [12, 12.7],
      [13, 13.7],
    ],
  ],
  ['push', [12, 13.8], [[11.7, 14.7]]],
  [
    'push',
    [12, 14],
    [
      [11.7, 12.9],
      [13.7, 14.9],
    ],
  ],
  [
    'shake',
    [9.9, 20, 15.0001, 15, 19.8],
    [
      [15, 15.7],
      [19.8, 20],
    ],
  ],
] as const)('gives words of a %s at %j their stretches', (style, times, spans) => {
  const found = zoomSpans(times, style, clip).flat();
  expect(found).toHaveLength(spans.length * 2);
  for (const [i, t] of spans.flat().entries()) expect(found[i]).toBeCloseTo(t, 9);
});

const steps = (...given: Parameters<typeof wordZoomSteps>) =>
  wordZoomSteps(...given).map(({ tl, zoom, ease }) => `${Math.round(tl * 1000) / 1000} ${zoom} ${ease}`);

it('goes in at once and out again, and at the clip’s ends stays in', () => {
  expect(steps([12], 'punch', 20, clip, 25)).toEqual([
    '11.96 1 hold',
    '12 1.2 linear',
    '12.7 1.2 smooth',
    '12.95 1 linear',
  ]);
  expect(steps([10.01], 'punch', 20, clip, 25)[0]).toBe('10.01 1.2 linear');
  expect(steps([19.5], 'push', 50, clip, 25)).toEqual(['19.2 1 smooth', '19.62 1.5 linear', '20 1.5 smooth']);
});

it('shakes after the punch', () => {
  const jolts = wordZoomSteps([12], 'shake', 20, clip, 60).map(({ jolt }) => jolt);
  expect(jolts).toEqual([0, 0, 0.035, -0.025, 0.015, -0.006, 0, 0, 0]);
});
