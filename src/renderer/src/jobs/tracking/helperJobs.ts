/**
 * Jobs of the host's vision helper for the open project; `mattes.ts` and `tracks.ts` start them. The store keeps each
 * job that runs, and each that failed for as long as its result is needed, so that nothing is started twice.
 */

import type { Asset, Clip } from '#shared/project.ts';
import { reasonOf } from '#window/state/api.ts';
import { type EditorState, get, useStore } from '#window/state/core.ts';
import type { HelperJob } from '#window/state/fields/color.ts';

type Jobs = Record<string, HelperJob>;

/** Where the jobs of one kind are kept, and how the host ends one. */
export type JobTable = {
  read: () => Jobs;
  write: (jobs: Jobs) => void;
  cancel: (jobId: string) => Promise<void>;
};

/** Up to this length, in seconds, all of a film is worked on. */
const SHORT = 180;
/** Seconds that are added on either side, for a clip to grow into. */
const ROOM = 2;

/** The footage seconds to work on: of a long film only what the clips show. Null for all of it. */
export function usedSpan({ duration }: Asset, clips: readonly Clip[], picked?: number): HelperJob['span'] | null {
  if (duration <= SHORT || clips.length === 0) return null;
  const from = clips.map(({ offset }) => offset);
  const to = clips.map(({ offset, duration, speed }) => offset + duration * speed);
  // The moment at which the subject was picked has to be included.
  if (picked !== undefined) for (const times of [from, to]) times.push(picked);
  return {
    start: Math.max(0, Math.floor(Math.min(...from) - ROOM)),
    end: Math.min(duration, Math.ceil(Math.max(...to) + ROOM)),
  };
}

/** Starts a job unless there is one for the file as it is now. `ask` returns the host's id for it. */
export async function startHelperJob(
  { read, write, cancel }: JobTable,
  key: string,
  { span, modified }: Pick<HelperJob, 'span' | 'modified'>,
  ask: () => Promise<string>,
): Promise<void> {
  const before = read()[key];
  if (before && before.modified === modified) return;
  if (before?.jobId && before.error === undefined) cancel(before.jobId);
  const job: HelperJob = { jobId: '', progress: 0, span, modified };
  write({ ...read(), [key]: job });
  const answer = await ask().then(
    (jobId) => ({ jobId }),
    (error) => ({ jobId: '', error: reasonOf(error) }),
  );
  if (read()[key] === job) write({ ...read(), [key]: { ...job, ...answer } });
  else if (answer.jobId) await cancel(answer.jobId);
}

/** Drops all jobs but these. */
export function dropOtherJobs({ read, write, cancel }: JobTable, needed: ReadonlyMap<string, unknown>): void {
  const jobs = Object.entries(read());
  const stale = jobs.filter(([key]) => !needed.has(key));
  if (stale.length === 0) return;
  for (const [, { jobId, error }] of stale) if (jobId && error === undefined) cancel(jobId);
  write(Object.fromEntries(jobs.filter(([key]) => needed.has(key))));
}

type JobEvent<File> = { jobId: string } & ({ progress: number; fps?: number } | { error: string } | { file: File });

/** Handles an event of a job; `keep` receives the file of one that has succeeded. */
export function handleJobEvent<File>(
  { read, write }: JobTable,
  { jobId, ...told }: JobEvent<File>,
  keep: (assetId: string, name: string, file: File, span: HelperJob['span']) => void,
): void {
  const [key, job] = Object.entries(read()).find(([, job]) => job.jobId === jobId) ?? [];
  if (!key || !job) return;
  if (!('file' in told)) {
    write({ ...read(), [key]: { ...job, ...told } });
    return;
  }
  const { [key]: _, ...others } = read();
  write(others);
  const [assetId = '', name = ''] = key.split('|');
  keep(assetId, name, told.file, job.span);
}

/** Whether cut-outs or tracks are being made for the open project. */
export function isHelperBusy({ matteJobs, trackJobs }: Pick<EditorState, 'matteJobs' | 'trackJobs'>): boolean {
  return [matteJobs, trackJobs].flatMap(Object.values<HelperJob>).some(({ error }) => error === undefined);
}

/** Runs `sync` now and after each change of the project, once for a burst of them, and for a gesture when it ends. */
export function syncWithProject(sync: () => void): void {
  let isQueued = false;
  const run = () => {
    isQueued = false;
    if (!get().gesture) sync();
  };
  useStore.subscribe(({ project, gesture }, before) => {
    if (isQueued || gesture || (project === before.project && !before.gesture)) return;
    isQueued = true;
    queueMicrotask(run);
  });
  sync();
}
