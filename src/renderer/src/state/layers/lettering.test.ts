import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { MATERIAL_COLORS } from '#shared/layers/text3d.ts';
import { DEFAULT_TEXT_PATH } from '#shared/layers/textPath.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const clip = (id: string) => get().project.clips[id]!;

beforeEach(() => {
  set({ ...store.CLIP_STATE, project: projectWith([]), past: [], future: [], gesture: null, playhead: 0, lang: 'ar' });
});

test('another icon gives the clip its name', () => {
  const id = store.addIconClip('heart', { motion: 'pulse' });
  store.updateIcon(id, { name: 'star', color: '#ff0000' });
  expect(clip(id)).toMatchObject({ name: 'star', text: { content: 'star' } });
  expect(clip(id).icon).toMatchObject({ name: 'star', motion: 'pulse', color: '#ff0000' });
});

test('only a text that is nothing else runs along a curve', () => {
  const id = store.addTextClip('Round');
  store.setTextPath(id, { shape: 'wave' });
  store.setTextPath(id, { bend: 1 });
  expect(clip(id).textPath).toEqual({ ...DEFAULT_TEXT_PATH, shape: 'wave', bend: 1 });
  store.setTextPath(id, null);
  const icon = store.addIconClip('heart');
  store.setTextPath(icon, {});
  for (const other of [id, icon]) expect(clip(other)).not.toHaveProperty('textPath');
});

test('a 3D title gets its material’s colour unless it is given one, and keeps what is keyed', () => {
  const id = store.addText3DClip('neon');
  expect(clip(id)).toMatchObject({ duration: 4, text: { content: 'عنوان', fontSize: 140, bold: true } });
  store.toggleKey(id, 't3d.turn');
  store.updateText3D(id, { material: 'glass', turn: 40, bevel: 1 });
  expect(clip(id).text3d).toMatchObject({ material: 'glass', color: MATERIAL_COLORS.glass, turn: -18, bevel: 1 });
  expect(clip(id).keys?.['t3d.turn']).toMatchObject([{ v: 40 }]);
  store.updateText3D(id, { material: 'clay', color: '#123456' });
  expect(clip(id).text3d!.color).toBe('#123456');
});
