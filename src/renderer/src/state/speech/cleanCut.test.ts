/*
 * Drives the clean cut through the store: which clip the window opens on, what happens to the
 * timeline when cuts are applied, and how settings and heard words are kept. Most cases start from
 * the small timeline built before each test and compare project objects by identity or value to
 * see whether an edit took place. Cuts are given in seconds of the media file, while clips lie in
 * seconds of the timeline, so the expected numbers pass through each clip's offset and speed.
 * Settings and heard words live outside the project, so the tests that touch them stub or clear
 * that state themselves.
 */
import '../testing.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { withClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_DUCK } from '#shared/sound/duck.ts';
import { type CleanOptions, type CutKind, DEFAULT_CLEAN_CUT } from '#shared/speech/cleanCut.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set } = store;

/**
 * Times are seconds of the file, not of the timeline. The id comes from the start, so cuts in one
 * list need different starts.
 */
const cut = (start: number, end: number, on = true) => {
  return { id: `${start}`, start, end, on, kinds: ['pause' as CutKind], words: [] };
};

beforeEach(() => {
  // At double speed, the 10 s of `long` play 20 s of the film, from 20 to 40. `silent` lasts
  // longest but has no sound, so length alone must not win.
  const project = projectWith([
    { id: 'title', kind: 'text', start: 0, duration: 30 },
    { id: 'short', start: 0, duration: 4, assetId: 'film' },
    { id: 'long', start: 4, duration: 10, assetId: 'film', offset: 20, speed: 2 },
    { id: 'silent', start: 14, duration: 20, assetId: 'picture' },
  ]);
  project.assets.picture = asset({ id: 'picture', kind: 'image', hasAudio: false });
  project.assets.film = asset({ id: 'film', duration: 60 });
  // Emptying `past` lets a test compare it with exactly one undo step.
  set({ ...store.CLIP_STATE, project, past: [], future: [] });
  // The window has its own store, which setting the project doesn't reset.
  store.closeCleanCut();
});

test('the window opens on the given clip, else on a picked one, else on the longest talk', () => {
  const opened = (id?: string) => store.openCleanCut(id) && store.useCleanCut.getState().clipId;
  expect(opened('short')).toBe('short');
  expect(get().selection).toEqual(['short']);
  store.select(['silent', 'short']);
  // `title` is text and can't be listened to, so the selection decides; there `silent` is passed
  // over for the same reason.
  expect(opened('title')).toBe('short');
  store.select([]);
  expect(opened()).toBe('long');
});

test('the window opens on a talk that is in pieces, and not on the music under it', () => {
  const opened = () => store.openCleanCut() && store.useCleanCut.getState().clipId;
  // The offsets are 0, 8 and 16, so the pieces skip parts of the file. With their common seed they
  // count as one recording of 12 s, not as three of 4 s.
  const pieces = [0, 4, 8].map((start) => ({ id: `${start}`, start, duration: 4, assetId: 'film', offset: 2 * start }));
  const project = projectWith(pieces.map((piece) => ({ ...piece, stay: { seed: '0' } })));
  project.assets.film = asset({ id: 'film', duration: 60 });
  project.assets.song = asset({ id: 'song', kind: 'audio' });
  const song = { ...project.clips['0']!, id: 'song', kind: 'audio' as const, assetId: 'song', stay: undefined };
  // Each call starts again from the same project, which drops captions added in between. The
  // selection is emptied because opening the window selects its clip, and a picked clip would win
  // the next time.
  const withSong = (more: Partial<Clip>) =>
    set({ project: { ...project, clips: { ...project.clips, song: { ...song, ...more } } }, selection: [] });

  withSong({ duration: 11 });
  expect(opened()).toBe('0');
  withSong({ duration: 30, duck: DEFAULT_DUCK });
  expect(opened()).toBe('0');
  // Length would favour the song, 30 s against 12 s, but while nobody has listened to either file,
  // videos come before music.
  withSong({ duration: 30 });
  expect(opened()).toBe('0');
  store.filesWithTalk.set('song', true);
  // This map belongs to the module and outlives the test, so it is cleared even when an
  // expectation fails.
  onTestFinished(() => store.filesWithTalk.clear());
  withSong({ duration: 30 });
  expect(opened()).toBe('song');
  withSong({ duration: 30 });
  // The line was heard in piece `4`, so the film now has captions, and those outrank the song's
  // known talk.
  store.edit((draft) => {
    draft.clips = withClips(draft.clips, [{ ...song, id: 'line', kind: 'text', assetId: undefined, heardIn: '4' }]);
  });
  expect(opened()).toBe('0');
  withSong({ duration: 30 });
  store.filesWithTalk.set('song', false);
  store.select([]);
  expect(opened()).toBe('0');
});

test('the window doesn’t come back with its sequence', () => {
  const { seqId } = get().project;
  store.openCleanCut('short');
  store.newSequence();
  store.openSequence(seqId);
  // The clip is back under its old id, so the null below shows that the window was closed on
  // leaving, not that its clip is missing.
  expect(get().project.clips.short).toBeDefined();
  expect(store.useCleanCut.getState().clipId).toBeNull();
});

test('onto an empty timeline comes the first media file with sound, and onto no other', () => {
  store.removeAsset('film');
  store.edit((draft) => {
    draft.assets.gone = asset({ id: 'gone', missing: true });
    draft.assets.song = asset({ id: 'song', kind: 'audio' });
  });
  const { project } = get();
  // `title` and `silent` still lie on the timeline. A media file is added only where there are no
  // clips at all, so the project stays the same object.
  expect(store.openCleanCut()).toBe(false);
  expect(store.useCleanCut.getState()).toMatchObject({ clipId: null, lacksTalk: true });
  expect(get().project).toBe(project);

  // The window that says so stays open while something else changes.
  store.addMediaFolder();
  expect(store.useCleanCut.getState().lacksTalk).toBe(true);
  store.newSequence();
  expect(store.useCleanCut.getState().lacksTalk).toBe(false);
  expect(store.openCleanCut()).toBe(true);
  expect(get().project.clips[store.useCleanCut.getState().clipId!]!.assetId).toBe('song');
});

test('cuts are made where the clip plays them, as one step', () => {
  const { project } = get();
  // The first cut counts only from 20, where the clip begins, and becomes 4 to 4.5 on the
  // timeline; the second becomes 5 to 6. The third is off, and the last would last 0.005 s there,
  // too short to count.
  const cuts = [cut(10, 21), cut(22, 24), cut(25, 26, false), cut(30, 30.01)];
  expect(store.applyCleanCut('long', cuts, 0.02)).toBe(2);
  expect(get().past).toEqual([project]);
  // `short` plays the same file, so the start keeps it out.
  const pieces = Object.values(get().project.clips).filter(({ assetId, start }) => assetId === 'film' && start >= 4);
  expect(pieces.map((piece) => [piece.start, clipEnd(piece), piece.offset])).toEqual([
    [4, 4.5, 21],
    [4.5, 12.5, 24],
  ]);
  expect(pieces[0]!.fadeOut).toBe(0.02);
});

test('what cuts have made of one talk is cut as one', () => {
  const piecesOf = (id: string) => store.clipsOfTalk(get().project, get().project.clips[id]!);
  // In the file these are 24 to 26 and 30 to 32: second 6 is 2 s into the clip, and 20 + 2 × 2 =
  // 24.
  store.cutTimeRanges([
    { start: 6, end: 7 },
    { start: 9, end: 10 },
  ]);
  expect(store.playedSpans(piecesOf('long')).map(({ start, end }) => [start, end])).toEqual([
    [20, 24],
    [26, 30],
    [32, 40],
  ]);
  // The one in the middle of the film is cut from its piece, whichever is asked for.
  const last = piecesOf('long').at(-1)!;
  // Of the four cuts, 24.5 to 25 lies in what was already taken out, so three remain.
  expect(store.applyCleanCut(last.id, [cut(21, 22), cut(24.5, 25), cut(27, 28), cut(34, 36)], 0)).toBe(3);
  expect(store.playedSpans(piecesOf('long')).map(({ start, end }) => [start, end])).toEqual([
    [20, 21],
    [22, 24],
    [26, 27],
    [28, 30],
    [32, 34],
    [36, 40],
  ]);
  expect(piecesOf('short').map(({ id }) => id)).toEqual(['short']);

  const whole = piecesOf('long').map(({ id }) => id);
  store.select(whole);
  store.toggleDetachAudio();
  const sounds = piecesOf('long');
  expect(sounds.map(({ kind }) => kind)).toEqual(whole.map(() => 'audio'));
  store.select(sounds.map(({ id }) => id));
  // With the detached sounds gone, the pieces can only be found by the recording they come from.
  store.deleteSelection();
  expect(new Set(piecesOf('long').map(({ id }) => id))).toEqual(new Set(whole));
});

test('a talk that is locked or changes its speed isn’t cut, nor are the tracks around it', () => {
  const { project } = get();
  const refused = (id = 'long') => {
    const before = get().project;
    const reason = store.whyNotCuttable(before, before.clips[id]!);
    expect(store.applyCleanCut(id, [cut(22, 24)], 0)).toBe(0);
    expect(get().project).toBe(before);
    return reason;
  };
  // A ramp of a single point that keeps the speed at 2 is refused too: having points is what
  // counts.
  store.updateClip('long', { ramp: [{ x: 0, v: 2 }] });
  expect(refused()).toBe('cleanRamp');
  set({ project });
  store.select(['long']);
  store.toggleDetachAudio();
  // Only the sound's track gets locked. The picture's clip is refused all the same, as both tracks
  // are checked.
  const sound = Object.values(get().project.clips).find(({ linkedTo }) => linkedTo === 'long')!;
  store.toggleTrack(sound.trackId, 'locked');
  expect(refused()).toBe('autoCutLocked');
  expect(store.applyCleanCut('gone', [cut(22, 24)], 0)).toBe(0);
});

test('a cut that would leave nothing of the talk isn’t made', () => {
  const { project } = get();
  expect(store.applyCleanCut('long', [cut(20, 40)], 0)).toBe(0);
  expect(get().project).toBe(project);
  // One second of the file is left, 0.5 s on the timeline, which is enough for a clip.
  expect(store.applyCleanCut('long', [cut(20, 39)], 0)).toBe(1);
});

test('settings are kept, and what can’t be used of them is the standard', () => {
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', { getItem: (key: string) => kept.get(key) ?? null, setItem: kept.set.bind(kept) });
  expect(store.readCleanOptions()).toEqual(DEFAULT_CLEAN_CUT);
  store.saveCleanOptions({ ...DEFAULT_CLEAN_CUT, fillerWords: [] });
  expect(store.readCleanOptions()).toEqual({ ...DEFAULT_CLEAN_CUT, fillerWords: [] });
  // Unusable values are dropped one by one: the empty word and the number leave the list,
  // `padding` falls back to the standard, and the unknown key stays.
  kept.set('zaverel.cleancut', '{"fillerWords":["", "يعني", 3], "padding": "wide", "later": 1}');
  expect(store.readCleanOptions()).toEqual({ ...DEFAULT_CLEAN_CUT, fillerWords: ['يعني'], later: 1 });
  kept.set('zaverel.cleancut', 'broken');
  expect(store.readCleanOptions()).toEqual(DEFAULT_CLEAN_CUT);

  // The talk is in the interface's language until the film was heard in another one, or that is chosen.
  const change = (patch: Partial<CleanOptions>) => store.saveCleanOptions({ ...store.readCleanOptions(), ...patch });
  // `set` returns nothing, so `??` goes on to read the language once the interface has changed.
  const langs = () => (['en', 'ar'] as const).map((lang) => set({ lang }) ?? store.readCleanOptions().lang);
  change({ padding: 0 });
  expect(langs()).toEqual(['en', 'ar']);
  const { project } = get();
  const [file = ''] = Object.keys(project.assets);
  const words = [{ text: 'يعني', start: 0, end: 1, index: 0 }];
  store.useHeardFiles.setState({ [`${file}|ar`]: { words, language: 'ar' } });
  expect(langs()).toEqual(['ar', 'ar']);
  // A caption line outranks the heard files, so its English wins over the Arabic found above.
  const heard = { file, lang: 'en', language: 'en', bare: true, words: [] } as const;
  set({ project: { ...project, clips: { ...project.clips, line: { ...project.clips.long!, id: 'line', heard } } } });
  change({ padding: 0.1 });
  expect(langs()).toEqual(['en', 'en']);
  set({ project });
  // English differs from the film's Arabic here, so it is stored as a choice and no longer follows
  // film or interface.
  change({ lang: 'en' });
  expect(langs()).toEqual(['en', 'en']);
  // Without `true` the empty object would be merged in and the heard file would stay.
  store.useHeardFiles.setState({}, true);
  vi.unstubAllGlobals();
});

test('a file is heard once in each language, and again only if that failed', async () => {
  const heard = { ok: true, speech: { language: 'ar', words: [{ text: 'word', start: 0, end: 1 }] } };
  const makeWords = vi
    .fn()
    .mockResolvedValueOnce({ ok: false, reason: 'missing' })
    .mockRejectedValueOnce(new Error())
    .mockResolvedValueOnce(heard)
    .mockResolvedValue({ ok: true, speech: { language: 'en', words: [] } });
  let tell = (_: { assetId: string; progress: number }) => {};
  host.makeWords = makeWords;
  // Progress is subscribed to once, on the first `loadSpeech`, so this must be in place before it.
  host.onSpeech = (callback) => {
    tell = callback;
    return () => {};
  };
  const film = asset({ id: 'film' });
  expect(await store.loadSpeech(film, 'ar')).toEqual({ ok: false, reason: 'missing' });
  expect(await store.loadSpeech(film, 'ar')).toEqual({ ok: false, reason: 'failed' });
  expect(await Promise.all([store.loadSpeech(film, 'ar'), store.loadSpeech(film, 'ar')])).toEqual([heard, heard]);
  await store.loadSpeech(film, 'en');
  await store.loadSpeech(film, 'ar');
  // Seven steps of loading would be wrong to expect: the two failures are asked again, the
  // simultaneous pair shares the third call, and the last Arabic request reuses its answer.
  expect(makeWords.mock.calls.map(([, lang]) => lang)).toEqual(['ar', 'ar', 'ar', 'en']);
  // Somebody talks there, though not in English.
  expect(store.filesWithTalk.get('film')).toBe(true);
  tell({ assetId: 'film', progress: 0.4 });
  expect(store.useCleanCut.getState().progress).toEqual({ film: 0.4 });
});

test('only what skips is named as cut along with the talk', () => {
  const { clips, assets } = projectWith([
    { id: 'song', kind: 'audio', start: 0, duration: 30, assetId: 'song' },
    { id: 'angle', start: 4, duration: 10, assetId: 'angle' },
    { id: 'logo', kind: 'image', start: 4, duration: 10, assetId: 'picture' },
  ]);
  const before = get().project;
  const project = { ...before, clips: { ...before.clips, ...clips }, assets: { ...before.assets, ...assets } };
  // `logo` and `title` also lie across 6 to 7, but they have no running footage that could skip.
  const along = store.clipsCutAlong(project, project.clips.long!, [{ start: 6, end: 7 }]);
  expect(along.map(({ id }) => id)).toEqual(['song', 'angle']);
});
