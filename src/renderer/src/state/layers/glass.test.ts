import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { newRetouch } from '#shared/layers/retouch.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { get, set } = store;
const clip = (id: string) => get().project.clips[id]!;

beforeEach(() => {
  const project = projectWith([{ id: 'talk', start: 2, duration: 6, offset: 2, assetId: 'file' }]);
  project.assets.file = asset({ id: 'file' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, lang: 'en', trackJobs: {} });
});

test('a panel comes in its style in one step, and keeps its words and its place in another', () => {
  const id = store.addGlassClip('name');
  expect(get().past).toHaveLength(1);
  expect(clip(id)).toMatchObject({
    name: 'Glass',
    text: { content: 'Your text' },
    duration: 5,
    glass: { shape: 'pill', fit: true },
  });
  expect(clip(id).transform.y).toBe(324);

  store.updateText(id, { content: 'Mona', color: '#ff0000', bgColor: '#000000' });
  store.applyGlassPreset(id, 'heart3d');
  const { glass, text, transform } = clip(id);
  expect(text).toMatchObject({ content: 'Mona', color: '#ffffff', bgColor: null });
  expect(transform.y).toBe(324);
  expect(glass).toMatchObject({ fit: false, depth: 0.6, logo: null });
  expect(glass!.w * 1920).toBeCloseTo(glass!.h * 1080);
  store.applyGlassPreset(id, 'clear');
  expect(clip(id).glass).not.toHaveProperty('depth');
});

test('a panel’s logo is a picture or an icon, and what is keyed gets a keyframe', () => {
  const id = store.addGlassClip('button');
  store.setGlassLogo(id, { asset: 'file' });
  expect(clip(id).glass!.logo).toMatchObject({ asset: 'file', icon: null, size: 0.045 });
  store.setGlassLogo(id, { icon: 'heart' });
  expect(clip(id).glass!.logo).toMatchObject({ asset: null, icon: 'heart' });
  store.setGlassLogo(id, null);
  expect(clip(id).glass!.logo).toBeNull();

  store.toggleKey(id, 'glass.blur');
  store.updateGlass(id, { blur: 0.2, edge: 0.1 });
  expect(clip(id).glass).toMatchObject({ blur: 0.6, edge: 0.1 });
  expect(clip(id).keys?.['glass.blur']).toMatchObject([{ v: 0.2 }]);
});

test('a face is looked for at the playhead, or in the middle of its clip, and again at the playhead when none was found', () => {
  store.setRetouch('talk', { eyes: 0.5 });
  const track = 'marks@0.500,0.500,5.00';
  expect(clip('talk').retouch).toEqual({ ...newRetouch(track), eyes: 0.5 });
  const job = { jobId: '', progress: 0, span: { start: 2, end: 8 } };
  set({ playhead: 3, trackJobs: { [trackJobKey('file', track)]: job } });
  store.setRetouch('talk', { teeth: 1 });
  expect(clip('talk').retouch).toMatchObject({ track, eyes: 0.5, teeth: 1 });

  set({ trackJobs: { [trackJobKey('file', track)]: { ...job, error: 'no-face' } } });
  store.setRetouch('talk', { teeth: 0.5 });
  expect(clip('talk').retouch).toMatchObject({ track: 'marks@0.500,0.500,3.00', eyes: 0.5, teeth: 0.5 });
  store.setRetouch('talk', null);
  expect(clip('talk')).not.toHaveProperty('retouch');

  const title = store.addTextClip();
  store.setRetouch(title, { eyes: 1 });
  expect(clip(title)).not.toHaveProperty('retouch');
});
