/**
 * Gets the mattes made by which clips of the open sequence are cut out, and stores them on the media items. The other
 * kind of job is in `tracks.ts`.
 */

import type { MatteFile } from '#shared/media.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import { type Asset, type Clip, isHere, type Project } from '#shared/project.ts';
import { shownSequences } from '#shared/timeline/sequences.ts';
import { type MatteUse, matteId, matteJobKey } from '#shared/tracking/mattes.ts';
import { matteCovers, mattesToMake } from '#shared/tracking/neededMattes.ts';
import { api } from '#window/state/api.ts';
import { get, set } from '#window/state/core.ts';
import type { HelperJob } from '#window/state/fields/color.ts';
import { edit } from '#window/state/history.ts';
import {
  dropOtherJobs,
  handleJobEvent,
  type JobTable,
  startHelperJob,
  syncWithProject,
  usedSpan,
} from './helperJobs.ts';

const MATTE_JOBS: JobTable = {
  read: () => get().matteJobs,
  write: (matteJobs) => set({ matteJobs }),
  cancel: (jobId) => api.matteCancel(jobId),
};

/** A matte, and the clips that show its footage. */
type Need = { asset: Asset; use: MatteUse; clips: Clip[] };

/** The mattes that are still missing, by the keys of their jobs. Media whose files are missing have to wait. */
function missingMattes(project: Project): Map<string, Need> {
  const needed = new Map<string, Need>();
  for (const sequence of shownSequences(project)) {
    for (const clip of listClips(sequence.clips)) {
      const asset = project.assets[clip.assetId ?? ''];
      if (!isHere(asset) || asset.kind === 'audio') continue;
      for (const use of mattesToMake(clip, sequence)) {
        const key = matteJobKey(asset.id, matteId(use));
        const known = needed.get(key);
        if (known) known.clips.push(clip);
        else needed.set(key, { asset, use, clips: [clip] });
      }
    }
  }
  const covers = ({ asset, use, clips }: Need) => clips.every((clip) => matteCovers(asset, matteId(use), clip));
  return new Map([...needed].filter(([, need]) => !covers(need)));
}

function startMatte(key: string, { asset, use, clips }: Need): void {
  const { kind, point, tolerance, inner } = use;
  const image = asset.kind === 'image';
  const span = image ? null : usedSpan(asset, clips, point?.t);
  // The helper can't open every picture that the window has a copy of.
  const input = image ? (asset.proxyPath ?? asset.path) : asset.path;
  const flat = kind === 'flat' ? { tolerance, inner } : {};
  const work = { span: span ?? { start: 0, end: asset.duration }, modified: asset.modified };
  startHelperJob(MATTE_JOBS, key, work, () => api.matteStart({ input, image, mode: kind, point, ...span, ...flat }));
}

/** Starts the jobs for missing mattes, and ends those that nothing needs any more. */
export function syncMattes(): void {
  const needed = missingMattes(get().project);
  dropOtherJobs(MATTE_JOBS, needed);
  for (const [key, need] of needed) startMatte(key, need);
}

/** Stores a finished matte. A film's pictures can end before its sound: the matte counts as complete all the same. */
function keepMatte(assetId: string, name: string, file: MatteFile, { end }: HelperJob['span']): void {
  edit(({ assets }) => {
    const asset = assets[assetId];
    if (asset) asset.mattes = { ...asset.mattes, [name]: { ...file, end: Math.max(file.end, end) } };
  }, false);
}

export function watchMattes(): void {
  api.onMatte((event) => handleJobEvent(MATTE_JOBS, event, keepMatte));
  syncWithProject(syncMattes);
}

/** Tries again to make a matte that has failed. */
export function retryMatte(assetId: string, use: MatteUse): void {
  const { [matteJobKey(assetId, matteId(use))]: _, ...others } = get().matteJobs;
  set({ matteJobs: others });
  syncMattes();
}
