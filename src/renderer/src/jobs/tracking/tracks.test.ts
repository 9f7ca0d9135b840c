/*
 * Checks both ways to a track: the watcher, which makes what the open project's clips need, and
 * `runTrackJob`, which makes one for a caller that waits. A fake host numbers the requests and
 * passes events to every listener, because both ways listen at the same time. Finished files are
 * read through a replaced `fetch`, so a path alone decides whether a track has samples.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { TrackEvent } from '#shared/media.ts';
import type { Clip } from '#shared/project.ts';
import { CAMERA_TRACK, type TrackRequest } from '#shared/tracking/motionTrack.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { runTrackJob, watchTracks } from './tracks.ts';

const { get, set } = store;

const asked: TrackRequest[] = [];
const cancelled: string[] = [];
const listeners = new Set<(event: TrackEvent) => void>();
const tell = (event: TrackEvent) => {
  // Goes through a copy, as a listener may remove itself while it is being told.
  for (const hear of [...listeners]) hear(event);
};

host.trackStart = async (request) => `job${asked.push(request)}`;
host.trackCancel = async (jobId) => {
  cancelled.push(jobId);
};
host.onTrack = (hear) => {
  listeners.add(hear);
  return () => listeners.delete(hear);
};
const samples = [[0, 0.5, 0.5, 0.2, 0.2, 1]];
// A path with `bad` in it gives a track without samples, which counts as unreadable.
vi.stubGlobal('fetch', async (url: string) => Response.json({ samples: url.includes('bad') ? [] : samples }));
watchTracks();

const settled = () => new Promise((resolve) => setTimeout(resolve));

async function open(clips: Partial<Clip>[]): Promise<void> {
  const rows = clips.map((clip, i) => ({ id: `clip${i}`, assetId: 'film', start: 20 * i, duration: 10, ...clip }));
  const project = { ...projectWith(rows), assets: { film: asset({ id: 'film', duration: 600 }) } };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
  await settled();
}

// The empty project ends leftover jobs first, then the lists are cleared of them.
beforeEach(async () => {
  await open([]);
  asked.length = 0;
  cancelled.length = 0;
});

const steady = { lock: { mode: 'smooth', smooth: 0.5, fill: true, track: CAMERA_TRACK } } as const;
const tracks = () => get().project.assets.film!.tracks;

test('a second clip is steadied too: its part of the film is measured with the first one’s, which goes on meanwhile', async () => {
  await open([{ ...steady, offset: 100 }, { offset: 400 }]);
  expect(asked).toMatchObject([{ spec: { mode: 'camera' }, start: 98, end: 112 }]);
  // A film's first and last frames can lack a little.
  tell({ jobId: 'job1', file: { path: '/1', start: 98.2, end: 111.5 } });
  await settled();
  // The stored span is the one asked for, 98 to 112, not the file's 98.2 to 111.5. The clip
  // therefore counts as covered and no second request follows.
  expect(tracks()).toEqual({ [CAMERA_TRACK]: { path: '/1', start: 98, end: 112 } });
  expect(asked).toHaveLength(1);

  store.updateClip('clip1', steady);
  await settled();
  // The second clip shows 400 to 410, and one track has to hold both parts, so the whole stretch
  // between them is measured too.
  expect(asked[1]).toMatchObject({ start: 98, end: 412 });
  // The old track stays in use until the longer one arrives.
  expect(tracks()?.[CAMERA_TRACK]?.path).toBe('/1');
  // Takes the second clip's lock back. The stored track covers the first clip, so `job2` has no
  // purpose left.
  store.undo();
  await settled();
  expect([cancelled, get().trackJobs]).toEqual([['job2'], {}]);
});

test('the moment at which a face was picked is always part of what is tracked', async () => {
  const face = { ...steady.lock, mode: 'centre', track: 'face@0.500,0.400,12.50' } as const;
  await open([{ offset: 300, lock: face }]);
  // The clip shows 300 to 310, but the face was picked at 12.5, so tracking starts at 10.
  expect(asked).toMatchObject([{ spec: { mode: 'face', t: 12.5 }, start: 10, end: 312 }]);
});

test('a track can be made for someone who waits for it, whatever is told before the job has its id', async () => {
  const spec = { mode: 'face', x: 0.5, y: 0.4, t: 5 } as const;
  const film = get().project.assets.film!;
  const seen: number[] = [];
  const make = (path: string) => {
    const made = runTrackJob(film, spec, (progress) => seen.push(progress));
    // The request has already gone out when `runTrackJob` returns its promise, so the length of
    // `asked` gives this job's number.
    const jobId = `job${asked.length}`;
    // All three events are sent before the id has arrived. The listener waits for it, then drops
    // the other job's event and takes its own in order.
    tell({ jobId: 'another', error: 'stopped' });
    tell({ jobId, progress: 0.5 });
    tell({ jobId, file: { path, start: 0, end: 600 } });
    return made;
  };
  expect(await make('/bad')).toEqual({ name: 'face@0.500,0.400,5.00', data: null, error: 'unreadable' });
  // `film` is the object from before the first run and has no tracks, so a second request is made.
  expect(await make('/good')).toMatchObject({ data: { samples } });
  // The item read from the store now has the good track, which is loaded without a third request.
  expect(await runTrackJob(get().project.assets.film!, spec)).toMatchObject({ data: { samples } });
  expect([asked, seen]).toEqual([Array(2).fill({ input: film.path, spec }), [0.5, 0.5]]);
  // Only the watcher still listens: each finished run has removed its own listener.
  expect(listeners.size).toBe(1);
});
