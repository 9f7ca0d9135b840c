import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { newTrack } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([{ id: 'title', kind: 'text', start: 10, duration: 2, text: { ...DEFAULT_TEXT } }]);
  project.tracks[0]!.id = 'top';
  project.clips.title!.trackId = 'top';
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, textOverPicked: false });
});

it.each<[string, () => void, boolean]>([
  ['goes on the top track beside other texts', () => set({ playhead: 12 }), true],
  ['makes a track where a text is in its way', () => set({ playhead: 8 }), false],
  ['makes a track over footage', () => store.updateClip('title', { kind: 'video' }), false],
  [
    'makes a track when all are locked',
    () =>
      store.edit((draft) => {
        draft.tracks[0]!.locked = true;
      }),
    false,
  ],
  [
    'passes over a locked track',
    () =>
      store.edit((draft) => {
        draft.tracks.unshift({ ...newTrack('visual'), locked: true });
      }),
    true,
  ],
])('a new text %s', (_, arrange, joins) => {
  arrange();
  const tracks = get().project.tracks.length;
  const id = store.addTextClip('Hi');
  const { project, selection } = get();
  expect(project.clips[id]!.trackId === 'top').toBe(joins);
  expect(project.tracks).toHaveLength(joins ? tracks : tracks + 1);
  expect(selection).toEqual([id]);
});

it('a new text starts on a frame, or lasts as long as the picked clips that aren’t texts', () => {
  set({ playhead: 3.02 });
  const added = (id = store.addTextClip()) => get().project.clips[id]!;
  const { start, duration, text } = added();
  expect([start, duration]).toEqual([91 / 30, 3]);
  expect(text).toMatchObject({ content: DEFAULT_TEXT.content, fontSize: 92 });

  const { clips } = projectWith([
    { id: 'a', start: 2, duration: 1 },
    { id: 'b', start: 4, duration: 3 },
  ]);
  store.edit((draft) => {
    draft.clips = { ...draft.clips, ...clips };
  });
  set({ textOverPicked: true, selection: ['a', 'title', 'b'] });
  expect(added()).toMatchObject({ start: 2, duration: 5 });
  set({ selection: ['title'] });
  expect(added()).toMatchObject({ start: 91 / 30, duration: 3 });
});

it('gives keyed looks a keyframe at the playhead, takes away looks of null, and keeps the rest', () => {
  set({ playhead: 11 });
  store.updateText('title', { glow: { color: '#ff0000', size: 0.4 }, bgColor: '#000000' });
  store.toggleKey('title', 'text.color');
  set({ playhead: 12 });
  store.updateText('title', { color: '#ff8000', glow: null, bgColor: null, bold: false });
  const { text, keys } = get().project.clips.title!;
  expect(text).toEqual({ ...DEFAULT_TEXT, bold: false });
  expect(text).not.toHaveProperty('glow');
  expect(keys?.['text.color']?.map((key) => key.v)).toEqual([0xffffff, 0xff8000]);
});

it('a part of a text that was cut goes on with its words, until it gets others', () => {
  store.updateText('title', { karaoke: '#ffd400' });
  store.splitAtPlayhead(true, 11);
  const part = () => get().project.clips[get().selection[0]!]!;
  expect(part()).toMatchObject({ start: 11, stay: { seed: 'title' } });
  store.updateText(part().id, { content: part().text!.content, bold: false });
  expect(part().stay).toBeDefined();
  store.updateText(part().id, { content: 'Something else' });
  expect(part().stay).toBeUndefined();
  store.undo();
  expect(part().stay).toBeDefined();
});

it('a title is at most as large as its longest word has room for, also while that is typed', () => {
  // Each letter is half as wide as high.
  const widest = (text: string) => Math.max(...text.split(' ').map(({ length }) => length / 2));
  store.fitTextsBy(({ content, fontSize }, { width }) => width / (widest(content) * fontSize));
  set({ project: { ...get().project, width: 540, height: 1000 } });
  const size = (id: string) => get().project.clips[id]!.text!.fontSize;
  const id = store.addTextClip('So extraordinary');
  expect(size(id)).toBe(83);
  store.updateText(id, { content: 'So' });
  store.duringGesture(store.beginGesture);
  for (const content of ['', 'Extraordinarily', 'Extra'])
    store.duringGesture(() => store.updateText(id, { content }, false));
  store.endGesture();
  expect(size(id)).toBe(83);
  // A size that the user chooses stays, also when the letters leave the frame.
  store.updateText(id, { fontSize: 300 });
  store.updateText(id, { content: 'Extraordinary' });
  expect(size(id)).toBe(300);
  store.fitTextsBy(() => 1);
});
