import './testing.ts';
import { beforeEach, describe, expect, it } from 'vitest';
import { DEFAULT_RING } from '#shared/layers/person.ts';
import { defaultFrame } from '#shared/layers/photoFrame.ts';
import { fadeGain, withClips } from '#shared/motion/clipTime.ts';
import { volumeAt } from '#shared/motion/keyframes.ts';
import { type Clip, newClip, type Project, type SequenceFields } from '#shared/project.ts';
import { readProject } from '#shared/projectFile.ts';
import { buildAudioList } from '#shared/sound/audioList.ts';
import { clipEnd, ensureTrack, mainTrackId, TOUCH, trackClips } from '#shared/timeline/tracks.ts';
import * as store from './store.ts';
import { asset, host, projectWith } from './testing.ts';

const { edit, get, set } = store;

function show(project: Project): void {
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, magnet: true });
}

/** "start-end@offset" of a track's clips, in order. */
function layout(trackIndex = 0): string {
  const { project } = get();
  return trackClips(project, project.tracks[trackIndex]!.id)
    .map((clip) => `${+clip.start.toFixed(3)}-${+clipEnd(clip).toFixed(3)}@${+clip.offset.toFixed(3)}`)
    .join(' ');
}

describe('editing commands', () => {
  beforeEach(() => {
    const project = projectWith([
      { id: 'a', start: 0, duration: 4 },
      { id: 'b', start: 4, duration: 4 },
      { id: 'c', start: 10, duration: 2 },
    ]);
    project.assets.film = asset({ id: 'film' });
    show(project);
  });

  it.each<[string, () => void, string]>([
    ['speed pulls later clips along', () => store.setSpeed('a', 2), '0-2@0 2-6@0 8-10@0'],
    ['speed has limits', () => store.setSpeed('c', 0.01), '0-4@0 4-8@0 10-30@0'],
    ['split', () => store.splitAtPlayhead(false, 5), '0-4@0 4-5@0 5-8@1 10-12@0'],
    ['no split at an edge', () => store.splitAtPlayhead(false, 4), '0-4@0 4-8@0 10-12@0'],
    ['no split of others than the named clip', () => store.splitAtPlayhead(false, 5, 'a'), '0-4@0 4-8@0 10-12@0'],
    [
      'the magnet closes the main track after a delete',
      () => {
        store.select(['a', 'b']);
        store.deleteSelection();
      },
      '2-4@0',
    ],
    [
      'a delete that leaves the gap, whatever the magnet does',
      () => {
        store.select(['a']);
        store.deleteSelection(false, false);
      },
      '4-8@0 10-12@0',
    ],
    [
      'trim to the playhead',
      () => {
        store.seek(5);
        store.trimToPlayhead('left');
      },
      '0-4@0 4-7@1 9-11@0',
    ],
    [
      'ranges',
      () =>
        store.cutTimeRanges(
          [
            { start: 11, end: 20 },
            { start: 1, end: 5 },
          ],
          0.1,
        ),
      '0-1@0 1-4@1 6-7@0',
    ],
    [
      'touching ranges are one',
      () =>
        store.cutTimeRanges([
          { start: 0, end: 2 },
          { start: 2, end: 9 },
        ]),
      '1-3@0',
    ],
    [
      'insert',
      () => store.addAssetClip('film', { time: 5, insert: true, part: { from: 2, to: 4 } }),
      '0-4@0 4-5@0 5-7@2 7-10@1 12-14@0',
    ],
    [
      'overwrite',
      () => {
        const trackId = get().project.tracks[0]!.id;
        store.addAssetClip('film', { trackId, time: 1, overwrite: true, part: { from: 0, to: 2 } });
      },
      '0-1@0 1-3@0 3-4@3 4-8@0 10-12@0',
    ],
    [
      'free place',
      () => store.addAssetClip('film', { time: 7, part: { from: 0, to: 2 } }),
      '0-4@0 4-8@0 8-10@0 10-12@0',
    ],
  ])('%s', (_, act, expected) => {
    act();
    expect(layout()).toBe(expected);
    store.undo();
    expect(layout()).toBe('0-4@0 4-8@0 10-12@0');
  });

  it('takes the footage for the main track, not a moving background below it', () => {
    store.addUiPieceClip('bg');
    store.select(['a']);
    store.deleteSelection();
    store.seek(2);
    store.trimToPlayhead('left');
    expect(layout()).toBe('0-2@2 4-6@0');
    expect(layout(1)).toBe('0-12@0');
  });

  it('leaves the lines with a talk that is put into a sequence of its own', () => {
    store.seek(1);
    const line = store.addTextClip('one two');
    store.updateClip(line, { heardIn: 'a' });
    store.select(['a']);
    store.nestSelection();
    expect(get().project.clips[line]?.heardIn).toBe(get().selection[0]);
    store.deleteSelection();
    expect(get().project.clips[line]).toBeUndefined();
  });

  it('leaves a line whose talk is elsewhere to itself, also once its project is opened again', () => {
    store.seek(1);
    const line = store.addTextClip('one two');
    store.updateClip(line, { fromSpeech: true, heardIn: 'a' });
    store.select([line]);
    store.copySelection();
    store.newSequence();
    store.paste();
    const [copy = ''] = get().selection;
    const other = store.addAssetClip('film', { time: 0 })!;
    show(readProject(JSON.parse(JSON.stringify(get().project))).project);
    store.select([other]);
    store.deleteSelection();
    expect(get().project.clips[copy]).toBeDefined();
  });

  it.each(['hidden', 'muted'] as const)('shows a sequence made of clips though the titles were %s', (how) => {
    store.addTextClip('Title');
    store.toggleTrack(get().project.tracks[0]!.id, how);
    store.selectAll();
    store.nestSelection();
    const { project, selection } = get();
    const track = project.tracks.find(({ id }) => id === project.clips[selection[0]!]!.trackId);
    expect(track).toMatchObject({ hidden: false, muted: false });
  });

  it('keeps the transition on the cut before clips that are put into a sequence of their own', () => {
    const transitionIn = { id: 'slideLeft', duration: 0.8 } as const;
    for (const id of ['b', 'c']) store.updateClip(id, { transitionIn });
    store.select(['b', 'c']);
    const inner = store.nestSelection()!;
    const { project, selection } = get();
    expect(project.clips[selection[0]!]!.transitionIn).toEqual(transitionIn);
    const { b, c } = project.sequences[inner]!.clips;
    expect([b!.transitionIn, c!.transitionIn]).toEqual([undefined, transitionIn]);
  });

  it('ends a sequence made of clips on a frame, whatever sounds in it', () => {
    store.updateClip('c', { duration: 1.71 });
    store.select(['b', 'c']);
    store.nestSelection();
    expect(layout()).toBe('0-4@0 4-11.733@0');
  });

  it('closes up around a sequence that was cut inside, and takes the captions over it along', () => {
    for (const id of ['a', 'b']) store.updateClip(id, { assetId: 'film' });
    const lines = [1, 5, 7].map((time) => {
      store.seek(time);
      const line = store.addTextClip('one two');
      store.updateClip(line, { duration: 0.5, fromSpeech: true, heardIn: time < 4 ? 'a' : 'b' });
      return line;
    });
    store.select(['a', 'b']);
    const inner = store.nestSelection()!;
    const { seqId } = get().project;
    store.openSequence(inner);
    store.cutTimeRanges([{ start: 4.5, end: 6 }]);
    store.openSequence(seqId);
    expect(layout(1)).toBe('0-6.5@0 8.5-10.5@0');
    expect(lines.map((id) => get().project.clips[id]?.start)).toEqual([1, undefined, 5.5]);
  });

  it('gives copies each other’s ids and sounds of their own', () => {
    edit((draft) => {
      const { b, c } = draft.clips;
      const transitionIn = { id: 'blur', duration: 0.5, soundClip: 'whoosh' } as const;
      draft.clips = withClips(draft.clips, [
        { ...c!, id: 'whoosh', kind: 'audio', trackId: draft.tracks[1]!.id },
        { ...b!, transitionIn, behind: { target: 'a' } },
      ]);
    });
    store.select(['b']);
    store.duplicateSelection();
    const alone = get().project.clips[get().selection[0]!]!;
    const { start, soundClip = '' } = { ...alone, ...alone.transitionIn };
    expect(soundClip).not.toBe('whoosh');
    expect(get().project.clips[soundClip]!.start - start).toBe(10 - 4);
    expect(alone.behind).toEqual({ target: 'a' });

    store.select(['a', 'b', 'whoosh']);
    store.copySelection();
    store.paste();
    const [a, b, whoosh] = get().selection;
    expect(get().project.clips[b!]?.behind).toEqual({ target: a });
    expect(get().project.clips[b!]?.transitionIn?.soundClip).toBe(whoosh);
  });

  it('duplicates a video with its sound beside it, whatever comes after the video', () => {
    edit((draft) => {
      draft.clips = withClips(draft.clips, [
        { ...draft.clips.a!, detached: true },
        { ...draft.clips.a!, id: 'sound', kind: 'audio', trackId: draft.tracks[1]!.id, linkedTo: 'a' },
      ]);
    });
    store.select(['sound', 'a']);
    store.duplicateSelection();
    expect([layout(), layout(1)]).toEqual(['0-4@0 4-8@0 10-12@0 12-16@0', '0-4@0 12-16@0']);
  });

  it('pastes into another project with the media it lacks', () => {
    store.addAssetClip('film');
    const fixes = [{ at: 1, heard: 'won', fixed: 'one' }];
    edit((draft) => Object.assign(draft, { speechFixes: { 'film|en': fixes, 'other|en': fixes } }));
    store.copySelection();
    show(projectWith([]));
    store.paste();
    const { project, selection } = get();
    expect(project.speechFixes).toEqual({ 'film|en': fixes });
    expect(project.assets.film?.name).toBe('film.mp4');
    expect(project.clips[selection[0]!]?.assetId).toBe('film');
  });

  it('pastes a nest into another project with all that it shows', () => {
    store.addAssetClip('film', { time: 20 });
    const inner = store.nestSelection()!;
    const outer = store.nestSelection()!;
    store.copySelection();
    show(projectWith([]));
    store.paste();
    store.paste();
    const { project, selection } = get();
    expect(project.clips[selection[0]!]!.nest).toEqual({ seqId: outer });
    expect(Object.keys(project.sequences).sort()).toEqual([inner, outer].sort());
    expect(project.seqOrder).toHaveLength(3);
    expect(project.assets.film?.name).toBe('film.mp4');
    expect(faults(project, project.sequences[inner]!, 30)).toEqual([]);
  });

  it('pastes without ties to clips that aren’t there', () => {
    const follow = { clipId: 'a', track: 'face@0.5,0.5,1', size: false, ref: 0, pending: false };
    store.updateClip('b', { follow, behind: { target: 'c' } });
    const pasted = () => {
      store.paste();
      return get().project.clips[get().selection[0]!]!;
    };
    store.select(['b']);
    store.copySelection();
    expect(pasted()).toMatchObject({ follow, behind: { target: 'c' } });
    store.select(['c']);
    store.deleteSelection();
    expect(pasted()).toMatchObject({ follow, behind: undefined });
    store.newSequence();
    expect(pasted()).toMatchObject({ follow: undefined, behind: undefined });
  });

  it('has what was tied to a clip tied to it again when that is cut out and pasted back', () => {
    const follow = { clipId: 'a', track: 'face@0.5,0.5,1', size: false, ref: 0, pending: false };
    const ring = { ...DEFAULT_RING, size: 0.5 };
    store.updateClip('b', { follow, behind: { target: 'a' }, ring });
    store.select(['a']);
    store.cutSelection();
    expect(get().project.clips.b).toMatchObject({ follow: undefined, behind: undefined });
    store.paste();
    const [target = ''] = get().selection;
    expect(get().project.clips.b).toMatchObject({ follow: { ...follow, clipId: target }, behind: { target }, ring });
  });

  it('keeps clips that touch on one track wherever they are pasted', () => {
    store.select(['a', 'b']);
    store.copySelection();
    for (let frame = 400; frame < 440; frame++) {
      set({ playhead: frame / 30 });
      store.paste();
      expect(get().project.tracks).toHaveLength(2);
      store.undo();
    }
  });

  it('pastes into another frame what stands there as it did in its own', () => {
    const title = store.addTextClip('Title');
    store.updateTransform(title, { x: 480, y: 270 });
    store.copySelection();
    show({ ...projectWith([]), width: 1080, height: 1920 });
    store.paste();
    expect(get().project.clips[get().selection[0]!]!.transform).toMatchObject({ x: 270, y: 480 });
  });

  it('pastes into another project with the front clips in front', () => {
    edit((draft) => {
      const trackId = ensureTrack(draft, 'visual', 'top').id;
      draft.clips = withClips(draft.clips, [{ ...draft.clips.c!, trackId }]);
    });
    store.select(['c', 'a', 'b']);
    store.copySelection();
    show(projectWith([{ id: 'there', start: 0, duration: 20 }]));
    store.paste();
    expect([layout(0), layout(1), layout(2)]).toEqual(['10-12@0', '0-4@0 4-8@0', '0-20@0']);
  });

  it('lets nothing overlap after an insert just behind a clip’s start', () => {
    store.updateClip('a', { duration: 3.99 });
    store.updateClip('b', { start: 3.99 });
    store.addAssetClip('film', { time: 4, insert: true, part: { from: 0, to: 2 } });
    expect(layout()).toBe('0-3.99@0 4-6@0 6-9.99@0.01 12-14@0');
  });

  it.each<[string, () => void]>([
    ['a split', () => store.splitAtPlayhead(true, 2)],
    ['a cut range', () => store.cutTimeRanges([{ start: 1, end: 2 }])],
  ])('ties what lies after %s to the piece under it', (_, cut) => {
    const text = (id: string, start: number) => ({ id, start, duration: 1, behind: { target: 'film' } });
    const project = projectWith([{ id: 'film', start: 0, duration: 8, assetId: 'film' }]);
    project.assets.film = asset({ id: 'film' });
    show(project);
    store.select(['film']);
    store.toggleDetachAudio();
    edit((draft) => {
      const trackId = ensureTrack(draft, 'visual', 'top').id;
      const texts = [text('early', 0), text('late', 5)];
      draft.clips = withClips(
        draft.clips,
        texts.map((clip) => newClip({ ...clip, kind: 'text', name: clip.id, trackId })),
      );
    });
    cut();
    const { clips } = get().project;
    const late = clips[clips.late?.behind?.target ?? ''];
    expect(clips.early?.behind?.target).toBe('film');
    expect(late).toMatchObject({ kind: 'video', offset: 2 });
    const sounds = Object.values(clips).filter((clip) => clip.kind === 'audio');
    expect(sounds.map((clip) => [clip.offset, clip.linkedTo])).toEqual([
      [0, 'film'],
      [2, late?.id],
    ]);
  });

  it.each<[string, () => void]>([
    ['deleted', () => store.deleteSelection()],
    ['cut out of the film', () => store.cutTimeRanges([{ start: 0, end: 3 }])],
  ])('leaves a follower with the rest of its footage when the part it was tied to is %s', (_, remove) => {
    const follow = { clipId: 'film', track: 'face@0.5,0.5,1', size: false, ref: 0, pending: false };
    const project = projectWith([{ id: 'film', start: 0, duration: 8, assetId: 'film' }]);
    project.assets.film = asset({ id: 'film' });
    show(project);
    edit((draft) => {
      const trackId = ensureTrack(draft, 'visual', 'top').id;
      const title = newClip({ id: 'title', kind: 'text', name: 'title', trackId, start: 2, duration: 4, follow });
      draft.clips = withClips(draft.clips, [title]);
    });
    store.splitAtPlayhead(false, 3, 'film');
    const [rest] = get().selection;
    store.select(['film']);
    remove();
    expect(get().project.clips.title?.follow).toEqual({ ...follow, clipId: rest });
    store.select([rest!]);
    store.deleteSelection();
    expect(get().project.clips.title?.follow).toBeUndefined();
  });

  it('makes one step of a volume key that is held, and another for other clips', () => {
    for (const id of ['a', 'b']) {
      store.select([id]);
      for (let press = 0; press < 300; press++) store.nudgeVolume(-0.1);
    }
    expect(get().project.clips.b?.volume).toBeCloseTo(10 ** (-30 / 20));
    expect(get().past).toHaveLength(2);
    store.undo();
    expect(get().project.clips.b?.volume).toBe(1);
  });

  it('leaves the sound of a video that is switched off unheard when it is taken out', () => {
    store.addAssetClip('film', { time: 20 });
    store.toggleDisabled();
    store.toggleDetachAudio();
    expect(layout(1)).toBe('20-30@0');
    expect(buildAudioList(get().project)).toEqual([]);
  });

  it('takes a video’s sound out and back', () => {
    const id = store.addAssetClip('film', { time: 20 })!;
    store.toggleDetachAudio();
    expect(layout(1)).toBe('20-30@0');
    expect(get().project.clips[id]?.detached).toBe(true);
    // Closing the gap before it would part it from its picture.
    expect(store.closeGapAt(get().project.tracks[1]!.id, 5)).toBe(false);
    store.toggleDetachAudio();
    expect(layout(1)).toBe('');
    expect(get().project.clips[id]?.detached).toBe(false);
  });

  it.each([
    ['the first part of a video', 0, 0],
    ['the last part of a video', 0, 1],
    ['the video of a sound', 1, 0],
  ])('puts a sound back once, into %s that was cut by itself', (_, cut, part) => {
    store.addAssetClip('film', { time: 20 });
    store.toggleDetachAudio();
    const on = (track: number) =>
      trackClips(get().project, get().project.tracks[track]!.id).filter((c) => c.start >= 20);
    store.select([on(cut)[0]!.id]);
    store.splitAtPlayhead(false, 24);
    store.select([on(0)[part]!.id]);
    store.toggleDetachAudio();
    expect(on(1)).toEqual([]);
    expect(on(0).some(({ detached }) => detached)).toBe(false);
  });

  it.each<[string, () => void, string]>([
    ['goes at the speed of its part of the video', () => store.splitAtPlayhead(true, 24), '20-22@0 22-28@4'],
    ['stays whole where only the video was split', () => store.splitAtPlayhead(false, 24, 'film'), '20-30@0'],
  ])('a sound that was taken out %s, and is never heard twice', (_, split, sounds) => {
    const project = projectWith([{ id: 'film', start: 20, duration: 10, assetId: 'film' }]);
    project.assets.film = asset({ id: 'film' });
    show(project);
    store.select(['film']);
    store.toggleDetachAudio();
    split();
    store.setSpeed('film', 2);
    expect([layout(), layout(1)]).toEqual(['20-22@0 22-28@4', sounds]);
  });

  it('leaves copies of a video and of its sound as they are when the sound is put back', () => {
    const video = store.addAssetClip('film', { time: 20 })!;
    store.toggleDetachAudio();
    const sound = Object.values(get().project.clips).find(({ linkedTo }) => linkedTo === video)!;
    store.seek(20);
    const [silent = '', louder = ''] = [video, sound.id].map((id) => {
      store.select([id]);
      store.copySelection();
      store.paste();
      return get().selection[0];
    });
    store.select([video]);
    store.toggleDetachAudio();
    const { clips } = get().project;
    expect([clips[video]!.detached, clips[sound.id]]).toEqual([false, undefined]);
    expect(clips[silent]?.detached).toBe(true);
    expect(clips[louder]).toBeDefined();
  });
});

/** Seconds of sound of a transition of half a second. */
const WHOOSH = 0.9;

/** The sounds that have lost the picture they were taken out of, or the cut they were placed on. */
function strayed({ clips, fps }: SequenceFields): string[] {
  const zero = (clip: Clip) => clip.start - clip.offset / clip.speed;
  return Object.values(clips).flatMap((clip) => {
    const video = clips[clip.linkedTo ?? ''];
    const whoosh = clips[clip.transitionIn?.soundClip ?? ''];
    const lost = video && Math.abs(zero(clip) - zero(video)) > 1e-6;
    const astray = whoosh && Math.abs(zero(whoosh) + WHOOSH / 2 - clip.start) > 0.5 / fps + 1e-6;
    return [...(lost ? [`${clip.id} has lost its picture`] : []), ...(astray ? [`${clip.id} has lost its sound`] : [])];
  });
}

function withSounds(project: Project): Project {
  project.assets.film = asset({ id: 'film' });
  project.assets.whoosh = asset({ id: 'whoosh', kind: 'audio', path: '/whoosh.wav', duration: WHOOSH });
  host.writeSfx = async () => '/whoosh.wav';
  return project;
}

function cutsWithSound(): Promise<void> {
  const { project } = get();
  return store.setTransitions(store.cutsOnTrack(project, mainTrackId(project)!), 'blur', 0.5, true);
}

describe('the sounds that belong to clips', () => {
  beforeEach(async () => {
    const row = ['a', 'b', 'c', 'd'].map((id, i) => ({ id, start: i * 4, duration: 4, offset: 2, assetId: 'film' }));
    show(withSounds(projectWith(row)));
    store.select(['b', 'c', 'd']);
    store.toggleDetachAudio();
    await cutsWithSound();
    store.select(['a']);
    store.seek(5);
  });

  it.each<[string, () => void, string]>([
    ['a clip is deleted', () => store.deleteSelection(), '0-4@2 4-8@2 8-12@2'],
    ['a clip loses its head', () => store.trimToPlayhead('left'), '0-4@2 4-7@3 7-11@2 11-15@2'],
    ['a clip loses its tail', () => store.trimToPlayhead('right'), '0-4@2 4-5@2 5-9@2 9-13@2'],
    ['a clip gets another speed', () => store.setSpeed('a', 2), '0-2@2 2-6@2 6-10@2 10-14@2'],
    ['a clip gets a ramp', () => store.setRamp('a', [{ x: 0, v: 0.5 }]), '0-8@2 8-12@2 12-16@2 16-20@2'],
    ['a time is cut out', () => store.cutTimeRanges([{ start: 7, end: 9 }]), '0-4@2 4-7@2 7-10@3 10-14@2'],
    [
      'a clip is inserted at a cut',
      () => store.addAssetClip('film', { time: 8, insert: true, part: { from: 0, to: 1 } }),
      '0-4@2 4-8@2 8-9@0 9-13@2 13-17@2',
    ],
  ])('stay with them when %s', (_, act, expected) => {
    const sounds = () => Object.values(get().project.clips).filter((clip) => clip.kind === 'audio').length;
    const before = sounds();
    act();
    expect(layout()).toBe(expected);
    expect(strayed(get().project)).toEqual([]);
    // With the first clip goes the cut of the second, which keeps its sound.
    expect(sounds()).toBe(before);
  });

  it('go with a deleted clip when they were placed for it, and nothing names what is gone', () => {
    const whoosh = get().project.clips.b!.transitionIn!.soundClip!;
    store.select(['b', whoosh]);
    store.deleteSelection();
    const { clips } = get().project;
    expect(clips).not.toHaveProperty(whoosh);
    expect(Object.values(clips).filter((clip) => clip.kind === 'audio' && !clip.linkedTo)).toHaveLength(3);
    expect(Object.values(clips).some((clip) => clip.linkedTo === 'b')).toBe(false);
  });

  it.each<[string, () => void, number]>([
    [
      'cut and pasted',
      () => {
        store.cutSelection();
        store.seek(20);
        store.paste();
      },
      20,
    ],
    ['duplicated', () => store.duplicateSelection(), 16],
  ])('come along when a clip is %s, and are not picked with it', (_, act, start) => {
    store.select(['b']);
    act();
    const { clips } = get().project;
    const [copy, ...others] = get().selection.map((id) => clips[id]!);
    expect([copy!.start, others]).toEqual([start, []]);
    expect(clips[copy!.transitionIn!.soundClip!]).toMatchObject({ name: 'Whoosh', assetId: 'whoosh' });
    expect(strayed(get().project)).toEqual([]);
  });

  it('are whole again on a cut that was at the very beginning for a while', () => {
    const whoosh = () => get().project.clips[get().project.clips.b!.transitionIn!.soundClip!]!;
    const { start, duration } = whoosh();
    store.deleteSelection();
    expect(whoosh()).toMatchObject({ start: 0, duration: expect.closeTo(WHOOSH / 2, 1) });
    store.addAssetClip('film', { time: 0, insert: true, part: { from: 0, to: 4 } });
    expect(whoosh()).toMatchObject({ start: expect.closeTo(start), duration: expect.closeTo(duration) });
  });

  it('go into a sequence that is made of clips, but for the one on the cut before it', () => {
    const sound = (id: string) => get().project.clips[id]!.transitionIn!.soundClip!;
    const [outside, inside] = [sound('b'), sound('c')];
    store.select(['b', 'c']);
    const id = store.nestSelection()!;
    const inner = get().project.sequences[id]!;
    expect(get().project.clips).toHaveProperty(outside);
    expect([inner.clips[inside]!.start, Object.keys(inner.clips)]).toEqual([
      expect.closeTo(3.567, 2),
      ['b', 'c', inside],
    ]);
  });

  it('go with the moment that they were placed for when it is cut out', () => {
    const sfx = ['first', 'second'];
    edit((draft) => {
      const trackId = ensureTrack(draft, 'audio', 'bottom').id;
      const sounds = sfx.map((id, i) =>
        newClip({ id, kind: 'audio', name: id, trackId, start: 1 + 2 * i, duration: 0.9 }),
      );
      draft.clips = withClips(draft.clips, [
        ...sounds,
        { ...draft.clips.a!, wordZoom: { style: 'punch', amount: 20, sound: true, words: [], spans: [], sfx } },
      ]);
    });
    store.cutTimeRanges([{ start: 0.5, end: 1.5 }]);
    const { first, second } = get().project.clips;
    expect([first, second!.start]).toEqual([undefined, 2]);
  });

  it('go with a transition that another clip covers', () => {
    const { b } = get().project.clips;
    const trackId = mainTrackId(get().project)!;
    store.addAssetClip('film', { trackId, time: 3, overwrite: true, part: { from: 0, to: 2 } });
    expect(get().project.clips).not.toHaveProperty(b!.transitionIn!.soundClip!);
  });

  it.each([
    ['what moves later clips', false],
    ['moving and copying as well, where no sound was taken out', true],
  ])('stay with them in any order of edits: %s', async (_, isByHand) => {
    for (let seed = 1; seed <= 40; seed++) {
      const next = random(seed);
      const pick = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
      const all = () => Object.values(get().project.clips);
      // Another speed than its picture’s is no fault of a sound.
      const whole = () => pick(all().filter(({ kind }) => kind === 'video'))?.id ?? '';
      const byHand = [
        () => pick([store.copySelection, store.cutSelection])(),
        () => store.paste(),
        () => store.duplicateSelection(),
        () => store.moveSelection(Math.round(next() * 200 - 100)),
      ];
      const actions: (() => unknown)[] = [
        () => store.addAssetClip('film'),
        () => store.addAssetClip('film', { time: next() * 30, insert: true, part: { from: 1, to: 3 } }),
        () => store.select(all().flatMap(({ id, name }) => (name !== 'Whoosh' && next() < 0.3 ? [id] : []))),
        () => set({ magnet: next() < 0.7 }),
        () => store.seek(next() * 30),
        () => store.splitAtPlayhead(),
        () => store.deleteSelection(next() < 0.3),
        () => store.trimToPlayhead(pick(['left', 'right'])),
        () => store.setSpeed(whole(), 0.5 + next() * 2),
        () => store.closeGaps(pick(get().project.tracks).id),
        cutsWithSound,
        // A sound that was taken out is moved and copied by itself.
        ...(isByHand ? byHand : [() => store.toggleDetachAudio()]),
      ];
      show(withSounds(projectWith([])));
      const done: string[] = [];
      for (let step = 0; step < 40; step++) {
        const action = pick(actions);
        done.push(String(action));
        await action();
        expect(strayed(get().project), `seed ${seed}: ${done.slice(-4).join('\n')}`).toEqual([]);
      }
    }
  });
});

describe('what an edit leaves as it was', () => {
  const open = (clips: Parameters<typeof projectWith>[0]) => {
    const project = projectWith(clips);
    project.assets.film = asset({ id: 'film' });
    show(project);
  };

  it('a clip comes and goes only at its own ends, however often it is split', () => {
    const [into, out] = [
      { id: 'fade', duration: 0.5 },
      { id: 'zoom', duration: 0.5 },
    ];
    open([{ id: 'a', start: 0, duration: 6, anim: { in: into, out }, assetId: 'film' }]);
    for (const t of [2, 4]) store.splitAtPlayhead(true, t);
    const parts = Object.values(get().project.clips).sort((a, b) => a.start - b.start);
    expect(parts.map(({ anim }) => [anim?.in?.id, anim?.out?.id])).toEqual([
      ['fade', undefined],
      [undefined, undefined],
      [undefined, 'zoom'],
    ]);
  });

  it('it comes in as it did when its first part is deleted or cut away, and leaves as it did', () => {
    const [into, out] = [
      { id: 'fade', duration: 0.5 },
      { id: 'zoom', duration: 0.5 },
    ];
    const frame = defaultFrame('tape');
    open([{ id: 'a', start: 0, duration: 9, anim: { in: into, out }, frame, assetId: 'film' }]);
    for (const t of [2, 5, 7]) store.splitAtPlayhead(true, t);
    const parts = () => trackClips(get().project, mainTrackId(get().project)!);
    const ends = () => parts().map(({ anim }) => [anim?.in?.id, anim?.out?.id]);
    store.select([parts()[0]!.id, parts()[3]!.id]);
    store.deleteSelection();
    expect(ends()).toEqual([
      ['fade', undefined],
      [undefined, 'zoom'],
    ]);
    store.cutTimeRanges([
      { start: 0, end: 3 },
      { start: 4, end: 4.5 },
    ]);
    expect(ends()).toEqual([
      ['fade', undefined],
      [undefined, 'zoom'],
    ]);
    expect(parts().map((part) => part.frame)).toEqual([frame, frame]);
  });

  it('a fade goes on over a split as loud as it was', () => {
    open([{ id: 'a', start: 0, duration: 6, fadeIn: 2, fadeOut: 4, volume: 0.8, assetId: 'film' }]);
    const times = [0, 0.5, 0.9, 1.1, 1.9, 2.5, 3.1, 4.5, 5.5];
    const levels = () =>
      times.map((t) => {
        const clip = Object.values(get().project.clips).find((one) => one.start <= t && t < clipEnd(one))!;
        return +(volumeAt(clip, t) * fadeGain(clip, t)).toFixed(6);
      });
    const before = levels();
    for (const t of [1, 3, 5]) store.splitAtPlayhead(true, t);
    expect(layout()).toBe('0-1@0 1-3@1 3-5@3 5-6@5');
    expect(levels()).toEqual(before);
  });

  it('clips stay on whole frames when the rate changes, and when they are pasted into another one', () => {
    const frames = (fps: number) =>
      trackClips(get().project, get().project.tracks[0]!.id).flatMap((clip) => [clip.start * fps, clipEnd(clip) * fps]);
    const row = [7, 1, 1, 12, 31].map((length, i, all) => ({
      id: `${i}`,
      start: all.slice(0, i).reduce((sum, n) => sum + n, 0) / 30,
      duration: length / 30,
      assetId: 'film',
    }));
    open(row);
    store.selectAll();
    store.copySelection();
    store.setProjectFormat(1920, 1080, 24);
    const kept = frames(24);
    expect(kept.map((frame) => +frame.toFixed(6))).toEqual(kept.map(Math.round));

    store.deleteSelection();
    store.paste();
    expect(frames(24).map((frame) => +frame.toFixed(6))).toEqual(kept.map(Math.round));
  });

  it('nothing takes a number that is none', () => {
    open([{ id: 'a', start: 0, duration: 4, assetId: 'film' }]);
    const { project } = get();
    for (const bad of [Number.NaN, Number.POSITIVE_INFINITY]) {
      store.setSpeed('a', Number.NaN);
      store.setRamp('a', [{ x: 0, v: Number.NaN }]);
      store.updateClip('a', { fadeIn: bad });
      store.updateTransform('a', { x: bad });
      store.splitAtPlayhead(true, bad);
      store.addAssetClip('film', { time: bad });
      store.cutTimeRanges([{ start: bad, end: 3 }]);
    }
    expect(get().project).toBe(project);
  });

  it('what is picked is there', () => {
    open([{ id: 'a', start: 0, duration: 4, assetId: 'film' }]);
    store.select(['a']);
    store.toggleDetachAudio();
    store.selectAll();
    store.toggleDetachAudio();
    expect(get().selection).toEqual(['a']);
  });
});

/** What holds of every sequence after any edit. */
function faults(project: Project, sequence: SequenceFields, fastest: number): string[] {
  const found: string[] = [];
  const tracks = new Set(sequence.tracks.map((track) => track.id));
  for (const clip of Object.values(sequence.clips)) {
    if (clip.duration < 1 / fastest - TOUCH) found.push(`${clip.id} is ${clip.duration} s long`);
    if (clip.start < 0 || clip.offset < -TOUCH) found.push(`${clip.id} begins before 0`);
    if (!tracks.has(clip.trackId)) found.push(`${clip.id} lies on no track`);
    if (clip.assetId && !project.assets[clip.assetId]) found.push(`${clip.id} has no media`);
    if (clip.nest && clip.nest.seqId !== project.seqId && !project.sequences[clip.nest.seqId])
      found.push(`${clip.id} shows no sequence`);
  }
  for (const track of sequence.tracks) {
    const clips = trackClips(sequence, track.id);
    for (const [index, clip] of clips.entries()) {
      const next = clips[index + 1];
      if (next && clipEnd(clip) > next.start + 1e-5) found.push(`${clip.id} and ${next.id} overlap`);
    }
  }
  return found;
}

function random(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

it('holds together after any sequence of edits, and comes back by undo', () => {
  for (let seed = 1; seed <= 60; seed++) {
    const next = random(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
    // A new rate leaves the clips as they are, so only their shortest length at the fastest rate is sure.
    const rates = seed % 2 ? [30] : [24, 25, 30, 50, 60];
    const project = projectWith([]);
    project.assets.film = asset({ id: 'film' });
    project.assets.song = asset({ id: 'song', kind: 'audio', hasVideo: false, duration: 7.3 });
    project.assets.click = asset({ id: 'click', kind: 'audio', hasVideo: false, duration: 0.01 });
    project.assets.photo = asset({ id: 'photo', kind: 'image', hasAudio: false, duration: 0 });
    show(project);

    const clipIds = () => Object.keys(get().project.clips);
    const time = () => next() * 30;
    const actions: Record<string, () => unknown> = {
      add: () => store.addAssetClip(pick(['film', 'song', 'click', 'photo']), { time: time() }),
      append: () => store.addAssetClip(pick(['film', 'photo'])),
      insert: () =>
        store.addAssetClip(pick(['film', 'click']), {
          time: time(),
          insert: true,
          trackId: pick(get().project.tracks).id,
        }),
      overwrite: () =>
        store.addAssetClip(pick(['film', 'song']), {
          time: time(),
          overwrite: true,
          trackId: pick(get().project.tracks).id,
          part: { from: next() * 5, to: next() * 10 },
        }),
      select: () => store.select(clipIds().filter(() => next() < 0.3)),
      seek: () => store.seek(time()),
      split: () => store.splitAtPlayhead(next() < 0.5),
      remove: () => store.deleteSelection(next() < 0.5),
      removeTime: () => store.rippleDeleteAll(),
      trim: () => store.trimToPlayhead(pick(['left', 'right'])),
      copy: () => store.copySelection(),
      paste: () => store.paste(),
      duplicate: () => store.duplicateSelection(),
      speed: () => clipIds().length && store.setSpeed(pick(clipIds()), 0.1 + next() * 9),
      ranges: () =>
        store.cutTimeRanges(
          [time(), time(), time()].map((start) => ({ start, end: start + next() * 4 })),
          0.02,
        ),
      sound: () => store.toggleDetachAudio(),
      gaps: () => store.closeGaps(pick(get().project.tracks).id),
      gap: () => store.closeGapAt(pick(get().project.tracks).id, time()),
      lock: () => next() < 0.3 && store.toggleTrack(pick(get().project.tracks).id, 'locked'),
      format: () => next() < 0.2 && store.setProjectFormat(1920, 1080, pick(rates)),
      nest: () => next() < 0.3 && store.nestSelection(),
      place: () => store.addNestClip(pick(get().project.seqOrder), { time: time() }),
      open: () => next() < 0.3 && store.openSequence(pick(get().project.seqOrder)),
      copySequence: () => next() < 0.1 && store.duplicateSequence(pick(get().project.seqOrder)),
    };

    const done: string[] = [];
    for (let step = 0; step < 60; step++) {
      const name = pick(Object.keys(actions));
      done.push(name);
      actions[name]!();
      const now = get().project;
      const wrong = [now, ...Object.values(now.sequences)].flatMap((sequence) =>
        faults(now, sequence, Math.max(...rates)),
      );
      expect(wrong, `seed ${seed}: ${done.join(', ')}`).toEqual([]);
    }

    const end = get().project;
    const steps = get().past.length;
    for (let step = 0; step < steps; step++) store.undo();
    for (let step = 0; step < steps; step++) store.redo();
    expect(get().project).toBe(end);
  }
});
