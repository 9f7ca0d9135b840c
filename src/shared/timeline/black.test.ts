import { expect, test } from 'vitest';
import { type Clip, createProject, newClip, type Project } from '../project.ts';
import { blackStretches } from './black.ts';

function film(...clips: (Partial<Clip> & Pick<Clip, 'start' | 'duration'>)[]): Project {
  const project = createProject();
  const trackOf = (kind: 'visual' | 'audio') => project.tracks.find((track) => track.kind === kind)!.id;
  clips.forEach((clip, i) => {
    const id = `c${i}`;
    const trackId = trackOf(clip.kind === 'audio' ? 'audio' : 'visual');
    project.clips[id] = newClip({ kind: 'video', name: id, trackId, ...clip, id });
  });
  return project;
}

const black = (...clips: Parameters<typeof film>) =>
  blackStretches(film(...clips)).map((span) => [span.start, span.end]);

test('a film is black before, between and after its pictures, whatever else lies there', () => {
  const place = { x: 0, y: 0, scale: 0.2, rotation: 0, opacity: 1 };
  const logo = { kind: 'image', assetId: 'logo', start: 0, duration: 40, transform: place } as const;
  const title = { kind: 'text', start: 0, duration: 40 } as const;
  const music = { kind: 'audio', start: 0, duration: 60 } as const;
  expect(black({ start: 6, duration: 10 }, { start: 20, duration: 10 }, logo, title, music)).toEqual([
    [0, 6],
    [16, 20],
    [30, 60],
  ]);
  expect(black({ start: 0, duration: 10 }, { start: 3, duration: 2, disabled: true })).toEqual([]);
  expect(black({ start: 0, duration: 10, disabled: true }, { start: 3, duration: 2 })).toEqual([
    [0, 3],
    [5, 10],
  ]);
  // Fitted whole, a wide film covers little of an upright frame, and is one all the same; a logo on an end card is none.
  const wide = film({ start: 0, duration: 4, assetId: 'wide' }, { ...logo, start: 4, duration: 2 });
  Object.assign(wide, { width: 1080, height: 1920 });
  wide.assets.wide = { ...wide.assets.wide!, width: 2560, height: 1080 };
  expect(blackStretches(wide)).toEqual([{ start: 4, end: 6 }]);
  // Titles alone are a film of their own.
  expect(black(title, music)).toEqual([]);
});
