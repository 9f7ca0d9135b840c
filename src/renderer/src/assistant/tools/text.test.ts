import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { runTool } from '../runTool.ts';
import type { Args } from '../tool.ts';

vi.mock('#window/engine/fonts.ts', () => ({ SCRIPT_FONTS: ['Lobster'], installed: () => true }));

const { get, set } = store;

async function dress(args: Args): Promise<unknown> {
  return (await runTool('set_text_look', { clip_id: 'title', ...args })).result;
}

beforeEach(() => {
  const text = store.newText(get().project, 'Say «Hello», إلى العالم — now!');
  const project = projectWith([
    { id: 'title', kind: 'text', start: 0, duration: 4, text },
    { id: 'film', start: 4, duration: 4 },
  ]);
  set({ ...store.CLIP_STATE, project, past: [], future: [] });
});

test('words are found whatever their case and punctuation', async () => {
  const marked = { mark_words: ['HELLO', 'الى'], mark: 'circle', mark_color: 'ff0000' };
  expect(await dress(marked)).toMatchObject({ marked: ['«Hello»,', 'إلى'], mark: 'circle' });
  expect(await dress({ mark: 'underline' })).toMatchObject({ marked: ['«Hello»,', 'إلى'], mark: 'underline' });
  await expect(dress({ mark_words: ['—', 'bye'] })).rejects.toThrow('Say | «Hello», | إلى | العالم | — | now!');
  expect(await dress({ mark_words: [] })).toMatchObject({ marked: [], mark: null });
  await expect(dress({ clip_id: 'film', wave: true })).rejects.toThrow('clip_id must be a plain text clip');
});

test('everything that one call changes is one step, its sounds included', async () => {
  host.writeSfx = async (name) => `/sfx/${name}`;
  store.edit(({ assets }) => {
    for (const id of ['marker-stroke', 'sparkle'])
      assets[id] = asset({ id, kind: 'audio', path: `/sfx/qirvane-sfx-${id}-v2.wav`, duration: 0.5 });
  }, false);
  const { clips } = get().project;
  const look = { mark_words: 'auto', deco: 'stars', karaoke: '#00ff00', wave: true, accent_line: -3, sound: true };
  const dressed = { deco: 'stars', karaoke: '#00ff00', wave: true, echo: false, accent_line: 0, sound: true };
  expect(await dress(look)).toMatchObject(dressed);
  expect(Object.keys(get().project.clips)).toHaveLength(4);
  expect(get().past).toHaveLength(1);
  store.undo();
  expect(get().project.clips).toBe(clips);
  store.redo();
  const plain = { deco: 'none', karaoke: null, wave: false, accent_line: 'none', sound: false };
  expect(await dress(plain)).toMatchObject({ deco: null, karaoke: null, wave: false, accent_line: null, sound: false });
  expect(get().past).toHaveLength(2);
});
