/*
 * Checks that masks and colour-node shapes land where their tracked subject is at a given moment.
 * A stubbed `fetch` serves one track, which `beforeAll` loads first because `maskAt` and
 * `withTrackedShapes` look it up without waiting. Both then run at timeline second 2, the clip's
 * first moment, which the offset maps to second 5 of the footage.
 */
import '#window/state/testing.ts';
import { beforeAll, expect, test, vi } from 'vitest';
import { defaultGrade, newColorLayer } from '#shared/color/grade.ts';
import { newMask } from '#shared/layers/mask.ts';
import { newClip } from '#shared/project.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { loadTrack } from '../loaded/tracks.ts';
import { maskAt, withTrackedShapes } from './trackedMasks.ts';

const TRACK = 'face@0.5,0.5,0';
/** The subject moves from the centre to the right edge within ten seconds, and gets twice as large. */
const samples = [
  [0, 0.5, 0.5, 0.1, 0.2, 1],
  [10, 1, 0.5, 0.2, 0.4, 1],
];
const tracks = { [TRACK]: { path: '/track.json', start: 0, end: 10 } };
const project = { ...projectWith([]), assets: { file: asset({ id: 'file', tracks }) } };
/** It starts at the fifth second of its file. */
const clip = newClip({
  ...{ id: 'clip', kind: 'video', name: '', trackId: '', assetId: 'file' },
  ...{ start: 2, duration: 2, offset: 5 },
});
/**
 * `ref` is the subject height at which the mask keeps its own size: a height of 0.3 against 0.2
 * makes it 1.5 times as large.
 */
const follow = { track: TRACK, size: true, ref: 0.2, pending: false };
const mask = { ...newMask('mask', 'ellipse', 1), x: 0.1, y: -0.1, w: 0.2, h: 0.4 };

beforeAll(async () => {
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ start: 0, end: 10, samples })));
  await loadTrack('/track.json');
});

// Halfway through the track the subject is at x 0.75 with height 0.3. Without `size`, x is 0.75 -
// 0.5 + 0.1 = 0.35; with it, 0.25 + 0.1 * 1.5 = 0.4. The last row names a track that the asset
// doesn't list, so the mask stays put.
test.each([
  ['stands where it was put', undefined, { x: 0.1, y: -0.1, w: 0.2, h: 0.4 }],
  ['goes with its subject', { ...follow, size: false }, { x: 0.35, y: -0.1, w: 0.2, h: 0.4 }],
  ['grows with it', follow, { x: 0.4, y: -0.15, w: 0.3, h: 0.6 }],
  ['waits until its place is settled', { ...follow, pending: true }, { x: 0.1, y: -0.1, w: 0.2, h: 0.4 }],
  ['waits for the track', { ...follow, track: 'face@0,0,0' }, { x: 0.1, y: -0.1, w: 0.2, h: 0.4 }],
])('a mask %s', (_, link, expected) => {
  const { x, y, w, h } = maskAt(project, clip, { ...mask, follow: link }, 2);
  // The expected records must list x, y, w and h in this order, since values are compared by
  // position.
  for (const [i, value] of [x, y, w, h].entries()) expect(value).toBeCloseTo(Object.values(expected)[i]!);
});

test('the shape of a colour node follows its subject', () => {
  const still = newColorLayer('still', '');
  const shape = { ...still.mask.shape, type: 'ellipse' as const, follow };
  const grade = { ...defaultGrade(), layers: [still, { ...still, mask: { ...still.mask, shape } }] };
  const [first, second] = withTrackedShapes(project, clip, grade, 2).layers!;
  // A layer that follows nothing must stay the same object, not an equal copy.
  expect(first).toBe(still);
  expect(second!.mask.shape.x).toBeCloseTo(0.25);
  expect(withTrackedShapes(project, clip, defaultGrade(), 2).layers).toBeUndefined();
});
