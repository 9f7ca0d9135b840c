import { expect, it } from 'vitest';
import { newClip } from '../project.ts';
import { beatsOnTimeline } from './beats.ts';

it('a clip shows only the beats of the footage it plays, with a speed ramp too', () => {
  const beats = { bpm: 60, times: [0, 1, 2, 3, 4, 5], strong: [2], show: 'all' as const };
  const song = newClip({ kind: 'audio', name: '', trackId: '', start: 10, duration: 1, offset: 1, speed: 2, beats });
  const ramp = [{ x: 0, v: 2 }];
  for (const clip of [song, { ...song, ramp }])
    expect(beatsOnTimeline(clip).map(({ t, strong }) => [+t.toFixed(6), strong])).toEqual([
      [10, false],
      [10.5, true],
      [11, false],
    ]);
});
