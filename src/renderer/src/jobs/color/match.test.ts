/*
 * Runs matching and balancing on the real store, while the viewer and the reference's file are
 * mocked. The mocked viewer works out its pixels from the nodes that the store holds at that
 * moment, so a correction that was just written is in the frame that is measured next, and looks
 * can be compared. `behind`, `pictured` and `meanwhile` steer the mocks from within a test. Before
 * each test, clips, history and references are laid out anew, with the playhead on the selected
 * `shot`.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ColorLayer } from '#shared/color/grade.ts';
import { applyMatch, asRgba, lookGap, measureLook } from '#shared/color/match.ts';
import { PERSON_MATTE } from '#shared/tracking/mattes.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { autoBalanceNow, autoBalanceShown, matchToRef } from './match.ts';

const { get, set } = store;

/** A colourful scene, as red, green and blue bytes. */
const scene = (film: (value: number, channel: number) => number) =>
  Uint8Array.from({ length: 3000 }, (_, i) => film(20 + ((Math.floor(i / 3) * 37) % 200) + ((i * 7) % 30), i % 3));
/**
 * Scene values run from 20 to at most 248 (20 + 199 + 29), so neither these factors nor the later
 * `255 - value` leave the range of a byte.
 */
const shot = scene((value, channel) => value * [0.6, 0.45, 0.3][channel]!);
const reference = scene((value) => value);

/** What the nodes up to a place make of the shot. */
function through(layers: ColorLayer[]): Uint8Array {
  const isOn = get().project.clips.shot?.color?.enabled !== false;
  // Works out curves and saturation; a node's `amount` and `mask` don't change these pixels.
  return asRgba(
    layers
      .filter(({ enabled }) => enabled && isOn)
      .reduce<Uint8Array>(
        (pixels, { grade }) => applyMatch(pixels, { ...grade.curves, saturation: grade.saturation }),
        shot,
      ),
  );
}
const layersOf = (id: string) => store.colorOf(id)?.layers ?? [];

/** How often the viewer is still found with the frame before, which is white. */
let behind = 0;
const white = asRgba(new Uint8Array(3000).fill(255));

// Vitest hoists this call above the imports, so the factory may use constants such as `white` only
// inside functions that run later.
vi.mock('#window/engine/preview.ts', () => ({
  preview: {
    grab: () => white,
    // Each reading uses up one: with 2, `waitForFrame` finds the viewer behind twice, and has its
    // frame the third time.
    get isBehind() {
      return behind > 0 && behind-- > 0;
    },
    nodePicture: (clip: string, id: string, mode: 'input' | 'upto') => {
      const layers = layersOf(clip);
      if (behind > 0) return white;
      // For the second node, `input` gives the picture after one node, `upto` after two.
      const place = layers.findIndex((layer) => layer.id === id);
      return through(layers.slice(0, mode === 'upto' ? place + 1 : place));
    },
  },
}));

/** What the references' files show. */
let pictured = reference;
/** What happens while the reference is read. */
let meanwhile = () => {};
vi.mock('#window/engine/stills.ts', () => ({
  smallPicture: async (url: string) => {
    meanwhile();
    return url.includes('gone.png')
      ? null
      : { canvas: { width: 1, height: 1 }, getImageData: () => ({ data: asRgba(pictured) }) };
  },
}));

const skin = { hue: 0.05, hueSpread: 0.02, satLow: 0.2, satHigh: 0.6, lumLow: 0.3, lumHigh: 0.8 };

/**
 * Measured references are kept by address for as long as the module lives. A new name for each
 * test makes sure that the file is read, and `meanwhile` called.
 */
let refs = 0;
// `behind` and `pictured` are not reset here: a test that changes them has to leave them at 0 and
// `reference`.
beforeEach(() => {
  meanwhile = () => {};
  refs++;
  const project = projectWith([
    { id: 'shot', start: 0, duration: 4, assetId: 'film' },
    { id: 'next', start: 4, duration: 4, assetId: 'film' },
  ]);
  set({
    ...store.CLIP_STATE,
    project: { ...project, assets: { film: asset({ id: 'film' }) } },
    past: [],
    future: [],
    gesture: null,
    selection: ['shot'],
    playhead: 1,
    playing: false,
    lang: 'en',
  });
  const [refId = null] = store.addRefs([`/refs/sea ${refs}.png`, '/refs/gone.png', '/refs/notes.txt']);
  store.useMatch.setState({ refId, what: 'both', keepSkin: false });
  host.matteSkin = async () => skin;
});

const nodes = () => layersOf('shot');

test('a match is one node and one step, which the next match writes anew', async () => {
  const first = await matchToRef({ strength: 0.4 });
  expect(first).toMatchObject({ ok: true, nodeId: nodes()[0]?.id });
  // The gap shrinks this far despite the strength of 0.4, as the mocked viewer leaves `amount`
  // out.
  expect(first.ok && first.after).toBeLessThan(first.ok ? first.before / 4 : 0);
  expect(nodes()).toMatchObject([{ name: `Match: sea ${refs}`, amount: 0.4, match: { what: 'both' } }]);
  expect(get()).toMatchObject({ colorLayerId: nodes()[0]?.id, gesture: null });

  await matchToRef({ what: 'light' });
  expect(nodes()).toMatchObject([{ match: { what: 'light' }, grade: { saturation: 0 } }]);
  store.undo();
  store.undo();
  expect(get().project.clips.shot?.color).toBeUndefined();
  expect(get().past).toEqual([]);
});

test('a reference that was saved anew is measured anew', async ({ onTestFinished }) => {
  onTestFinished(() => {
    delete host.fileStates;
    pictured = reference;
  });
  await matchToRef();
  // The new state has to change the picture's address, or the look kept from the first match would
  // be used again.
  host.fileStates = async (paths) => paths.map(() => ({ size: 1, modified: 1 }));
  pictured = scene((value) => 255 - value);
  await matchToRef();
  const gapTo = (pixels: Uint8Array) => lookGap(measureLook(through(nodes())), measureLook(asRgba(pixels)));
  expect(gapTo(pictured)).toBeLessThan(gapTo(reference));
});

test('balancing a matched shot leaves it matched, in one step', async () => {
  const gap = () => lookGap(measureLook(through(nodes())), measureLook(asRgba(reference)));
  await matchToRef();
  const matched = gap();
  expect(autoBalanceNow()).toMatchObject({ ok: true });
  // The match is at place 0, so there is no node before it to come after, and the balance becomes
  // the first.
  expect(nodes().map(({ name }) => name)).toEqual(['Auto balance', `Match: sea ${refs}`]);
  // The match is made again for the balanced frame, aiming at the look it had, so a small
  // difference is allowed.
  expect(gap()).toBeLessThan(matched + 0.01);
  store.undo();
  expect(nodes()).toHaveLength(1);
});

test('after a jump the frame is waited for, and the one before is never measured', async () => {
  const { project } = get();
  await matchToRef();
  const [curves] = nodes().map(({ grade }) => grade.curves);
  // Takes the match back, so that the second one starts from the same shot and must find the same
  // curves.
  set({ project });
  behind = 2;
  await matchToRef();
  expect(nodes()).toMatchObject([{ grade: { curves } }]);

  // Without waiting, the frame counts as unreadable and the step is cancelled.
  behind = 9;
  expect(autoBalanceNow()).toEqual({ ok: false, problem: 'playing' });
  behind = 2;
  expect(await autoBalanceShown()).toMatchObject({ ok: true });
});

test('what can not be measured changes nothing, and says why', async () => {
  const { project } = get();
  set({ playing: true });
  expect(await matchToRef()).toEqual({ ok: false, problem: 'playing' });
  // At 5 seconds the viewer is on `next`, while `shot`, which ends at 4, is still selected.
  set({ playing: false, playhead: 5 });
  expect([await matchToRef(), autoBalanceNow()]).toEqual(Array(2).fill({ ok: false, problem: 'playing' }));
  set({ playhead: 1 });
  expect(await matchToRef({ refId: 'none' })).toEqual({ ok: false, problem: 'noRef' });
  // The second reference is `gone.png`. This is the one failure here that comes after `busy` was
  // set.
  expect(await matchToRef({ refId: project.refs![1]!.id })).toEqual({ ok: false, problem: 'unreadable' });
  store.select([]);
  expect(await matchToRef()).toEqual({ ok: false, problem: 'noTarget' });
  expect(get()).toMatchObject({ project, past: [] });
  expect(store.useMatch.getState().busy).toBe(false);
});

test('a shot that was left while the reference was read stays as it is', async () => {
  meanwhile = () => store.select(['next']);
  expect(await matchToRef()).toEqual({ ok: false, problem: 'noTarget' });
  expect(get().past).toEqual([]);
});

test('a grade that was off is switched on, so that the match is seen', async () => {
  store.setColorOn('shot', false);
  // Switching on belongs to the step of the match, so a single undo takes back both.
  await matchToRef();
  expect(get().project.clips.shot?.color?.enabled).toBe(true);
  store.undo();
  expect(get().project.clips.shot?.color).toMatchObject({ enabled: false });
  expect(nodes()).toEqual([]);
});

test('the skin can be left out; without a face the whole picture is matched', async () => {
  // Saving waits for gestures, and the measuring may take a minute.
  host.matteSkin = async () => {
    expect(get().gesture).toBeNull();
    return skin;
  };
  const whileMatteIsMade = await matchToRef({ keepSkin: true });
  expect(whileMatteIsMade).toMatchObject({ ok: true });
  // The matte by which the node selects isn't made yet, so the frame can't show the correction,
  // and no `after` is given.
  for (const unknown of ['problem', 'after']) expect(whileMatteIsMade).not.toHaveProperty(unknown);
  expect(nodes()[0]?.mask).toMatchObject({ invert: true, key: { on: true }, matte: { kind: 'person' } });
  const matte = { path: '/people.mp4', start: 0, end: 10, width: 64, height: 36 };
  // The matte covers seconds 0 to 10 of the film, and with them the whole clip.
  store.patchAsset('film', { mattes: { [PERSON_MATTE]: matte } });
  expect(await matchToRef({ keepSkin: true })).toHaveProperty('after');

  host.matteSkin = async () => ({ error: 'no-face' });
  expect(await matchToRef({ keepSkin: true })).toMatchObject({ ok: true, problem: 'noFace' });
  // The exclusion that the matches before had set is removed again.
  expect(nodes()[0]?.mask).toMatchObject({ invert: false, key: { on: false }, matte: null });
});
