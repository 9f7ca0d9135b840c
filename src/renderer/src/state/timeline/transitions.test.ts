import '../testing.ts';
import { beforeEach, describe, expect, it } from 'vitest';
import { withClips } from '#shared/motion/clipTime.ts';
import { type Clip, newClip, type Project, type SequenceFields } from '#shared/project.ts';
import { ensureTrack, mainTrackId } from '#shared/timeline/tracks.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';
import { openForTest, randomNumbers, trackLayout } from '../testTimeline.ts';

const { edit, get, set } = store;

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

describe('a transition with a sound', () => {
  beforeEach(() => {
    const row = [
      { id: 'a', start: 10, duration: 4 },
      { id: 'b', start: 14, duration: 4 },
    ];
    openForTest(withSounds(projectWith(row)));
  });

  it('has it on its cut, and takes it away with it', async () => {
    const clip = (id: string) => get().project.clips[id]!;
    expect(store.cutsOnTrack(get().project, clip('a').trackId)).toEqual(['b']);
    await store.setTransitions(['b'], 'zoomIn', 0.5, true);
    const sound = clip(clip('b').transitionIn?.soundClip ?? '');
    expect(sound.start - sound.offset).toBeCloseTo(14 - WHOOSH / 2);
    expect(sound).toMatchObject({ start: 407 / 30, assetId: 'whoosh' });
    await store.setTransitions(['b'], null, 0.5, false);
    expect(Object.keys(get().project.clips)).toEqual(['a', 'b']);
  });

  it('changes nothing when that can’t be written', async () => {
    host.writeSfx = async () => {
      throw new Error('disk full');
    };
    const { project } = get();
    await expect(store.setTransitions(['b'], 'blur', 0.5, true)).rejects.toThrow('disk full');
    expect(get().project).toBe(project);
  });
});

describe('the sounds that belong to clips', () => {
  beforeEach(async () => {
    const row = ['a', 'b', 'c', 'd'].map((id, i) => ({ id, start: i * 4, duration: 4, offset: 2, assetId: 'film' }));
    openForTest(withSounds(projectWith(row)));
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
    expect(trackLayout()).toBe(expected);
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
    expect(Object.values(clips).filter((clip) => clip.kind === 'audio' && !clip.linkedTo)).toHaveLength(2);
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
      const next = randomNumbers(seed);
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
      openForTest(withSounds(projectWith([])));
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
