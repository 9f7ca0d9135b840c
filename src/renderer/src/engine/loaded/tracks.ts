/**
 * Loads motion tracks, by the paths of their files. They are small, and a new track always has a new path, so they are
 * never released.
 */

import { mediaUrl } from '#shared/mediaUrl.ts';
import { isRecord } from '#shared/shape.ts';
import type { TrackData } from '#shared/tracking/motionTrack.ts';
import { createLoader } from './createLoader.ts';

async function readTrack(path: string): Promise<TrackData | null> {
  const answer = await fetch(mediaUrl(path));
  return answer.ok ? validTrack(await answer.json()) : null;
}

/** The least length of a row: its time, the subject's box, and whether the subject was found. */
const ROW = 6;

function isRow(row: unknown): row is number[] {
  return Array.isArray(row) && row.length >= ROW && row.every(Number.isFinite);
}

/** Returns the valid rows of a track file: complete, and in rising time. Returns null when there are none. */
function validTrack(data: unknown): TrackData | null {
  if (!isRecord(data) || !Array.isArray(data.samples)) return null;
  const samples: number[][] = [];
  for (const row of data.samples) {
    if (isRow(row) && row[0]! > (samples.at(-1)?.[0] ?? Number.NEGATIVE_INFINITY)) samples.push(row);
  }
  const first = samples[0]?.[0];
  const last = samples.at(-1)?.[0];
  if (first === undefined || last === undefined) return null;
  const { start, end } = data;
  return { start: typeof start === 'number' ? start : first, end: typeof end === 'number' ? end : last, samples };
}

const tracks = createLoader(readTrack);
export const { get: getTrack, load: loadTrack, onChange: onTracksChanged } = tracks;

export function trackCount(): number {
  return tracks.values.size;
}
