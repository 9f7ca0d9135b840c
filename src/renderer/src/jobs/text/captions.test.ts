/*
 * Checks through the real editor store how a caption is placed and sized when made, and what
 * survives a change of template. The tests share that one store, so each begins from the state
 * that `beforeEach` sets.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, it, vi } from 'vitest';
import * as store from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { addCaptionClip, setCaptionTemplate } from './captions.ts';

// The fixed names make the font checks independent of installed fonts; only a template whose hero
// kind is `script` gets Great Vibes.
vi.mock('#window/engine/fonts.ts', () => ({
  defaultCaptionFont: () => 'Cairo',
  heroFontFor: (kind: string) => (kind === 'script' ? 'Great Vibes' : ''),
}));

const { get, set } = store;
const clips = () => get().project.clips;

beforeEach(() => {
  // An empty `past` lets a test count its own steps, and `lang` settles the sample text.
  set({ ...store.CLIP_STATE, project: projectWith([]), past: [], playhead: 0, textOverPicked: false, lang: 'en' });
});

// Both shorter sides are 1080, so the size is 1080 × 0.075 = 81; y is 1920 × 0.16 ≈ 307 when
// upright, otherwise 1080 × 0.3 = 324.
it.each([
  [1080, 1920, 307],
  [1920, 1080, 324],
])('a new caption in a frame of %i by %i stands below the middle, as one step', (width, height, y) => {
  set({ project: { ...get().project, width, height } });
  const id = addCaptionClip('pop');
  const { text, caption, transform, duration } = clips()[id]!;
  expect([text!.fontSize, text!.strokeWidth, transform.y, duration]).toEqual([81, 7, y, 4]);
  expect(text).toMatchObject({ content: 'Type your words here and each one shows up on time', fontFamily: 'Cairo' });
  expect(caption!.words).toHaveLength(11);
  expect(caption!.words.at(-1)!.end).toBeCloseTo(4);
  expect(get().past).toHaveLength(1);
});

it('captions that would overlap lie on tracks of their own', () => {
  const first = addCaptionClip('pop');
  // The first caption lasts four seconds, so half a second is shared.
  set({ playhead: 3.5 });
  const second = addCaptionClip('box');
  expect(clips()[second]!.trackId).not.toBe(clips()[first]!.trackId);
});

it('another template changes the look, not the words, their font or their size', () => {
  const id = addCaptionClip('pop', 'مرحبا بيكم');
  store.updateText(id, { fontSize: 120, fontFamily: 'Rubik' });
  const { words } = clips()[id]!.caption!;
  setCaptionTemplate(id, 'mix');
  const { text, caption } = clips()[id]!;
  expect(text).toMatchObject({ fontSize: 120, fontFamily: 'Rubik', strokeWidth: 0, shadow: true });
  expect(caption).toMatchObject({ template: 'mix', heroFont: 'Great Vibes', heroScale: 2.1, words });
});
