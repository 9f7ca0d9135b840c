/**
 * The motion tracks that frames read, by their files' paths. They are small, and a track made anew has a new path, so
 * they are kept as long as the window is open.
 */

import { mediaUrl } from '#shared/mediaUrl.ts';
import { isRecord } from '#shared/shape.ts';
import type { TrackData } from '#shared/tracking/trackName.ts';

const tracks = new Map<string, TrackData>();
const loads = new Map<string, Promise<TrackData | null>>();
const failed = new Set<string>();
const listeners = new Set<() => void>();

/** For drawing: a track that isn't there yet is sent for once, and its coming told to `onTracksChanged`. */
export function getTrack(path: string): TrackData | null {
  const track = tracks.get(path);
  if (track) return track;
  if (!failed.has(path)) loadTrack(path);
  return null;
}

/** Answers null for a file that can't be read, which the next call tries again. */
export function loadTrack(path: string): Promise<TrackData | null> {
  const track = tracks.get(path);
  if (track) return Promise.resolve(track);
  const running = loads.get(path);
  if (running) return running;
  const load = read(path).then((data) => {
    loads.delete(path);
    if (!data) {
      failed.add(path);
      return null;
    }
    failed.delete(path);
    tracks.set(path, data);
    for (const changed of listeners) changed();
    return data;
  });
  loads.set(path, load);
  return load;
}

async function read(path: string): Promise<TrackData | null> {
  try {
    const answer = await fetch(mediaUrl(path));
    return answer.ok ? checked(await answer.json()) : null;
  } catch {
    return null;
  }
}

/** A row has at least its time, the subject's box, and whether it was seen. */
const ROW = 6;

function isRow(row: unknown): row is number[] {
  return Array.isArray(row) && row.length >= ROW && row.every(Number.isFinite);
}

/** What can be used of a track file: whole rows in rising time. Null when none can. */
function checked(data: unknown): TrackData | null {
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

export function trackCount(): number {
  return tracks.size;
}

/** Calls back whenever a track has come; answers how to end that. */
export function onTracksChanged(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}
