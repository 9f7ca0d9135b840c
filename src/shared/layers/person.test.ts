import { describe, expect, test } from 'vitest';
import { DEFAULT_CHROMA } from '../color/chroma.ts';
import { type Clip, DEFAULT_TRANSFORM, type Track } from '../project.ts';
import { clipInFront, DEFAULT_FLASH, flashOn, needsPerson, videoUnder } from './person.ts';

function clip(id: string, change: Partial<Clip> = {}): Clip {
  return {
    id,
    trackId: 'low',
    kind: 'video',
    name: '',
    start: 0,
    duration: 10,
    offset: 0,
    speed: 1,
    volume: 1,
    muted: false,
    fadeIn: 0,
    fadeOut: 0,
    transform: DEFAULT_TRANSFORM,
    ...change,
  };
}

function project(...clips: Clip[]) {
  const track = (id: string): Track => ({ id, kind: 'visual', muted: false, hidden: false, locked: false });
  return {
    tracks: [track('top'), track('middle'), track('low')],
    clips: Object.fromEntries(clips.map((c) => [c.id, c])),
  };
}

describe('a flash', () => {
  const flashing = (times: number[], change: Partial<Clip> = {}, frames = 3) =>
    clip('v', { flash: { ...DEFAULT_FLASH, times, frames }, ...change });
  const shownFrames = (subject: Clip, fps: number) =>
    Array.from({ length: 20 * fps }, (_, frame) => frame).filter((frame) => flashOn(subject, frame / fps, fps));

  test.each([24, 25, 30, 50, 60, 29.97])('starts on its own frame at %d frames a second', (fps) => {
    for (const speed of [0.5, 1, 2]) {
      for (let frame = 30; frame < 60; frame++) {
        const time = Math.round((1 + (frame / fps) * speed) * 1000) / 1000;
        const subject = flashing([time], { offset: 1, speed });
        expect(shownFrames(subject, Math.round(fps)).length).toBe(3);
        expect([frame - 1, frame, frame + 2, frame + 3].map((at) => flashOn(subject, at / fps, fps))).toEqual([
          false,
          true,
          true,
          false,
        ]);
      }
    }
  });

  test('lies where its moment of the file is shown, and lasts a frame at least', () => {
    expect(shownFrames(flashing([2], { start: 10, offset: 1, speed: 2 }, 0), 30)).toEqual([315]);
    expect(flashOn(clip('v'), 0, 30)).toBe(false);
  });
});

test('a person is cut out for flashes and for layers behind, unless a colour key does it', () => {
  const flash = { ...DEFAULT_FLASH, times: [1] };
  const title = clip('t', { kind: 'text', behind: { target: 'v' } });
  expect(needsPerson(project(), clip('v', { flash }))).toBe(true);
  expect(needsPerson(project(), clip('v', { flash: DEFAULT_FLASH }))).toBe(false);
  expect(needsPerson(project(title, clip('v')), clip('v'))).toBe(true);
  expect(needsPerson(project(title, clip('v')), clip('v', { chroma: DEFAULT_CHROMA, flash }))).toBe(false);
  expect(needsPerson(project(title), title)).toBe(false);
});

test('the person of a film that was cut in two stays in front', () => {
  const piece = (id: string, start: number) => clip(id, { assetId: 'film', start, duration: 5 });
  const title = clip('t', { kind: 'text', trackId: 'top', duration: 8, behind: { target: 'a' } });
  const film = project(title, piece('a', 0), piece('b', 5), piece('later', 10));
  expect(['a', 'b', 'later'].map((id) => needsPerson(film, film.clips[id]!))).toEqual([true, true, false]);
});

test('a layer is behind whoever is under it where its own clip isn’t', () => {
  const title = clip('t', { kind: 'text', trackId: 'middle', start: 4, duration: 12, behind: { target: 'talk' } });
  const row = [
    clip('talk'),
    clip('shot', { start: 10, duration: 4 }),
    clip('logo', { start: 10, kind: 'image', trackId: 'middle' }),
  ];
  const film = project(clip('above', { start: 10, trackId: 'top' }), title, ...row);
  expect([5, 11, 15].map((t) => clipInFront(film, title, t)?.id)).toEqual(['talk', 'shot', undefined]);
  expect(Object.keys(film.clips).filter((id) => needsPerson(film, film.clips[id]!))).toEqual(['talk', 'shot']);
});

test('a layer goes behind the lower picture that it overlaps longest', () => {
  const title = clip('t', { kind: 'text', trackId: 'middle', start: 4, duration: 4 });
  const under = (...clips: Clip[]) => videoUnder(project(title, ...clips), title);
  expect(under(clip('a', { duration: 5 }), clip('b', { start: 5, kind: 'image' }), clip('c', { start: 5 }))).toBe('b');
  expect(
    under(
      clip('above', { trackId: 'top' }),
      clip('beside', { trackId: 'middle' }),
      clip('sound', { kind: 'audio' }),
      clip('nested', { nest: { seqId: 's' } }),
      clip('before', { start: 0, duration: 4.0000000001 }),
      clip('after', { start: 8 }),
    ),
  ).toBeNull();
});
