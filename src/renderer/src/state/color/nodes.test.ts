/*
 * Runs the colour actions against a real store and checks three things: which clip or node they
 * work on, which node is edited afterwards, and what ends up in the project and its history.
 * `beforeEach` builds the same small project each time, with a chain of nodes a, b and c on 'film'
 * and no colour on 'next'. Within a test the steps build on each other, so selection, scope and
 * edited node carry over from one block to the following one.
 */
import { beforeEach, expect, test } from 'vitest';
import { defaultGrade, newColorLayer, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { chain, chainText } from '#shared/color/testing.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  // 'film' runs from 1 to 5 and 'next' from 5 to 10, while 'song' lasts until 12. The playhead at
  // 2 is therefore inside 'film', one second after its start.
  const project = projectWith([
    { id: 'film', start: 1, duration: 4, offset: 2, color: chain('a b c') },
    { id: 'next', start: 5, duration: 5 },
    { id: 'song', start: 2, duration: 10, kind: 'audio', trackId: 'sound' },
  ]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 2, lang: 'en' });
});

const clip = (id = 'film') => get().project.clips[id]!;
const lut = { id: 'builtin:warm', name: 'Warm', intensity: 1, first: false };

test('the colour tools work on the one picked clip or the whole video, and come back to a clip that is picked', () => {
  // One picked video clip is the target. Two clips, a sound or nothing at all give none.
  const targets = [['film'], ['film', 'next'], ['song'], []].map((ids) => {
    store.select(ids);
    return store.colorTargetId();
  });
  expect(targets).toEqual(['film', null, null, null]);

  store.select(['film']);
  store.editColorLayer('b');
  // Choosing the scope that is set already keeps the edited node; changing to the other scope lets
  // go of it, as node ids belong to one target's chain.
  store.setColorScope('clip');
  expect(get().colorLayerId).toBe('b');
  store.setColorScope('video');
  expect([store.colorTargetId(), get().colorLayerId]).toEqual([WHOLE_VIDEO, null]);

  store.updateColor(WHOLE_VIDEO, (grade) => Object.assign(grade, { fade: 0.5 }));
  store.editColorLayer('x');
  // Neither the undo nor an empty selection leaves the whole video. Only picking a clip returns to
  // the clip scope, and then node 'x' is let go too.
  store.undo();
  store.select([]);
  expect([get().colorScope, get().colorLayerId]).toEqual(['video', 'x']);
  store.select(['film']);
  expect([get().colorScope, get().colorLayerId]).toEqual(['clip', null]);
});

test('a new node is edited, and after its end the one before it', () => {
  const id = store.addColorNode('film', 'b')!;
  expect([get().colorLayerId, chainText(clip().color!)]).toEqual([id, `a b ${id} c`]);
  // `removeColorNode` looks up the node before this one ahead of the removal, since the place
  // can't be found afterwards. Here that is b; for a, the first in `layers`, there is none, so no
  // node is edited.
  store.removeColorNode('film', id);
  expect([get().colorLayerId, chainText(clip().color!)]).toEqual(['b', 'a b c']);
  store.editColorLayer('a');
  store.removeColorNode('film', 'a');
  expect(get().colorLayerId).toBeNull();

  store.undo();
  // The outside node takes what b doesn't select, so b gets a selection first. The same call on a
  // node without one returns null in the test below.
  store.updateColorLayer('film', 'b', ({ mask }) => Object.assign(mask.key, { on: true }));
  const outside = store.addOutsideNode('film', 'b')!;
  // Node 1 is the base, so a is node 2 and b node 3, which gives the name. The new node stands
  // right after b, at index 2 of `layers`.
  expect(clip().color!.layers![2]).toMatchObject({
    id: outside,
    name: 'Outside Node 3',
    mask: { from: { node: 'b', invert: true } },
  });
});

test('what can’t be done leaves the project as it is', () => {
  const { project } = get();
  expect([
    store.addColorLayer('song'),
    store.addColorNode('next', 'base', { beside: 'parallel' }),
    store.duplicateColorNode('film', 'x'),
    store.joinColorNodes('film', 'a', 'base'),
    store.setNodeKeyFrom('film', 'a', 'b'),
    store.addOutsideNode('film', 'a'),
  ]).toEqual([null, null, null, false, false, null]);
  store.removeColorNode('film', 'base');
  store.setColorGroup('film', 'x', { kind: 'layer' });
  store.setColorNodeLut('film', 'x', lut);
  store.resetColorNode('next', 'base');
  expect(get()).toMatchObject({ past: [], colorLayerId: null });
  // `toBe` asks for the very same object: a refused change is made on a clone that is thrown away,
  // or returns before any edit.
  expect(get().project).toBe(project);
});

test('keyed colours change as they are seen at the playhead', () => {
  store.updateColor('film', (grade) => Object.assign(grade, { lut }));
  store.updateClip('film', {
    keys: { 'grade.exposure': [{ t: 0, v: 0.5, ease: 'linear' }], 'grade.lut': [{ t: 0, v: 0.3, ease: 'linear' }] },
  });
  const keyed = () => [clip().keys?.['grade.exposure']?.map(({ v }) => v), clip().color?.exposure];

  store.updateColor('film', (grade) => Object.assign(grade, { contrast: 0.2 }));
  expect(keyed()).toEqual([[0.5], 0]);
  // The stored exposure is 0 already, but the keyframe shows 0.5 at the playhead. Setting 0 is
  // thus a change: it adds a second keyframe and leaves the stored value alone.
  store.updateColor('film', (grade) => Object.assign(grade, { exposure: 0 }));
  expect(keyed()).toEqual([[0.5, 0], 0]);
  store.updateColor('film', (grade) => Object.assign(grade, { lut: null }));
  // Taking the LUT off leaves the keyframe of its strength in place.
  expect(clip().keys?.['grade.lut']).toHaveLength(1);

  store.resetColor('film');
  expect(keyed()).toEqual([[0.5, 0], 0]);
  // Unlike `resetColor`, resetting node 1 also drops the colour keyframes. Both edits are one
  // step, so a single undo brings them back.
  store.resetColorNode('film', 'base');
  expect(clip().keys?.['grade.exposure'] ?? []).toEqual([]);
  store.undo();
  expect(keyed()).toEqual([[0.5, 0], 0]);
});

test('a LUT goes on the edited node, the picked clips or the whole video, and else on a new adjustment clip', () => {
  store.select(['film']);
  store.editColorLayer('b');
  store.applyLut(lut);
  expect([clip().color?.lut, clip().color?.layers?.[1]?.grade.lut]).toEqual([null, lut]);

  // Switched off first, to show that applying a LUT switches the colours on again.
  store.setColorOn('film', false);
  store.select(['film', 'next', 'song']);
  store.applyLut(lut);
  expect([clip().color, clip('next').color]).toMatchObject([
    { enabled: true, lut },
    { enabled: true, lut },
  ]);

  store.setColorScope('video');
  store.applyLut(lut);
  expect(get().project.grade).toEqual({ ...defaultGrade(), lut });

  store.setColorScope('clip');
  store.select([]);
  store.applyLut(lut);
  const [id] = get().selection;
  // The adjustment clip starts at the playhead and reaches the end of 'song', the last clip to
  // end: 12 - 2 = 10 seconds. Its track is the first in the list.
  expect(clip(id)).toMatchObject({ kind: 'adjust', name: 'Warm', start: 2, duration: 10, color: { lut } });
  expect(get().project.tracks[0]?.id).toBe(clip(id).trackId);

  // On a clip with a colour match the LUT goes on the node that holds the match, and that node is
  // then edited, although none was chosen.
  const match = { ...newColorLayer('fit', 'Match'), match: { ref: 'sunset', what: 'both' as const } };
  store.updateColor('next', (grade) => Object.assign(grade, { lut: null, layers: [match] }));
  store.select(['next']);
  store.applyLut(lut);
  expect([clip('next').color?.layers?.[0]?.grade.lut, get().colorLayerId]).toEqual([lut, 'fit']);
});
