import '#window/state/testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { defaultGrade, defaultMask, newColorLayer } from '#shared/color/grade.ts';
import { DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import { newMask } from '#shared/layers/mask.ts';
import { newRetouch } from '#shared/layers/retouch.ts';
import { LINK_ENDED } from '#shared/media.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { DEFAULT_LOCK } from '#shared/tracking/lock.ts';
import { newMatte } from '#shared/tracking/mattes.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { loadTestTrack } from '#window/engine/loaded/testTracks.ts';
import { set } from '#window/state/core.ts';
import { useCloud } from '#window/state/media/cloud.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { newText } from '#window/state/text/texts.ts';
import { cleanSounds, expectReady, missingFiles, unfinishedAt } from './exportChecks.ts';

const CLEAN = { mode: 'voice', denoise: 2, hum: true, deess: false, level: true } as const;
const matte = (start: number, end: number) => ({ path: '/m.mp4', start, end, width: 1, height: 1 });

beforeEach(() => {
  host.fileExists = async (path) => path !== '/media/gone.mp4';
});

/** A project that shows one clip of four seconds, from second 2 of its file on. */
function showing(clip: Partial<Clip>, file: Partial<Asset> = {}, ...others: Partial<Clip>[]) {
  const rows = [clip, ...others].map((row, i) => ({ id: `clip${i}`, start: 0, duration: 4, offset: 2, ...row }));
  const project = projectWith(rows.map((row) => ({ assetId: 'file', ...row })));
  return { ...project, assets: { file: asset({ id: 'file', ...file }) } };
}

const ON_CARD: Partial<Clip> = {
  kind: 'text',
  assetId: undefined,
  carousel: { ...DEFAULT_CAROUSEL, items: ['file'] },
};
const pending = { provider: 'drive', fileId: '', url: '', total: 1, from: '', pending: true } as const;
function selecting(enabled: boolean) {
  const mask = { ...defaultMask(), matte: newMatte('subject') };
  return { ...defaultGrade(), layers: [{ ...newColorLayer('node', ''), enabled, mask }] };
}

useCloud.setState({
  progress: { '/ended.mp4': { path: '/ended.mp4', received: 0, total: 1, done: false, error: LINK_ENDED } },
});

test.each<[string | null, string, ReturnType<typeof showing>]>([
  [null, 'plain footage', showing({})],
  ['cloud-not-ready', 'a file that is still coming', showing({}, { cloud: pending })],
  ['link-ended', 'one whose link has expired', showing({}, { cloud: pending, path: '/ended.mp4' })],
  ['cloud-not-ready', 'a card whose file is still coming', showing(ON_CARD, { cloud: pending })],
  [null, 'one that only a clip uses which is switched off', showing({ disabled: true }, { cloud: pending })],
  ['file-gone', 'a file that was there', showing({}, { path: '/media/gone.mp4' })],
  [null, 'a file that is known to be missing', showing({ cutout: newMatte('person') }, { missing: true })],
  ['matte-not-ready', 'a cut-out', showing({ cutout: newMatte('person') })],
  [
    'matte-not-ready',
    'another one’s cut-out',
    showing({ cutout: newMatte('subject') }, { mattes: { person2: matte(0, 10) } }),
  ],
  ['matte-not-ready', 'half a cut-out', showing({ cutout: newMatte('person') }, { mattes: { person2: matte(0, 5) } })],
  [null, 'a whole one', showing({ cutout: newMatte('person') }, { mattes: { person2: matte(2.04, 5.92) } })],
  ['matte-not-ready', 'a title behind a person', showing({}, {}, { kind: 'text', behind: { target: 'clip0' } })],
  ['matte-not-ready', 'a selected subject', showing({ color: selecting(true) })],
  [null, 'a selection that is switched off', showing({ color: selecting(false) })],
])('a film is refused with %s for %s', async (error, _, project) => {
  const told = await expectReady(project).then(
    () => null,
    ({ failure }) => failure,
  );
  const name = error === 'matte-not-ready' ? 'clip0' : 'file.mp4';
  expect(told).toEqual(error && { ok: false, error, names: [name] });
});

/** The same, with its clips on a track that is hidden, or with only those of a second one there. */
function hiding(project: ReturnType<typeof showing>, id?: string) {
  const track = { ...project.tracks[0]!, id: 'hidden', hidden: true };
  const clips = Object.values(project.clips).map((clip) =>
    id && clip.id !== id ? clip : { ...clip, trackId: 'hidden' },
  );
  return {
    ...project,
    tracks: [track, ...project.tracks],
    clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])),
  };
}

const CUT = { cutout: newMatte('person'), name: 'cut' };
const TITLE: Partial<Clip> = { kind: 'text', assetId: undefined, behind: { target: 'clip0' } };

test.each<[string | null, string, ReturnType<typeof showing>]>([
  [null, 'a hidden track', hiding(showing({ ...CUT, lock: { ...DEFAULT_LOCK, track: 'face@0.500,0.500,3.00' } }))],
  [null, 'a hidden title behind a person', hiding(showing({}, {}, TITLE), 'clip1')],
  [null, 'a file that only a hidden track shows', hiding(showing({}, { path: '/media/gone.mp4', hasAudio: false }))],
  ['file-gone', 'one that is heard from there', hiding(showing({}, { path: '/media/gone.mp4' }))],
  [null, 'what comes after the exported part', showing({}, {}, { ...CUT, start: 4 })],
  ['matte-not-ready', 'what is in it', showing({}, {}, { ...CUT, start: 3.9 })],
])('of what isn’t in the film nothing is missed: %s for %s', async (error, _, project) => {
  const told = expectReady(project, { start: 1, end: 4 });
  if (error === null) await told;
  else await expect(told).rejects.toMatchObject({ failure: { error } });
});

test('what is seen at a moment without its cut-out is named', async () => {
  const project = showing({}, {}, { ...CUT, start: 4 });
  expect([await unfinishedAt(project, 3.9), await unfinishedAt(project, 4)]).toEqual([[], ['cut']]);
});

const FACE = 'face@0.500,0.500,3.00';
const lock = { ...DEFAULT_LOCK, track: FACE };
const following = (pending: boolean) => ({ track: FACE, size: true, ref: 0, pending });
const mask = (pending: boolean) => ({ masks: [{ ...newMask('m', 'rect', 1), follow: following(pending) }] });
const to = (end: number, path = '/there.json') => ({ tracks: { [FACE]: { path, start: 0, end } } });

test.each<[string, ReturnType<typeof showing>, boolean]>([
  ['isn’t tracked', showing({ lock }), false],
  ['isn’t tracked, but switched off', showing({ lock, disabled: true }), true],
  ['isn’t tracked in a file that is missing', showing({ lock }, { missing: true }), true],
  ['is tracked', showing({ lock }, to(6)), true],
  ['is tracked for half of its length', showing({ lock }, to(4)), false],
  ['has a track that can’t be read', showing({ lock }, to(6, '/gone.json')), false],
  ['has a mask that waits to be settled', showing(mask(true), to(6)), false],
  ['has a mask that follows', showing(mask(false), to(6)), true],
])('whether there is a film of a clip that %s', async (_, project, isReady) => {
  await loadTestTrack('/there.json', [[0, 0.5, 0.5, 0.1, 0.1, 1]]);
  const told = expectReady(project);
  if (isReady) await told;
  else await expect(told).rejects.toMatchObject({ failure: { error: 'track-not-ready', names: ['clip0'] } });
});

test('what asked for a face that the shot doesn’t show keeps no film waiting; a title is named by its words', async () => {
  const retouch = { ...newRetouch(FACE), eyes: 1 };
  const follow = { clipId: 'clip0', ...following(true) };
  const text = { ...newText(projectWith([]), 'Mona Zaki\nactress') };
  const title = { kind: 'text', name: 'Text', assetId: undefined, text, follow } as const;
  const project = showing({ retouch, lock, ...mask(true) }, {}, title);
  const job = { jobId: '1', progress: 0, span: { start: 0, end: 10 } };
  const key = trackJobKey('file', FACE);
  for (const error of [undefined, 'stopped', 'nothing-there']) {
    set({ trackJobs: { [key]: { ...job, error } } });
    const names = ['clip0', 'Mona Zaki'];
    await expect(expectReady(project)).rejects.toMatchObject({ failure: { error: 'track-not-ready', names } });
  }
  set({ trackJobs: { [key]: { ...job, error: 'no-face' } } });
  await expectReady(project);
  set({ trackJobs: {} });
});

test('files that a film or a part of it lacks are named, each once', () => {
  const project = showing({}, { missing: true }, {});
  expect(missingFiles(project, null)).toEqual(['file.mp4']);
  expect(missingFiles(project, { start: 0, end: 1 })).toEqual(['file.mp4']);
  expect(missingFiles(project, { start: 4, end: 5 })).toEqual([]);
  expect(missingFiles(showing({ disabled: true }, { missing: true }), null)).toEqual([]);
});

test('a film has the cleaned sounds that its clips ask for, or isn’t made', async () => {
  host.makeClean = async ({ id }) => `/cache/${id}-clean.wav`;
  const plain = { ...CLEAN, denoise: 0, hum: false, level: false };
  const project = showing({ clean: CLEAN }, {}, { clean: plain }, { clean: CLEAN, muted: true }, {});
  expect([...(await cleanSounds(project))]).toEqual([['clip0', '/cache/file-clean.wav']]);

  host.makeClean = async () => null;
  await expect(cleanSounds(project)).rejects.toMatchObject({ failure: { error: 'clean-failed', names: ['clip0'] } });
});
