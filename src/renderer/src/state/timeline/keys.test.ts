import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { get, set } = store;

function clip(id = 'a') {
  return get().project.clips[id]!;
}

beforeEach(() => {
  const project = projectWith([
    { id: 'a', start: 10, duration: 4, offset: 2 },
    { id: 'b', start: 14, duration: 4 },
  ]);
  project.assets.film = asset({ id: 'film' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], playhead: 12 });
  store.select(['a']);
});

it('keys a value at the playhead only once the property is keyed, within the clip’s footage', () => {
  store.updateTransform('a', { x: 5 });
  expect(clip().transform.x).toBe(5);
  store.toggleKey('a', 'x');
  set({ playhead: 3 });
  store.updateTransform('a', { x: 50, y: 7 });
  expect(clip().keys?.x?.map(({ t, v }) => [t, v])).toEqual([
    [2, 50],
    [4, 5],
  ]);
  expect(clip().transform.y).toBe(7);
});

it('a keyframe added from outside a clip keeps what is seen at its end, whatever was cut off there', () => {
  const ease = 'linear';
  store.updateClip('a', { keys: { x: [0, 10].map((t) => ({ t, v: t, ease })) } });
  set({ playhead: 8.5 });
  store.toggleKey('a', 'x');
  expect(clip().keys?.x?.map(({ t, v }) => [t, v])).toEqual([
    [0, 0],
    [2, 2],
    [10, 10],
  ]);
});

it('keeps what a property showed when its last keyframe goes', () => {
  store.setPropValue('a', 'scale', 2);
  store.toggleKey('a', 'scale');
  store.setPropValue('a', 'scale', 3);
  store.toggleKey('a', 'scale');
  expect(clip().keys).toBeUndefined();
  expect(clip().transform.scale).toBe(3);
});

it('brings back keyframes that a drag only passed over', () => {
  for (const playhead of [11, 12]) {
    set({ playhead });
    store.toggleKey('a', 'x');
  }
  const from = clip();
  const refs = [{ prop: 'x', t: 3 }];
  expect(store.moveKeysFrom(from, refs, 1)).toEqual([{ prop: 'x', t: 4 }]);
  expect(clip().keys?.x).toHaveLength(1);
  store.moveKeysFrom(from, refs, 0.5);
  expect(clip().keys?.x?.map((key) => key.t)).toEqual([3.5, 4]);
});

it('keeps moved keyframes apart from each other at the start, and those before it hidden', () => {
  const x = [0, 2, 4, 5].map((t) => ({ t, v: t, ease: 'linear' as const }));
  store.updateClip('a', { start: 0, keys: { x } });
  store.selectAllKeys();
  const moved = store.moveKeysFrom(clip(), get().keySel!.keys, -3);
  // The clip begins with its second 2, which can't go back.
  expect(moved.map(({ t }) => t)).toEqual([0, 2, 4, 5]);
  store.moveKeysFrom(clip(), moved, 1);
  expect(clip().keys?.x?.map(({ t }) => t)).toEqual([1, 3, 5, 6]);
});

it('moves picked keyframes frame by frame as one step, over others that stay, and keeps them picked', () => {
  const fps = 30;
  const x = [2, 2 + 2 / fps].map((t, v) => ({ t, v, ease: 'linear' as const }));
  store.updateClip('a', { keys: { x } });
  const steps = get().past.length;
  const before = clip();
  store.selectKeys('a', [{ prop: 'x', t: 2 }]);
  for (const frames of [1, 1, 10, -9]) store.moveSmart(frames);
  expect(clip().keys?.x?.map(({ t, v }) => [Math.round(t * fps), v])).toEqual([
    [62, 1],
    [63, 0],
  ]);
  expect(get().past).toHaveLength(steps + 1);

  store.undo();
  expect(clip()).toBe(before);
  store.keepKeysPicked(clip());
  expect(get().keySel?.keys).toEqual([{ prop: 'x', t: 2 }]);
  store.redo();
  store.keepKeysPicked(clip());
  store.deleteSmart();
  expect(clip().keys?.x?.map(({ v }) => v)).toEqual([1]);
});

it('picks the keyframes at the playhead with those picked before, or lets them go', () => {
  for (const playhead of [11, 12]) {
    set({ playhead });
    store.toggleKey('a', 'x');
    store.toggleKey('a', 'y');
  }
  store.toggleKeysHere();
  set({ playhead: 11 });
  store.selectKeys('a', [{ prop: 'x', t: 3 }], true);
  store.toggleKeysHere();
  expect(get().keySel?.keys).toHaveLength(4);
  store.toggleKeysHere();
  expect(get().keySel?.keys.map(({ t }) => t)).toEqual([4, 4]);
});

it('copies keyframes by time to what can take them', () => {
  store.toggleKey('a', 'opacity');
  store.toggleKey('a', 'volume');
  store.selectKeys('a', [
    { prop: 'opacity', t: 4 },
    { prop: 'volume', t: 4 },
  ]);
  store.copySmart();
  store.updateClip('b', { kind: 'text' });
  store.select(['b']);
  set({ playhead: 15 });
  store.pasteSmart();
  expect(Object.entries(clip('b').keys ?? {}).map(([prop, list]) => [prop, list[0]?.t])).toEqual([['opacity', 1]]);

  store.copySelection();
  set({ playhead: 30 });
  store.pasteSmart();
  expect(clip(get().selection[0])).toMatchObject({ kind: 'text', start: 30 });
});

it('makes a clip with a volume line louder all along', () => {
  const line = [0.5, 2].map((v, t) => ({ t, v, ease: 'linear' as const }));
  store.updateClip('a', { volume: 1, keys: { volume: line } });
  store.select(['a']);
  store.nudgeVolume(20 * Math.log10(2));
  expect([clip().volume, ...clip().keys!.volume!.map(({ v }) => v)].map((v) => +v.toFixed(6))).toEqual([2, 1, 4]);
});

it('moves one volume point between its neighbours and the clip’s ends', () => {
  for (const t of [10, 12, 14]) store.addVolumePoint('a', t);
  store.moveVolumePoints('a', [1], [5], 9);
  expect(clip().keys?.volume?.[1]).toMatchObject({ v: 2, t: 6 - 1 / 30 });
  store.moveVolumePoints('a', [0], [1], -9);
  expect(clip().keys?.volume?.[0]?.t).toBe(2);
});

it('moves one keyframe only between its neighbours, however near they are, and those before the start too', () => {
  const frame = 1 / 30;
  // By frames from the clip's first, which is the timeline's second one.
  const line = [-70, -69.5, -8, 0, 0.6, 2.1, 3, 30].map((at, v) => ({ t: 2 + at * frame, v, ease: 'linear' as const }));
  const moved = (index: number, frames: number) => {
    store.updateClip('a', { start: 1, keys: { x: line, volume: line } });
    store.setKeyPoint('a', 'x', index, index, 1 + line[index]!.t - 2 + frames * frame);
    store.moveVolumePoints('a', [index], [1], frames * frame);
    return clip().keys!;
  };
  for (const index of line.keys()) {
    for (const frames of [-20, -1, -0.3, 0.3, 1, 20]) {
      for (const [path, list] of Object.entries(moved(index, frames))) {
        const inOrder = list.toSorted((a, b) => a.t - b.t);
        expect(list, `${path} ${index} by ${frames}`).toEqual(inOrder);
      }
    }
  }
  // No room there.
  expect(moved(1, -1).x![1]!.t).toBe(line[1]!.t);
  expect(moved(5, 1).x![5]!.t).toBe(line[5]!.t);
  expect(moved(1, 1).x![1]!.t).toBeCloseTo(2 - 68 * frame);
  expect(moved(3, -90).x![3]!.t).toBeCloseTo(2 - 7 * frame);
});
