import { expect, onTestFinished, test } from 'vitest';
import { type Size, shorterSide } from '#shared/geometry.ts';
import type { Icon } from '#shared/layers/icon.ts';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { type Clip, DEFAULT_TRANSFORM, newTrack } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';
import { measureLayersBy, type Seen } from './frameChange.ts';

const { get, set } = store;

/** One-line texts in an upright film: how far below the middle they are, their height, their start and their track. */
const TEXTS: Record<string, [y: number, height: number, start: number, track: string]> = {
  headline: [-700, 120, 0, 'a'],
  price: [-560, 120, 0, 'b'],
  panel: [-20, 200, 0, 'c'],
  words: [20, 60, 0, 'd'],
  line: [250, 100, 0, 'lines'],
  nextLine: [250, 100, 2, 'lines'],
  name: [400, 160, 0, 'e'],
  // So large that there is no room for it and the captions.
  hook: [-300, 900, 30, 'hook'],
  hookLine: [250, 100, 30, 'lines'],
  later: [480, 160, 4, 'e'],
  ...Object.fromEntries(Array.from({ length: 8 }, (_, i) => [`row${i}`, [200 * i - 700, 150, 6, `row${i}`]])),
};

test('texts that would lie over each other in a lower frame move apart where there is room, until the film is upright again', () => {
  onTestFinished(() => measureLayersBy(() => ({ width: 0, height: 0 })));
  measureLayersBy((_, { text }) => ({ width: 800, height: text?.fontSize ?? 0 }));
  const film = projectWith(
    Object.entries(TEXTS).map(([id, [y, fontSize, start, trackId]]) => ({
      ...{ id, start, duration: 2, kind: 'text', trackId },
      ...{ text: { ...DEFAULT_TEXT, fontSize }, transform: { ...DEFAULT_TRANSFORM, y } },
    })),
  );
  film.tracks = [...new Set(Object.values(film.clips).map(({ trackId }) => trackId))].map((id) => ({
    ...newTrack('visual'),
    id,
  }));
  set({ ...store.CLIP_STATE, project: { ...film, width: 1080, height: 1920 }, past: [], future: [], gesture: null });
  const places = () =>
    Object.fromEntries(Object.values(get().project.clips).map(({ id, transform: { y } }) => [id, y]));

  for (const width of [1080, 1920]) {
    store.setProjectFormat(width, 1080);
    const at = places();
    expect(at.price! - at.headline!).toBeGreaterThan(115);
    expect(at.headline).toBeGreaterThan(-480);
    // The captions stay, all of them at one place, and the name makes way.
    expect([at.line, at.nextLine]).toEqual([140.625, 140.625]);
    expect(at.name! - at.line!).toBeGreaterThan(125);
    // Words stay on their panel.
    expect(at.words! - at.panel!).toBeCloseTo(22.5);
    // Nothing lies over the later name, and the rows have no room.
    expect([at.later, at.row0, at.row7]).toEqual([270, -393.75, 393.75]);
  }
  store.setProjectFormat(2160, 3840);
  for (const [id, y] of Object.entries(places())) expect(y).toBe(2 * TEXTS[id]![0]);
  store.setProjectFormat(1080, 1920);
  expect(get().project.clips).toEqual(film.clips);

  // What the user has put half outside doesn't move in once a wide frame had room for it.
  store.updateTransform('price', { x: 200 });
  store.setProjectFormat(1920, 1080);
  store.setProjectFormat(1080, 1920);
  expect(get().project.clips.price?.transform).toMatchObject({ x: 200, y: -560 });
});

test('a card near the edge stays whole in every frame, an icon and a card with a ready motion too', () => {
  onTestFinished(() => measureLayersBy(() => ({ width: 0, height: 0 })));
  const sizeWith = (room: number) => (frame: Size) => ({ width: 0.5 * shorterSide(frame) + room, height: 100 + room });
  measureLayersBy(sizeWith(100), sizeWith(0));
  const text = { ...DEFAULT_TEXT, fontSize: 80 };
  const icon = { name: 'star' } as Icon;
  const slide = [-1225, -685].map((v, t): Keyframe => ({ t, v, ease: 'linear' }));
  const cards: Record<string, [x: number, y: number, more: Partial<Clip>]> = {
    name: [-680, 300, { text }],
    // Six pixels of it are outside.
    moved: [696, 300, { text }],
    icon: [680, -480, { icon }],
    slid: [-685, -480, { text, keys: { x: slide } }],
    // Has room in an upright frame.
    low: [0, 505, { text }],
    // In an upright frame, it has the scale of a large one.
    secondCamera: [870, 0, { kind: 'video' }],
  };
  const film = projectWith(
    Object.entries(cards).map(([id, [x, y, more]], i) => ({
      ...{ id, start: 0, duration: 4, kind: 'text', trackId: id, name: `${i}` },
      ...{ transform: { ...DEFAULT_TRANSFORM, x, y, ...(more.kind === 'video' && { scale: 0.3 }) }, ...more },
    })),
  );
  film.tracks = Object.keys(cards).map((id) => ({ ...newTrack('visual'), id }));
  set({ ...store.CLIP_STATE, project: { ...film, width: 1920, height: 1080 }, past: [], future: [], gesture: null });
  for (const [width, height] of [
    [1080, 1920],
    [1080, 1080],
    [1080, 1350],
  ] as const) {
    store.setProjectFormat(width, height);
    for (const { name, transform, home } of Object.values(get().project.clips)) {
      expect(Math.abs(transform.x) + 270 * transform.scale, name).toBeLessThan(1.02 * (width / 2));
      expect(home?.frame).toEqual({ width: 1920, height: 1080 });
    }
  }
  // What lay side by side has no room for that.
  const { name, moved, slid } = get().project.clips;
  expect(moved!.transform.y - name!.transform.y).toBeGreaterThan(95);
  const { keys, transform } = slid!;
  expect(keys!.x!.at(-1)!.v).toBe(transform.x);
  store.setProjectFormat(1920, 1080);
  expect(get().project.clips).toEqual(film.clips);
});

test('a name beside the captions makes way for them in an upright film, and is beside them again in the wide one', () => {
  onTestFinished(() => measureLayersBy(() => ({ width: 0, height: 0 })));
  const seen: Record<string, Seen> = {
    // The words of the name are at the left of its layer.
    name: { x: -250, width: 400, height: 100 },
    short: { x: 2, width: 300, height: 100 },
    // Begins a little under the name.
    long: { width: 720, height: 100 },
  };
  measureLayersBy(
    () => ({ width: 900, height: 100 }),
    (_, { id }) => seen[id]!,
  );
  const film = projectWith([
    { id: 'name', start: 0, duration: 4, kind: 'text', trackId: 'name', transform: { ...DEFAULT_TRANSFORM, x: -300 } },
    { id: 'short', start: 0, duration: 2, kind: 'text', trackId: 'lines' },
    { id: 'long', start: 2, duration: 2, kind: 'text', trackId: 'lines' },
  ]);
  film.tracks = ['name', 'lines'].map((id) => ({ ...newTrack('visual'), id }));
  set({ ...store.CLIP_STATE, project: { ...film, width: 1920, height: 1080 }, past: [], future: [], gesture: null });
  for (const height of [1920, 1080]) {
    store.setProjectFormat(1080, height);
    const { name, short, long } = get().project.clips;
    expect([short!.transform.y, long!.transform.y]).toEqual([0, 0]);
    expect(Math.abs(name!.transform.y)).toBeGreaterThan(95);
  }
  store.setProjectFormat(1280, 720);
  store.setProjectFormat(1920, 1080);
  expect(get().project.clips).toEqual(film.clips);
});

test('a card that is back at its place stays there, and one that was added in the other frame makes way', () => {
  onTestFinished(() => measureLayersBy(() => ({ width: 0, height: 0 })));
  measureLayersBy(() => ({ width: 400, height: 100 }));
  const card = (id: string, y: number) => ({
    ...{ id, start: 0, duration: 4, kind: 'text' as const, trackId: id, transform: { ...DEFAULT_TRANSFORM, y } },
  });
  const film = projectWith([card('name', 300), card('place', 410)]);
  film.tracks = ['name', 'place', 'price'].map((id) => ({ ...newTrack('visual'), id }));
  set({ ...store.CLIP_STATE, project: { ...film, width: 1920, height: 1080 }, past: [], future: [], gesture: null });
  store.setProjectFormat(1080, 1920);
  const price = { ...get().project.clips.name!, ...card('price', 400) };
  store.edit((draft) => {
    draft.clips = { ...draft.clips, price };
  });
  store.setProjectFormat(1920, 1080);
  const { clips } = get().project;
  expect([clips.name, clips.place]).toEqual([film.clips.name, film.clips.place]);
  expect(clips.price!.transform.y).toBeLessThan(205);
});
