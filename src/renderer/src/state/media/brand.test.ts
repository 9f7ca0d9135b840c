import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { activeBrand, addBrand, get, set, useBrand } = store;

beforeEach(async () => {
  host.readData = async () => null;
  await store.loadBrands();
  for (const { id } of useBrand.getState().kits) store.removeBrand(id);
});

test('a new brand is in use at once, and another one after it is gone', () => {
  const first = addBrand('  ');
  expect(activeBrand()).toMatchObject({ id: first, name: 'Brand', corner: 'tr' });
  const second = addBrand('Nile');
  expect(activeBrand()?.name).toBe('Nile');
  store.removeBrand(second);
  expect(activeBrand()?.id).toBe(first);
  store.removeBrand(first);
  expect(activeBrand()).toBeNull();
});

test('a brand has up to twelve colours', () => {
  const id = addBrand('');
  for (let i = 0; i < 12; i++) store.setBrandColor(id, 99, `#0000${10 + i}`);
  expect(activeBrand()?.colors).toHaveLength(12);
  store.setBrandColor(id, 0, null);
  store.setBrandColor(id, 1, '#abcdef');
  expect(activeBrand()?.colors.slice(0, 3)).toEqual(['#111111', '#abcdef', '#000010']);
});

test('a text is dressed by its size', () => {
  const id = addBrand('');
  store.updateBrand(id, { headFont: 'Anton', bodyFont: 'Cairo', colors: ['#123456'] });
  const text = { ...DEFAULT_TEXT, fill2: '#ff0000' };
  const small = { id: 'small', start: 0, duration: 1, text: { ...text, fontSize: 40 } };
  const large = { id: 'large', start: 2, duration: 1, text: { ...text, fontSize: 70 } };
  set({ project: projectWith([small, large, { id: 'film', start: 4, duration: 1 }]), past: [] });
  expect(['small', 'large', 'film'].map((one) => store.applyBrandToText(one))).toEqual([true, true, false]);
  const { clips } = get().project;
  expect(clips.small!.text).toMatchObject({ fontFamily: 'Cairo', color: '#123456' });
  expect(clips.large!.text!.fontFamily).toBe('Anton');
  expect(clips.large!.text!.fill2).toBeUndefined();
});

test('the logo stands in its corner over the whole film, as one step', async () => {
  const id = addBrand('Nile');
  expect(await store.addBrandLogo()).toBeNull();
  store.updateBrand(id, { logo: '/logo.png', corner: 'bl' });
  const logo = asset({ id: 'logo', path: '/logo.png', kind: 'image', width: 500, height: 500 });
  const project = projectWith([{ id: 'film', start: 3, duration: 9 }]);
  set({ project: { ...project, assets: { logo } }, past: [] });
  const made = await store.addBrandLogo();
  const clip = get().project.clips[made!]!;
  expect(clip).toMatchObject({ name: 'Nile logo', start: 0, duration: 12, transform: { x: -782, y: 362 } });
  expect(clip.transform.scale).toBeCloseTo(0.2489, 4);
  expect(get().past).toHaveLength(1);
});
