import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import { createProject } from '#shared/project.ts';
import * as store from '../store.ts';
import { asset } from '../testing.ts';

const { get, set } = store;
const PICTURES = Array.from({ length: 15 }, (_, i) => `picture${i}`);

beforeEach(() => {
  const media = [
    asset({ id: 'short', duration: 4 }),
    asset({ id: 'long', duration: 7 }),
    asset({ id: 'longest', duration: 30 }),
    asset({ id: 'song', kind: 'audio' }),
    ...PICTURES.map((id) => asset({ id, kind: 'image', duration: 0 })),
  ];
  const project = { ...createProject(), assets: Object.fromEntries(media.map((item) => [item.id, item])) };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, lang: 'en' });
});

const split = (id: string) => get().project.clips[id]!.split!;
const shown = (id: string) => split(id).cells.map((cell) => cell.asset);
const carousel = (id: string) => get().project.clips[id]!.carousel!;

test('a split screen takes media by place, lasts as long as its longest video, and is one step', () => {
  const id = store.addSplitClip('h2', ['short', 'long', 'longest']);
  expect(get().project.clips[id]).toMatchObject({ name: 'Split screen', duration: 7 });
  expect(shown(id)).toEqual(['short', 'long']);
  expect(shown(store.addSplitClip('h2', ['song', 'picture1']))).toEqual([null, 'picture1']);
  expect(get().past).toHaveLength(2);
});

test('cells keep their media through a smaller layout, and their view until they get other media', () => {
  const id = store.addSplitClip('grid4', PICTURES);
  store.setSplitLayout(id, 'h2');
  store.setSplitLayout(id, 'grid4');
  expect(shown(id)).toEqual(PICTURES.slice(0, 4));

  store.setSplitCell(id, 1, { zoom: 2, panX: 0.5 });
  store.setSplitCell(id, 1, { asset: 'picture1' });
  expect(split(id).cells[1]).toMatchObject({ zoom: 2, panX: 0.5 });
  store.setSplitCell(id, 1, { asset: 'long' });
  expect(split(id).cells[1]).toMatchObject({ asset: 'long', zoom: 1, panX: 0 });
});

test('a carousel takes twelve pictures and videos, and never loses its last card', () => {
  const id = store.addCarouselClip(['song', ...PICTURES], 'arcLean')!;
  expect(carousel(id).items).toEqual(PICTURES.slice(0, 12));
  expect(get().project.clips[id]!.transform.rotation).toBe(-8);
  expect(store.addCarouselClip(['song'])).toBeNull();

  store.setCarouselItems(id, ['long', 'short']);
  store.moveCarouselItem(id, 1, 1);
  store.moveCarouselItem(id, 1, -1);
  expect(carousel(id).items).toEqual(['short', 'long']);
  store.removeCarouselItem(id, 0);
  store.removeCarouselItem(id, 0);
  store.setCarouselItems(id, ['song']);
  expect(carousel(id).items).toEqual(['long']);
});

test('a ready style leaves the cards and the light of a carousel', () => {
  const id = store.addCarouselClip(['long'])!;
  store.updateCarousel(id, { glow: 0.5, turn: 3, gap: 1 });
  store.applyCarouselPreset(id, 'sphere');
  expect(carousel(id)).toMatchObject({ items: ['long'], glow: 0.5, layout: 'sphere', gap: DEFAULT_CAROUSEL.gap });
  expect(carousel(id)).not.toHaveProperty('turn');
});

test('a carousel goes round the person of the video under it, if there is one', () => {
  const alone = store.addCarouselClip(['long'])!;
  expect(store.setCarouselAround(alone, true)).toBe(false);
  expect(carousel(alone)).not.toHaveProperty('around');

  set({ playhead: 20 });
  const film = store.addAssetClip('longest', { time: 20 });
  const id = store.addCarouselClip(['long'])!;
  expect(store.setCarouselAround(id, true)).toBe(true);
  expect(get().project.clips[id]).toMatchObject({ behind: { target: film }, carousel: { around: true } });
  store.setCarouselAround(id, false);
  expect(get().project.clips[id]).not.toHaveProperty('behind');
});

test('the view of a carousel is keyed at the playhead where it isn’t yet, in one step', () => {
  const id = store.addCarouselClip(['long'])!;
  store.toggleKey(id, 'car.tiltX');
  const steps = get().past.length;
  expect([store.keyCarouselView(id), store.keyCarouselView(id)]).toEqual([2, 0]);
  expect(get().past).toHaveLength(steps + 1);
});
