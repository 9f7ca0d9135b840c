import '../testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { spreadWords } from '#shared/text/wordTimes.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const clip = () => get().project.clips.line!;

beforeEach(() => {
  const text = { ...DEFAULT_TEXT, content: 'one two', fontSize: 81, strokeWidth: 7 };
  const caption = defaultCaption('gold', spreadWords(['one', 'two'], 1, 5));
  const project = projectWith([{ id: 'line', kind: 'text', start: 10, duration: 4, offset: 1, text, caption }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, captionPresets: [] });
});

it('keeps words inside the clip, and its text in step with them', () => {
  store.setCaptionWords('line', [
    { text: 'early', start: 0, end: 2, hero: false },
    { text: 'late', start: 2, end: 9, hero: true },
  ]);
  expect(clip().caption!.words).toEqual([
    { text: 'early', start: 1, end: 2 },
    { text: 'late', start: 2, end: 5, hero: true },
  ]);
  expect(clip().text!.content).toBe('early late');
  store.toggleHeroWord('line', 1);
  expect(clip().caption!.words[1]).not.toHaveProperty('hero');

  store.setCaptionText('line', 'Early, late');
  expect(clip().caption!.words.map((word) => [word.text, word.start])).toEqual([
    ['Early,', 1],
    ['late', 2],
  ]);
  expect(clip().text!.content).toBe('Early, late');
});

it('a saved look fits frames of other sizes, and leaves the words alone', () => {
  set({ project: { ...get().project, width: 1080, height: 1920 } });
  const preset = store.saveCaptionPreset('line', '  ')!;
  expect(preset).toMatchObject({ name: 'My caption', size: 0.075, template: 'gold', heroScale: 1.9 });
  expect(preset).not.toHaveProperty('words');

  set({ project: { ...get().project, width: 720, height: 1280 } });
  store.updateText('line', { fontFamily: 'Other', fontSize: 200, align: 'left', bgColor: '#ff0000' });
  store.updateCaption('line', { template: 'pop', maxWords: 1 });
  const { words } = clip().caption!;
  store.applyCaptionPreset('line', preset.id);
  const { text, caption } = clip();
  const look = { fontFamily: 'system-ui', fontSize: 54, strokeWidth: 5, align: 'left', bgColor: null };
  expect(text).toEqual({ ...DEFAULT_TEXT, content: 'one two', ...look });
  expect(caption).toEqual({ ...defaultCaption('gold', []), words });

  set({ captionPresets: [{ ...preset, size: 0.001 }] });
  store.applyCaptionPreset('line', preset.id);
  expect(clip().text!.fontSize).toBe(12);
  store.deleteCaptionPreset(preset.id);
  expect(get().captionPresets).toEqual([]);
});
