/*
 * Checks the nodes that select and improve skin, with a host that answers each measurement with
 * one fixed tone. Measuring is asynchronous, so much here is about what happens to the project
 * between the question and the answer: a second request, another choice by the user, or an error.
 * 'film' is footage with an asset to measure; 'over' is an adjustment clip, which has no skin of
 * its own.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SkinTone } from '#shared/media.ts';
import type { Clip } from '#shared/project.ts';
import { asset, host, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set } = store;

const TONE: SkinTone = { hue: 0.05, hueSpread: 0.02, satLow: 0.2, satHigh: 0.5, lumLow: 0.3, lumHigh: 0.7 };

beforeEach(() => {
  const project = projectWith([
    { id: 'film', start: 1, duration: 4, offset: 2, speed: 2, assetId: 'face' },
    { id: 'over', start: 1, duration: 4, kind: 'adjust', trackId: 'front' },
  ]);
  project.assets.face = asset({ id: 'face' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, lang: 'en' });
  host.matteSkin = vi.fn(async () => TONE);
});

const nodes = () => get().project.clips.film!.color?.layers ?? [];

test('the skin is measured once, however often it is asked for, and then changes at once', async () => {
  // Both calls start before there is a node, so both measure. The later answer finds the node that
  // the earlier one made and changes nothing in it, which leaves one node and one step in the
  // history.
  expect(await Promise.all([store.setBeauty('film', {}), store.setBeauty('film', {})])).toEqual([null, null]);
  // The range is in the recording's own time: from the offset 2 to 2 + 4 × 2 = 10, because the
  // clip plays at double speed.
  expect(host.matteSkin).toHaveBeenCalledWith('/media/face.mp4', 2, 10);
  expect(nodes()).toMatchObject([
    {
      name: 'Face and skin',
      beauty: { smooth: 0.5, bright: 0.2 },
      mask: { matte: { kind: 'person' }, key: { on: true } },
      grade: { soften: 0.5, exposure: expect.closeTo(0.044), saturation: expect.closeTo(-0.012) },
    },
  ]);
  expect(get().past).toHaveLength(1);

  store.beginGesture();
  // Not awaited: once the node exists, `setBeauty` writes the amounts before its first `await`, so
  // both changes fall inside the gesture and make one step. At full brightness the exposure is
  // 0.22 × 1.
  store.setBeauty('film', { bright: 0.6 }, false);
  store.setBeauty('film', { bright: 1 }, false);
  store.endGesture();
  expect(nodes()).toMatchObject([{ beauty: { smooth: 0.5, bright: 1 }, grade: { soften: 0.5, exposure: 0.22 } }]);
  expect(get().past).toHaveLength(2);
  // These are the two calls from the start; moving the amounts measured nothing.
  expect(host.matteSkin).toHaveBeenCalledTimes(2);

  await store.setBeauty('film', null);
  // Ending what has ended already returns null, without a measurement.
  expect([nodes(), await store.setBeauty('film', null)]).toEqual([[], null]);
});

test('a cut talk has smooth skin in all its parts, which keep their own colours', async () => {
  // The cut leaves a part of 'film' on each side of it.
  store.cutTimeRanges([{ start: 2, end: 3 }]);
  const parts = () => Object.values(get().project.clips).filter(({ kind }) => kind === 'video');
  const [first, second] = parts() as [Clip, Clip];
  // A plain node on the first part only, to see that the skin node is added after it and that
  // removing the skin node spares it. It shows up as undefined in the amounts.
  store.addColorLayer(first.id);
  await store.setBeauty(second.id, {});
  store.setBeauty(first.id, { smooth: 0.9 });
  const amounts = () => parts().map(({ color }) => color?.layers?.map(({ beauty }) => beauty?.smooth));
  expect(amounts()).toEqual([[undefined, 0.9], [0.9]]);
  store.setBeauty(first.id, null);
  expect(amounts()).toEqual([[undefined], []]);
});

test('without a tone nothing changes', async () => {
  const { project } = get();
  host.matteSkin = async () => ({ error: 'no-face' });
  expect(await store.setBeauty('film', {})).toBe('no-face');
  // 'over' is refused before any measurement, as it isn't footage.
  expect(await store.setBeauty('over', {})).toBe('no-clip');
  expect(await store.selectSkin('gone', 'x')).toBe('no-clip');
  expect(get().project).toBe(project);
});

test('what is chosen while the skin is measured stays', async () => {
  const id = store.addColorLayer('film')!;
  const [first, second] = [store.selectSkin('film', id), store.selectSkin('film', id)];
  // This replaces the mask that both calls remembered when they started. When the tone arrives
  // they find another mask and write nothing, so the key stays off and the history is untouched.
  store.setLayerMatte('film', id, 'person', { invert: true });
  const { past } = get();
  expect(await Promise.all([first, second])).toEqual([null, null]);
  expect(nodes()).toMatchObject([{ mask: { invert: true, key: { on: false } } }]);
  expect(get().past).toBe(past);
});

test('a node that selects skin keeps its edge and its shape', async () => {
  const id = store.addColorLayer('film')!;
  store.updateColorLayer('film', id, ({ mask }) => {
    mask.matte = { kind: 'subject', shrink: 0.3, feather: 0.1 };
    // An inverted selection would take in everything but the skin, so `selectSkin` turns it back.
    mask.invert = true;
    mask.shape.type = 'ellipse';
  });
  expect(await store.selectSkin('film', id)).toBeNull();
  expect(nodes()[0]!.mask).toMatchObject({
    invert: false,
    matte: { kind: 'person', shrink: 0.3, feather: 0.1 },
    shape: { type: 'ellipse' },
  });
});
