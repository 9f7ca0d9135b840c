/**
 * Gets the tracks made that clips of the open sequence follow, and stores them on the media items. The other kind of
 * job is in `mattes.ts`.
 */

import type { TrackFile } from '#shared/media.ts';
import { type Asset, isHere, type Project } from '#shared/project.ts';
import { shownSequences } from '#shared/timeline/sequences.ts';
import {
  parseTrack,
  type TrackData,
  type TrackRequest,
  type TrackSpec,
  trackName,
} from '#shared/tracking/motionTrack.ts';
import { type NeededTrack, neededTracks, trackCovers, trackJobKey } from '#shared/tracking/neededTracks.ts';
import { loadTrack } from '#window/engine/loaded/tracks.ts';
import { api, reasonOf } from '#window/state/api.ts';
import { get, set } from '#window/state/core.ts';
import type { HelperJob } from '#window/state/fields/color.ts';
import { edit } from '#window/state/history.ts';
import { placeFollowers } from './follow.ts';
import {
  dropOtherJobs,
  handleJobEvent,
  type JobTable,
  startHelperJob,
  syncWithProject,
  usedSpan,
} from './helperJobs.ts';

const TRACK_JOBS: JobTable = {
  read: () => get().trackJobs,
  write: (trackJobs) => set({ trackJobs }),
  cancel: (jobId) => api.trackCancel(jobId),
};

/** The tracks that are still missing, by the keys of their jobs. Media whose files are missing have to wait. */
function missingTracks(project: Project): Map<string, NeededTrack> {
  const needed = new Map<string, NeededTrack>();
  for (const need of shownSequences(project).flatMap((sequence) => neededTracks(sequence))) {
    const asset = project.assets[need.assetId];
    if (!isHere(asset)) continue;
    const key = trackJobKey(need.assetId, need.track);
    const footage = [...(needed.get(key)?.footage ?? []), ...need.footage];
    needed.set(key, { ...need, footage });
  }
  return new Map([...needed].filter(([, need]) => !trackCovers(project.assets[need.assetId]!, need)));
}

function startTrack(key: string, asset: Asset, { track, footage }: NeededTrack): void {
  const spec = parseTrack(track);
  if (!spec) return;
  const span = usedSpan(asset, footage, spec.mode === 'camera' ? undefined : spec.t);
  const work = { span: span ?? { start: 0, end: asset.duration }, modified: asset.modified };
  startHelperJob(TRACK_JOBS, key, work, () => api.trackStart({ input: asset.path, spec, ...span }));
}

/**
 * Starts the jobs for missing tracks, ends those that nothing needs any more, and connects clips to tracks that have
 * arrived.
 */
export function syncTracks(): void {
  const { project } = get();
  const needed = missingTracks(project);
  dropOtherJobs(TRACK_JOBS, needed);
  for (const [key, need] of needed) startTrack(key, project.assets[need.assetId]!, need);
  placeFollowers();
}

/**
 * Stores a finished track. It counts for the whole span that was asked for: a subject that is gone earlier stays where
 * it was last.
 */
function keepTrack(assetId: string, name: string, file: TrackFile, span: HelperJob['span']): void {
  const start = Math.min(file.start, span.start);
  const end = Math.max(file.end, span.end);
  edit(({ assets }) => {
    const asset = assets[assetId];
    if (asset) asset.tracks = { ...asset.tracks, [name]: { ...file, start, end } };
  }, false);
}

export function watchTracks(): void {
  api.onTrack((event) => handleJobEvent(TRACK_JOBS, event, keepTrack));
  syncWithProject(syncTracks);
}

export type MadeTrack = {
  name: string;
  data: TrackData | null;
  /** Why there is none. */
  error?: string;
};

/** Makes a track of a whole file, for code that waits for it and without a clip that follows it. */
export async function runTrackJob(
  asset: Asset,
  spec: TrackSpec,
  onProgress?: (progress: number) => void,
): Promise<MadeTrack> {
  const name = trackName(spec);
  const known = asset.tracks?.[name];
  const there = known ? await loadTrack(known.path) : null;
  if (there) return { name, data: there };
  const made = await requestTrack({ input: asset.path, spec }, onProgress);
  if ('error' in made) return { name, data: null, error: made.error };
  keepTrack(asset.id, name, made.file, { start: 0, end: asset.duration });
  const data = await loadTrack(made.file.path);
  return data ? { name, data } : { name, data: null, error: 'unreadable' };
}

function requestTrack(
  request: TrackRequest,
  onProgress?: (progress: number) => void,
): Promise<{ file: TrackFile } | { error: string }> {
  return new Promise((resolve) => {
    const end = (result: { file: TrackFile } | { error: string }) => {
      stop();
      resolve(result);
    };
    // Events can come before the job's id does.
    const stop = api.onTrack(async (event) => {
      if (event.jobId !== (await started)) return;
      if ('progress' in event) onProgress?.(event.progress);
      else end(event);
    });
    const started = api.trackStart(request).catch((error) => end({ error: reasonOf(error) }));
  });
}
