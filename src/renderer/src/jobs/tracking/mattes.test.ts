/*
 * Checks that edits to the project alone start, widen and cancel matte jobs. A fake host records
 * each request and cancellation, and `tell` plays the helper's answers back into the watcher.
 * Tests change the store, wait for `settled`, and then compare the host's lists with `matteJobs`
 * and with the mattes kept on the media item. The watcher is registered once and lives through all
 * tests, so `beforeEach` has to clear what the last one left running.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { defaultGrade, defaultMask, newColorLayer } from '#shared/color/grade.ts';
import type { MatteEvent, MatteRequest } from '#shared/media.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { stashOf } from '#shared/timeline/sequences.ts';
import { newMatte, PERSON_USE } from '#shared/tracking/mattes.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { retryMatte, watchMattes } from './mattes.ts';

const { get, set } = store;

const asked: MatteRequest[] = [];
const cancelled: string[] = [];
let tell: (event: MatteEvent) => void;

// `push` returns the new length, so the ids count from `job1` and start over whenever `asked` is
// emptied.
host.matteStart = async (request) => `job${asked.push(request)}`;
host.matteCancel = async (jobId) => {
  cancelled.push(jobId);
};
// Keeps the watcher's listener, so that a test can send events at a moment of its choice.
host.onMatte = (hear) => {
  tell = hear;
  return () => {};
};
// Has to come after the host's functions are set, because it subscribes at once and `tell` is
// empty until then.
watchMattes();

/** Lets what is queued and answered come through. */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** Opens a project that shows footage of one long film. */
async function open(clips: Partial<Clip>[], file: Partial<Asset> = {}): Promise<void> {
  // Clips begin 20 seconds apart and last 10, so they don't overlap unless a test says otherwise.
  const rows = clips.map((clip, i) => ({ id: `clip${i}`, assetId: 'film', start: 20 * i, duration: 10, ...clip }));
  const project = { ...projectWith(rows), assets: { film: asset({ id: 'film', duration: 600, ...file }) } };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
  await settled();
}

// Opening an empty project comes first: it ends jobs that are still running, and those
// cancellations would otherwise count for the next test.
beforeEach(async () => {
  await open([]);
  asked.length = 0;
  cancelled.length = 0;
});

const KEY = 'film|person2';
const cut = { cutout: PERSON_USE };
const file = { path: '/cache/m.mp4', start: 298, end: 331, width: 64, height: 36 };

test('clips of one film share a matte, which is made once over all that they show', async () => {
  // The first clip shows seconds 300.4 to 315.4 of the film, as 10 seconds at speed 1.5 use up 15,
  // and the second 320.6 to 330.6. The one request reaches from 298 to 333, a little beyond both.
  // The third clip isn't cut out and adds nothing.
  await open([{ ...cut, offset: 300.4, speed: 1.5 }, { ...cut, offset: 320.6 }, {}]);
  expect(asked).toEqual([{ input: '/media/film.mp4', image: false, mode: 'person', start: 298, end: 333 }]);
  tell({ jobId: 'job1', progress: 0.4, fps: 21 });
  tell({ jobId: 'another', error: 'stopped' });
  expect(get().matteJobs[KEY]).toMatchObject({ jobId: 'job1', progress: 0.4, fps: 21 });

  // The pictures end before the sound does.
  tell({ jobId: 'job1', file });
  await settled();
  expect(get().matteJobs).toEqual({});
  // The file ends at 331 but is stored with the end that was asked for, 333. With its own end it
  // could look incomplete and be asked for again.
  expect(get().project.assets.film!.mattes).toEqual({ person2: { ...file, end: 333 } });
  // Storing a matte leaves no step in the undo history.
  expect([asked.length, get().past.length]).toEqual([1, 0]);

  // The clip now shows 400 to 410, which the stored matte doesn't reach. The new request still
  // starts at 298, since it has to serve the first clip as well.
  store.updateClip('clip1', { offset: 400 });
  await settled();
  expect(asked[1]).toMatchObject({ start: 298, end: 412 });
});

// The clip's first second lies before the film's start, where no matte can exist. A file from 0
// has to count as complete, or each sync would ask anew.
test('a clip that begins before its film asks once', async () => {
  await open([{ ...cut, offset: -1 }]);
  tell({ jobId: 'job1', file: { ...file, start: 0 } });
  await settled();
  expect([asked.length, get().matteJobs]).toEqual([1, {}]);
});

test('a job ends with the last clip that needs it, also when its id comes too late', async () => {
  await open([cut]);
  store.setCutout('clip0', null);
  await settled();
  expect([cancelled, get().matteJobs]).toEqual([['job1'], {}]);

  // One microtask is enough for the job to be entered, but not for the host's id to arrive, so the
  // entry still has an empty `jobId`.
  store.setCutout('clip0', 'person');
  await Promise.resolve();
  expect(get().matteJobs[KEY]).toMatchObject({ jobId: '' });
  // The need ends before there is an id to cancel. `job2` is cancelled once its id is known.
  store.setCutout('clip0', null);
  await settled();
  expect([cancelled, get().matteJobs]).toEqual([['job1', 'job2'], {}]);
});

test('comparing with and without the colours doesn’t end the work on their mattes', async () => {
  const node = newColorLayer('node', '');
  await open([{ color: { ...defaultGrade(), layers: [{ ...node, mask: { ...node.mask, matte: PERSON_USE } }] } }]);
  store.setColorOn('clip0', false);
  await settled();
  store.setColorNodeOn('clip0', 'node', false);
  await settled();
  expect([asked.length, cancelled]).toEqual([1, []]);
});

test('a failure stays until it is tried again', async () => {
  await open([cut]);
  // The failed entry stays in `matteJobs`, and this keeps later edits from asking again.
  tell({ jobId: 'job1', error: 'nothing-there' });
  store.undo();
  store.updateClip('clip0', { name: 'other' });
  await settled();
  expect([asked.length, get().matteJobs[KEY]?.error]).toEqual([1, 'nothing-there']);
  const { matteStart } = host;
  // This replacement doesn't record its request, so the count stays at 1 until the old function is
  // back.
  host.matteStart = () => Promise.reject(new Error('No answer'));
  retryMatte('film', PERSON_USE);
  await settled();
  expect(get().matteJobs[KEY]).toMatchObject({ jobId: '', error: 'No answer' });
  host.matteStart = matteStart;
  retryMatte('film', PERSON_USE);
  await settled();
  expect([asked.length, get().matteJobs[KEY]?.error]).toEqual([2, undefined]);
});

test('what a nested sequence shows is needed too, and one that isn’t shown waits', async () => {
  await open([cut]);
  const inner = get().project;
  const outer = projectWith([{ id: 'nest', start: 0, duration: 5, nest: { seqId: inner.seqId } }]);
  const sequences = { [inner.seqId]: stashOf(inner) };
  // The clip that needs the matte is now in a stashed sequence, reached only through `nest`. The
  // running job goes on.
  set({ project: { ...outer, assets: inner.assets, sequences } });
  await settled();
  expect([asked.length, cancelled]).toEqual([1, []]);
  // Without the nest clip, nothing that is shown leads to the inner sequence, and its job ends.
  set({ selection: ['nest'] });
  store.deleteSelection();
  await settled();
  expect(cancelled).toEqual(['job1']);
});

test('a drag asks for nothing before it ends, and media that aren’t there wait for their files', async () => {
  const pending = { provider: 'drive', fileId: '', url: '', total: 1, from: '', pending: true } as const;
  await open([cut], { cloud: pending });
  expect(asked).toEqual([]);
  // The file becomes available in the middle of the gesture, yet the request goes out only after
  // the gesture has ended.
  store.beginGesture();
  store.patchAsset('film', { cloud: { ...pending, pending: false } });
  await settled();
  expect(asked).toEqual([]);
  store.endGesture();
  await settled();
  expect(asked).toHaveLength(1);
});

test('pictures can lose a plain background, and a new cut-out keeps the edge of the last', async () => {
  await open([{ kind: 'image' }], { kind: 'image', duration: 0, proxyPath: '/cache/photo.png' });
  store.setCutout('clip0', 'flat');
  store.updateCutout('clip0', { shrink: 0.2, tolerance: 0.4 });
  // The new kind keeps `shrink` but not `tolerance`. All three changes come before the queued
  // sync, so only `auto` is asked for, without a span because it is a picture.
  store.setCutout('clip0', 'auto');
  expect(get().project.clips.clip0!.cutout).toEqual({ ...newMatte('auto'), shrink: 0.2 });
  await settled();
  expect(asked).toEqual([{ input: '/cache/photo.png', image: true, mode: 'auto' }]);
  await open([cut]);
  store.setCutout('clip0', 'flat');
  // A video can't take the `flat` kind: the clip keeps the very same cut-out object.
  expect(get().project.clips.clip0!.cutout).toBe(PERSON_USE);
});

test('a colour node can be limited to what was pointed at', async () => {
  await open([{ color: { ...defaultGrade(), layers: [{ ...newColorLayer('node', ''), mask: defaultMask() }] } }]);
  const point = { x: 0.5, y: 0.5, t: 100 };
  set({ pickingObject: 'layer' });
  // The clip shows only seconds 0 to 10, but the point was set at 100, so the request is stretched
  // to 102.
  store.setLayerMatte('clip0', 'node', 'object', { point, invert: true });
  expect(get().pickingObject).toBeNull();
  expect(get().project.clips.clip0!.color!.layers![0]!.mask).toMatchObject({ invert: true, matte: { point } });
  await settled();
  // What was pointed at has to be seen.
  expect(asked).toMatchObject([{ mode: 'object', point, start: 0, end: 102 }]);
});
