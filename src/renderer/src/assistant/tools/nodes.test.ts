import '#window/state/testing.ts';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import * as store from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { runTool } from '../runTool.ts';
import type { Args } from '../tool.ts';

vi.mock('#window/engine/loaded/makeLutInWorker.ts', () => ({ makeLutInWorker: async () => null }));

const { get, set } = store;
const layers = () => get().project.clips.a!.color?.layers ?? [];
const names = () => layers().map(({ name }) => name);

/** Calls a tool on clip "a"; returns its answer. */
async function call(name: string, args: Args = {}): Promise<unknown> {
  return (await runTool(name, { target: 'a', ...args })).result;
}

async function add(name: string, args: Args = {}): Promise<string> {
  await call('add_color_node', { name, ...args });
  return layers().find((layer) => layer.name === name)!.id;
}

beforeEach(() => {
  const clips = ['a', 'b', 'c'].map((id, place) => ({ id, start: place * 4, duration: 4 }));
  const project = projectWith([...clips, { id: 'title', kind: 'text', start: 20, duration: 4 }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], playhead: 0 });
});

test('a chain is told as models name it', async () => {
  const main = { node: 'main', number: 1, name: '', on: true, strength: 1, selection: 'whole picture (always)' };
  expect(await call('get_color_nodes')).toEqual({ target: 'a', all_on: true, nodes: [main] });
  const sky = await add('Sky', { exposure: 0.125, select_colour: '3366FF', select_shape: 'rect', shape_w: 0.001 });
  const face = await add('Face', {
    placement: 'over',
    look: 'teal-orange',
    select_subject: 'background',
    strength: 0.5,
  });
  expect(await call('get_color_nodes')).toMatchObject({
    nodes: [
      main,
      { node: face, look: 'teal-orange', look_strength: 1, strength: 0.5, selection: { subject: 'background' } },
      { node: sky, exposure: 0.13, group_kind: 'over', blend: 'normal', selection: { colour: true, shape: 'rect' } },
    ],
  });
  expect(layers()[1]!.mask.shape).toMatchObject({ w: 0.02, x: 0 });
  expect(get().past).toHaveLength(2);
});

describe('what can’t be done is refused', () => {
  const mainAlone = 'the main node stands alone: a node can only go beside / over another node';
  const noSubject = 'the person / background can only be selected on a video or picture clip';
  it.each<[string, Args, string]>([
    ['get_color_nodes', { target: 7 }, 'no clip with id 7 (use a clip id, or "video" for the whole video)'],
    ['get_color_nodes', { target: 'title' }, 'only video, picture and adjustment clips take colour nodes'],
    ['add_color_node', { placement: 'over', after: 'main' }, mainAlone],
    ['add_color_node', { after: 1 }, 'no node 1 there; read them with get_color_nodes ("main" is node 1)'],
    ['add_color_node', { exposure: 1, look: 'neon-dream' }, 'no look neon-dream; see list_looks'],
    ['add_color_node', { target: 'video', select_subject: 'person' }, noSubject],
    ['add_color_node', { select_colour: '#12345' }, 'select_colour must be #rrggbb'],
    ['set_color_node', { node: 'main', clear_selection: true }, 'the main node always works on the whole picture'],
    ['arrange_color_nodes', { node: 'main', action: 'delete' }, 'the main node stays first and alone'],
    ['copy_color_nodes', { from: 'a', to: ['b'] }, 'there are no colour nodes there to copy'],
  ])('%s %j', async (name, args, message) => {
    const { project, colorLayerId } = get();
    await expect(call(name, args)).rejects.toThrow(message);
    expect(get()).toMatchObject({ past: [], colorLayerId });
    expect(get().project).toBe(project);
  });

  test('what was set before stays, as one step', async () => {
    const node = await add('One');
    const wrong = { node, exposure: 5, grain: -0.4, look: 'neon-dream', strength: 0.1 };
    await expect(call('set_color_node', wrong)).rejects.toThrow('no look neon-dream');
    expect(layers()[0]).toMatchObject({ amount: 1, grade: { exposure: 1, grain: 0 } });
    expect(get().past).toHaveLength(2);
    await expect(call('add_color_node', { name: 'Two', selection_from: 'main' })).rejects.toThrow('cannot hand');
    expect(names()).toEqual(['One', 'Two']);
  });
});

test('a node is changed in one step, with its selection', async () => {
  const one = await add('One', { select_shape: 'ellipse' });
  const two = await add('Two');
  const change = { name: ' New ', on: false, all_on: false, selection_from: one, selection_inverted: true };
  await call('set_color_node', { node: two, ...change });
  expect(layers()[1]).toMatchObject({ name: 'New', enabled: false, mask: { from: { node: one, invert: true } } });
  expect(get().project.clips.a!.color!.enabled).toBe(false);
  expect(get().past).toHaveLength(3);
  await call('set_color_node', { node: two, selection_inverted: false });
  expect(layers()[1]!.mask.from).toEqual({ node: one });
  await call('set_color_node', { node: two, selection_from: null });
  expect(layers()[1]!.mask.from).toBeUndefined();
});

test('nodes are arranged', async () => {
  const [one, two, three] = [await add('1'), await add('2'), await add('3')];
  const steps: [Args, string[]][] = [
    [{ node: three, action: 'move_after' }, ['3', '1', '2']],
    [{ node: three, action: 'over', other: two }, ['1', '3', '2']],
    [{ node: one, action: 'move_after', other: three }, ['3', '2', '1']],
    [{ node: three, action: 'take_out' }, ['2', '3', '1']],
    [{ node: one, action: 'beside', other: two }, ['2', '1', '3']],
    [{ node: two, action: 'delete' }, ['1', '3']],
    [{ node: 'main', action: 'duplicate' }, ['', '1', '3']],
  ];
  for (const [args, order] of steps) {
    await call('arrange_color_nodes', args);
    expect(names(), JSON.stringify(args)).toEqual(order);
  }
  const refused: [Args, string][] = [
    [{ node: one, action: 'ungroup' }, 'that node is not in a group'],
    [{ node: one, action: 'outside' }, 'that node has no selection'],
    [{ node: one, action: 'move_after', other: one }, 'a node cannot be moved after itself'],
    [{ node: one, action: 'beside', other: 'main' }, 'the main node takes no neighbours'],
    [{ node: one, action: 'constructor' }, 'action must be one of: move_after, beside'],
  ];
  for (const [args, message] of refused) await expect(call('arrange_color_nodes', args)).rejects.toThrow(message);
  await call('arrange_color_nodes', { node: one, action: 'beside', other: three });
  await call('arrange_color_nodes', { node: one, action: 'group', kind: 'over', blend: 'screen' });
  expect(await call('get_color_nodes')).toMatchObject({ nodes: [{}, {}, { blend: 'screen' }, { group_kind: 'over' }] });
});

test('nodes are copied to others, but not onto themselves or onto locked tracks', async () => {
  await add('One', { exposure: 0.5 });
  expect(await call('copy_color_nodes', { from: 'a', to: ['a', 'b'] })).toMatchObject({ copied_to: ['b'], count: 1 });
  await expect(call('copy_color_nodes', { from: 'a', to: ['a'] })).rejects.toThrow('say where to');
  const all = await call('copy_color_nodes', { from: 'a', all_clips: true, to_video: true });
  expect(all).toMatchObject({ copied_to: ['video', 'b', 'c'], count: 3 });
  expect(get().past).toHaveLength(3);
  store.toggleTrack(get().project.tracks[0]!.id, 'locked');
  await expect(call('copy_color_nodes', { from: 'video', to: ['b'] })).rejects.toThrow('that track is locked');
});
