import '#window/state/testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { PLAIN_TEXT } from '#shared/text/templates.ts';
import * as store from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { addTemplateText, applyTemplateTo } from './templates.ts';

const { get, set, useTpl } = store;

beforeEach(() => {
  set({ ...store.CLIP_STATE, project: projectWith([]), past: [], future: [], playhead: 0, textOverPicked: false });
  useTpl.setState(useTpl.getInitialState(), true);
});

test('a text that was kept as a template comes back on other words, where nothing is in its way', () => {
  const title = store.addTextClip('Twenty-two letters and👨‍👩‍👧');
  store.updateClip(title, { duration: 6, anim: { in: { id: 'fade', duration: 0.5 } } });
  store.updateText(title, { color: '#ff0000' });
  const id = store.saveTemplateFrom(title, '  ')!;
  expect(useTpl.getState().mine[0]!.name.ar).toBe('Twenty-two letters and');

  // It is longer than an ordinary new text, and would run into the one after it.
  set({ playhead: 7 });
  const after = store.addTextClip('After');
  store.updateClip(title, { start: 20 });
  set({ playhead: 3 });
  const steps = get().past.length;
  const made = addTemplateText(id, 'New')!;
  const added = get().project.clips[made]!;
  expect(added).toMatchObject({
    start: 3,
    duration: 6,
    anim: { in: { id: 'fade' } },
    text: { content: 'New', color: '#ff0000' },
  });
  expect(added.trackId).not.toBe(get().project.clips[after]!.trackId);
  expect(get().past).toHaveLength(steps + 1);
  expect(addTemplateText('gone')).toBeNull();
});

test('a text takes a template’s look, and keeps its words, its time and a motion that the template has none for', () => {
  useTpl.setState({ mine: [{ ...PLAIN_TEXT, id: 'plain', fonts: ['system-ui'] }] });
  const id = store.addTextClip('Stay');
  store.updateClip(id, { anim: { in: { id: 'pop', duration: 0.4 } } });
  const before = get().project.clips[id]!;
  applyTemplateTo(id, 'plain');
  const { text, ...others } = get().project.clips[id]!;
  expect(text).toMatchObject({ content: 'Stay', fontSize: 54, bgColor: 'rgba(0,0,0,0.6)', shadow: false });
  expect({ ...others, text: before.text }).toEqual(before);
});
