import '#window/state/testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { startTapping } from './tapping.ts';

const { get, set } = store;
const page = new EventTarget();
vi.stubGlobal('addEventListener', page.addEventListener.bind(page));

/** Presses a key at a second of the timeline; returns whether the press was kept from the editor. */
function press(key: string, at = get().playhead): boolean {
  set({ playhead: at });
  return !page.dispatchEvent(Object.assign(new Event('keydown', { cancelable: true }), { key, repeat: false }));
}

const times = () => get().project.clips.a!.caption!.words.map(({ text, start }) => `${text} ${start.toFixed(2)}`);

beforeEach(() => {
  vi.useFakeTimers();
  const words = ['cut', 'one', 'two', 'six'].map((text, i) => ({ text, start: i, end: i + 1 }));
  // A cut has left the first word behind.
  const clip = { id: 'a', kind: 'text', start: 10, duration: 4, offset: 1, text: DEFAULT_TEXT } as const;
  const project = projectWith([{ ...clip, caption: defaultCaption('pop', words) }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playing: false });
});

test('each key begins a word, and one more ends the last; late keys reach nothing', () => {
  const onEnd = vi.fn();
  startTapping(get().project.clips.a!, true, () => {}, onEnd);
  expect([get().playhead, get().playing, get().playRate]).toEqual([10, true, 0.5]);
  const swallowed = [press(' ', 10.05), press('Shift'), press('s', 10.55), press('Delete', 11.05), press('x', 12.05)];
  expect(swallowed).toEqual([true, false, true, true, true]);
  expect(times()).toEqual(['cut 0.00', 'one 1.00', 'two 1.50', 'six 2.00']);
  expect([get().playing, get().playRate, get().past.length, onEnd.mock.calls.length]).toEqual([false, 1, 1, 1]);
  expect(press('Delete')).toBe(true);
  vi.runAllTimers();
  expect(press('Delete')).toBe(false);
});

test('it ends with Escape, with the playing and with the clip, and without a tap changes nothing', () => {
  const ends = [() => press('Escape'), () => set({ playing: false }), () => set({ playhead: 14 })];
  for (const end of ends) {
    const onEnd = vi.fn();
    startTapping(get().project.clips.a!, false, () => {}, onEnd);
    end();
    vi.runAllTimers();
    expect([onEnd.mock.calls.length, get().playing, press('s')]).toEqual([1, false, false]);
  }
  expect(get().past).toEqual([]);
});
