import { expect, test } from 'vitest';
import { DEFAULT_GLASS } from '../layers/glass.ts';
import { type Asset, type Clip, createProject, DEFAULT_TRANSFORM, newClip, type Project } from '../project.ts';
import {
  activeVisual,
  anchored,
  audibleClips,
  clipsAt,
  fadeGain,
  fitSize,
  isActive,
  PLACEMENT_STEPS,
  placed,
} from './clipTime.ts';

const clip = (more: Partial<Clip>) =>
  newClip({ kind: 'video', name: '', trackId: 'front', start: 0, duration: 1, assetId: 'file', ...more });
const track = (id: string, more = {}) => ({
  id,
  kind: 'visual' as const,
  muted: false,
  hidden: false,
  locked: false,
  ...more,
});

function project(clips: Clip[], tracks = [track('front'), track('back')]): Project {
  const assets = { file: { hasAudio: true } as Asset, silent: { hasAudio: false } as Asset };
  return { ...createProject(), tracks, assets, clips: Object.fromEntries(clips.map((one) => [one.id, one])) };
}
const ids = (clips: Clip[]) => clips.map((one) => one.id);

test('a frame that lands a rounding error before a cut shows the next clip', () => {
  const shown = clip({ start: 2 });
  expect([1.9999995, 2.9999985].map((t) => isActive(shown, t))).toEqual([true, true]);
  expect([1.99, 2.9999995, 3].map((t) => isActive(shown, t))).toEqual([false, false, false]);
});

test('what is on screen comes back-most first, without hidden, switched off and sound clips', () => {
  const clips = [
    clip({ id: 'front' }),
    clip({ id: 'back', trackId: 'back' }),
    clip({ id: 'over back', trackId: 'back' }),
    clip({ id: 'hidden', trackId: 'hidden' }),
    clip({ id: 'off', disabled: true }),
    clip({ id: 'sound', kind: 'audio' }),
    clip({ id: 'later', start: 5 }),
  ];
  const shown = activeVisual(project(clips, [track('front'), track('hidden', { hidden: true }), track('back')]), 0.5);
  expect(ids(shown)).toEqual(['back', 'over back', 'front']);
});

test('the same film answers for every frame which clips are there, in whatever order it is asked', () => {
  const clips = Array.from({ length: 9 }, (_, i) => clip({ id: `${i}`, start: (i * 7) / 30, duration: (i + 4) / 30 }));
  const film = project(clips);
  const wrong = Array.from({ length: 90 }, (_, i) => ((i * 37) % 90) / 30).filter(
    (t) => `${ids(clipsAt(film.clips, t))}` !== `${ids(clips.filter((one) => isActive(one, t)))}`,
  );
  expect(wrong).toEqual([]);
});

test('a clip is heard with its own sound, not muted, and above 0 at some time', () => {
  const line = (v: number) => ({
    volume: [
      { t: 0, v: 0, ease: 'linear' as const },
      { t: 1, v, ease: 'linear' as const },
    ],
  });
  const clips = [
    clip({ id: 'video' }),
    clip({ id: 'sound', kind: 'audio' }),
    clip({ id: 'keyed up', volume: 0, keys: line(1) }),
    clip({ id: 'keyed down', keys: line(0) }),
    clip({ id: 'quiet', volume: 0 }),
    clip({ id: 'detached', detached: true }),
    clip({ id: 'ramped', ramp: [{ x: 0, v: 2 }] }),
    clip({ id: 'muted', muted: true }),
    clip({ id: 'muted track', trackId: 'muted' }),
    clip({ id: 'off', disabled: true }),
    clip({ id: 'silent file', assetId: 'silent' }),
    clip({ id: 'no file', assetId: undefined }),
    clip({ id: 'picture', kind: 'image' }),
  ];
  expect(ids(audibleClips(project(clips, [track('front'), track('muted', { muted: true })])))).toEqual([
    'video',
    'sound',
    'keyed up',
  ]);
});

test('fades are straight lines and multiply where they overlap', () => {
  expect(fadeGain(clip({ fadeIn: 0.8, fadeOut: 0.8 }), 0.5)).toBeCloseTo(0.390625);
  expect(fadeGain(clip({ fadeIn: 0.5 }), -1)).toBe(0);
  expect(fadeGain(clip({}), 0)).toBe(1);
});

test('a picture is fitted into the frame and fills it when its size is unknown', () => {
  const frame = { width: 1920, height: 1080 };
  expect(fitSize(frame, 1080, 1920)).toEqual({ width: 607.5, height: 1080 });
  expect(fitSize(frame, 0, 100)).toEqual(frame);
});

test('an animation moves a clip on top of its own transform', () => {
  const transform = { ...DEFAULT_TRANSFORM, x: 100, scale: 2, scaleW: 3, uniform: false, opacity: 0.5, ax: 10 };
  const shown = clip({ transform, anim: { in: { id: 'zoomIn', duration: 1 } } });
  expect(anchored(project([]), shown, 0)).toMatchObject({
    x: 100,
    scale: 0.8,
    scaleW: expect.closeTo(1.2),
    opacity: 0,
  });
  expect(placed(project([]), shown, 1)).toMatchObject({ x: 70, ax: 0, opacity: 0.5 });
  expect(placed(project([]), clip({ transform: DEFAULT_TRANSFORM }), 0)).toBe(DEFAULT_TRANSFORM);
});

test('a glass panel fades where other layers are revealed square by square', () => {
  const anim = { in: { id: 'pixels', duration: 1 } };
  expect(placed(project([]), clip({ kind: 'text', glass: DEFAULT_GLASS, anim }), 0.25).opacity).toBe(0.25);
  expect(placed(project([]), clip({ anim }), 0.25).opacity).toBe(1);
});

test('further placement steps act between keyframes and animation', () => {
  const keys = { x: [{ t: 0, v: 7, ease: 'linear' as const }] };
  PLACEMENT_STEPS.push((_project, _clip, place) => ({ ...place, x: place.x * 2 }));
  const place = anchored(project([]), clip({ keys, anim: { in: { id: 'slideLeft', duration: 1 } } }), 0);
  PLACEMENT_STEPS.pop();
  expect(place.x).toBe(14 + 864);
});
