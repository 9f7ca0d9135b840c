import { expect, it } from 'vitest';
import { createProject, newClip } from '../project.ts';
import { clipSnapPoints, snapDelta } from './snapping.ts';

it.each<[number[], number[], number, number | null]>([
  [[5], [4.95, 5.08], -0.05, 4.95],
  [[5, 7], [6.99, 4], -0.01, 6.99],
  [[5], [4.9, 5.1], -0.1, 4.9],
  [[5], [5.11], 0, null],
  [[5], [], 0, null],
])('edges %j near points %j', (edges, points, delta, line) => {
  const snap = snapDelta(edges, points, 80);
  expect(snap.delta).toBeCloseTo(delta);
  expect(snap.line).toBe(line);
});

it('things snap to edges and shown beats, but not to those of clips that move', () => {
  const { clips } = createProject();
  const beats = { bpm: 60, times: [0, 2, 3, 9], strong: [3], show: 'all' as const };
  clips.song = newClip({
    id: 'song',
    kind: 'audio',
    name: '',
    trackId: '',
    start: 10,
    duration: 4,
    offset: 1,
    speed: 2,
    beats,
  });
  clips.moving = newClip({ id: 'moving', kind: 'video', name: '', trackId: '', start: 1, duration: 1 });
  expect(clipSnapPoints(clips, new Set(['moving']))).toEqual([10, 14, 10.5, 11, 14]);
});
