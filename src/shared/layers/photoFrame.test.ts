import { expect, test } from 'vitest';
import { placed } from '../motion/clipTime.ts';
import { createProject, newClip } from '../project.ts';
import { defaultFrame, frameBorders, frameLayerSize, frameMotion } from './photoFrame.ts';

test('borders go by the shorter side, and the holes of a film run along the longer ones', () => {
  const borders = frameBorders({ style: 'polaroid' }, 1920, 1080);
  expect(borders.left).toBeCloseTo(64.8);
  expect(borders.bottom).toBeCloseTo(259.2);
  const layer = frameLayerSize({ style: 'polaroid' }, 1920, 1080);
  expect([layer.width, layer.height]).toEqual([expect.closeTo(2697.6), expect.closeTo(1857.6)]);

  const film = frameBorders({ style: 'film' }, 1080, 1920);
  expect(film.left).toBeCloseTo(151.2);
  expect(film.top).toBeCloseTo(43.2);
});

test('a framed picture drops or slides in, and then rests at its tilt', () => {
  const drop = { tilt: -4, enter: 'drop' } as const;
  expect(frameMotion(drop, 0)).toMatchObject({ scale: expect.closeTo(1.35), rotation: expect.closeTo(5), alpha: 0 });
  expect(frameMotion(drop, 0.1)).toMatchObject({ scale: expect.closeTo(1.094, 3), alpha: expect.closeTo(0.6) });
  const slide = { tilt: 0, enter: 'slide' } as const;
  expect(frameMotion(slide, 0.1)).toMatchObject({ dy: expect.closeTo(0.307, 3), alpha: expect.closeTo(0.5) });
  for (const enter of ['drop', 'slide', 'none'] as const)
    expect(frameMotion({ tilt: 3, enter }, 0.5)).toEqual({ scale: 1, rotation: 3, dy: 0, alpha: 1 });
});

test('the clip stands where its frame has moved it', () => {
  const project = createProject();
  const clip = newClip({ kind: 'image', name: 'a', trackId: '', start: 2, duration: 5 });
  const framed = { ...clip, frame: { ...defaultFrame('phone'), tilt: 2 } };
  const { height } = frameLayerSize(framed.frame, project.width, project.height);
  expect(placed(project, framed, 2)).toMatchObject({ y: expect.closeTo(0.6 * height), rotation: 2, opacity: 0 });
  expect(placed(project, framed, 4)).toMatchObject({ x: 0, y: 0, scale: 1, rotation: 2, opacity: 1 });
});
