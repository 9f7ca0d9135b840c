/** For tests: loads a motion track from these samples instead of from a file. */

import { vi } from 'vitest';
import type { TrackData } from '#shared/tracking/motionTrack.ts';
import { loadTrack } from './tracks.ts';

export async function loadTestTrack(path: string, samples: number[][]): Promise<TrackData> {
  vi.stubGlobal('fetch', async () => Response.json({ samples }));
  const track = await loadTrack(path);
  vi.unstubAllGlobals();
  return track!;
}
