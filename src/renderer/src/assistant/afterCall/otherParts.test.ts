import '#window/state/testing.ts';
import { beforeEach, expect, it } from 'vitest';
import * as store from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { runTool } from '../runTool.ts';
import type { Args } from '../tool.ts';

const { get, set } = store;

/** A talk that a clean cut has left in three parts. */
beforeEach(() => {
  const project = projectWith([{ id: 'talk', start: 0, duration: 9, assetId: 'film' }]);
  project.assets = { film: asset({ id: 'film' }) };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 1 });
  store.cutTimeRanges([
    { start: 2, end: 3 },
    { start: 5, end: 6 },
  ]);
});

it.each<[tool: string, args: Args]>([
  ['set_clip', { clip_id: 'talk', scale: 1.2 }],
  ['set_color', { clip_id: 'talk', temp: 0.3 }],
  ['set_color_node', { target: 'talk', node: 'main', temp: 0.3 }],
  ['add_color_node', { target: 'talk', temp: 0.3 }],
])('%s %j tells which parts of a cut talk it has left as they were', async (tool, args) => {
  const { result } = await runTool(tool, args);
  const others = Object.keys(get().project.clips).filter((id) => id !== 'talk');
  expect(others).toHaveLength(2);
  expect(result).toMatchObject({ other_parts_unchanged: others });
});

it.each<[tool: string, args: Args]>([
  ['set_animation', { clip_id: 'talk', in: 'fade' }],
  ['set_transition', { clip_ids: ['talk'], kind: 'blur' }],
])('%s %j is for one part, and the others aren’t told to follow', async (tool, args) => {
  expect((await runTool(tool, args)).result).not.toHaveProperty('other_parts_unchanged');
});
