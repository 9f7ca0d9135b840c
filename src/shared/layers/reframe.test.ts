import { expect, test } from 'vitest';
import { type Clip, DEFAULT_TRANSFORM, newClip, type Transform } from '../project.ts';
import { DEFAULT_TEXT } from '../text/style.ts';
import { DEFAULT_BRUSH, DEFAULT_DRAWING, type StrokePoint } from './drawing.ts';
import { isInFrame, moveIntoFrame, reframeClip } from './reframe.ts';

const UPRIGHT = { width: 1080, height: 1920 };
const SQUARE = { width: 1080, height: 1080 };
const WIDE = { width: 1920, height: 1080 };
const LARGE = { width: 3840, height: 2160 };

function clip(kind: Clip['kind'], place: Partial<Transform>, more: Partial<Clip> = {}): Clip {
  const transform = { ...DEFAULT_TRANSFORM, ...place };
  return newClip({ kind, name: kind, trackId: 't', start: 0, duration: 5, transform, ...more });
}

const key = (v: number) => ({ t: 0, v, ease: 'linear' as const });

test('titles and logos keep their place and size as shares of the frame, with their keyframes', () => {
  const text = { ...DEFAULT_TEXT, fontSize: 90, strokeWidth: 4 };
  const title = clip('text', { x: 200, y: 700 }, { text, keys: { y: [key(700), key(0)], 'text.size': [key(90)] } });
  expect(reframeClip(title, UPRIGHT, LARGE)).toMatchObject({
    transform: { x: 711.111111111, y: 787.5, scale: 1 },
    text: { fontSize: 180, strokeWidth: 8 },
    keys: { y: [{ v: 787.5 }, { v: 0 }], 'text.size': [{ v: 180 }] },
  });
  // A square logo, a quarter as wide as the frame.
  const logo = reframeClip(clip('image', { x: 300, y: -800, scale: 0.25 }), UPRIGHT, WIDE, {
    width: 500,
    height: 500,
  });
  expect(logo.transform).toMatchObject({ x: 533.333333333, y: -450, scale: 0.25 });
});

test('footage that fills the frame fits itself, and shows the same part of its picture in the middle', () => {
  const talk = clip('video', { x: -400, scale: 3 });
  expect(reframeClip(talk, UPRIGHT, SQUARE, WIDE).transform).toMatchObject({ x: -400, scale: 3 });
  const large = reframeClip(talk, UPRIGHT, LARGE, WIDE).transform;
  expect(large.scale).toBe(3);
  expect(large.x).toBeCloseTo(-400 * (3840 / 1080));
});

test('a talk that was enlarged to fill the frame fills every other one, and lies where it did once the frame is back', () => {
  const zoomed = { scale: [key(3.17), key(3.8)] };
  const talks = [clip('video', { x: -1000, scale: 3.17 }), clip('video', { x: -1000, scale: 3.17 }, { keys: zoomed })];
  for (const talk of talks) {
    const square = reframeClip(talk, UPRIGHT, SQUARE, WIDE);
    expect(square.transform.scale).toBeCloseTo(1.78);
    // As far to the side as its edge allows.
    expect(square.transform.x).toBeCloseTo(-423, 0);
    const wide = reframeClip(square, SQUARE, WIDE, WIDE);
    expect(wide.transform.scale).toBeCloseTo(1);
    if (talk.keys) expect(wide.keys!.scale![1]!.v).toBeCloseTo(3.8 / 3.17);
    expect(reframeClip(wide, WIDE, UPRIGHT, WIDE)).toEqual(talk);
    // One that the user has made larger since stays so.
    const larger = { ...wide, transform: { ...wide.transform, scale: 1.5 }, keys: undefined };
    expect(reframeClip(larger, WIDE, UPRIGHT, WIDE).transform.scale).toBe(1.5);
  }
  // One that covers another frame only by chance is as it was in the next one, too.
  for (const [scale, frames] of [
    [2, [UPRIGHT, SQUARE, UPRIGHT]],
    [2, [WIDE, SQUARE, UPRIGHT, SQUARE, WIDE]],
    [3.5, [WIDE, UPRIGHT, LARGE, WIDE]],
    [1.78, [SQUARE, WIDE, UPRIGHT, SQUARE]],
  ] as const) {
    const zoomed = clip('video', { x: 30, scale });
    const back = frames.slice(1).reduce((one: Clip, to, i) => reframeClip(one, frames[i]!, to, WIDE), zoomed);
    expect(back).toEqual(zoomed);
  }
  // One that is fitted whole, and one that a pan shows part by part, keep their size.
  expect(reframeClip(clip('video', {}), WIDE, UPRIGHT, WIDE).transform.scale).toBe(1);
  const panned = clip('video', { scale: 3.17 }, { keys: { x: [key(-1100), key(1100)] } });
  expect(reframeClip(panned, UPRIGHT, SQUARE, WIDE).transform.scale).toBe(3.17);
});

test('a card that sticks out is moved in, and lies where it did once the frame is as before', () => {
  const size = { width: 900, height: 300 };
  const price = clip('text', { x: 60, y: 800 }, { text: DEFAULT_TEXT });
  const square = moveIntoFrame(reframeClip(price, UPRIGHT, SQUARE), size, SQUARE);
  expect(square.transform).toMatchObject({ x: 60, y: 357.6, scale: 1 });
  expect(reframeClip(square, SQUARE, UPRIGHT)).toEqual(price);
  // A card that the user has moved since stays there.
  const moved = { ...square, transform: { ...square.transform, y: -300 } };
  expect(reframeClip(moved, SQUARE, UPRIGHT).transform.y).toBeCloseTo(-533.3, 1);
  expect(isInFrame(price, size, UPRIGHT)).toBe(true);
  expect(isInFrame(clip('text', { x: 200 }, { text: DEFAULT_TEXT }), size, UPRIGHT)).toBe(false);
  // Larger than the frame, it becomes smaller.
  const chat = moveIntoFrame(clip('text', {}, { text: DEFAULT_TEXT }), { width: 800, height: 1400 }, SQUARE);
  expect(chat.transform.scale * 1400).toBeLessThan(1080);
});

test('a drawing keeps its proportions in every frame, lies inside it, and is as it was drawn once it is back', () => {
  const points: StrokePoint[] = [
    [0.1, 0.1, 0, 1],
    [0.9, 0.85, 1, 1],
  ];
  const drawn = clip('text', {}, { drawing: { ...DEFAULT_DRAWING, strokes: [{ ...DEFAULT_BRUSH, points }] } });
  const ends = ({ drawing }: Clip) => drawing!.strokes[0]!.points;
  const frames = [UPRIGHT, SQUARE, WIDE, LARGE, UPRIGHT];
  let now = drawn;
  for (const [i, frame] of frames.slice(1).entries()) {
    now = reframeClip(now, frames[i]!, frame);
    const [[left, top], [right, bottom]] = ends(now) as [StrokePoint, StrokePoint];
    expect(((right - left) * frame.width) / ((bottom - top) * frame.height)).toBeCloseTo((0.8 * 1080) / (0.75 * 1920));
    for (const share of [left, top, right, bottom]) expect(Math.abs(share - 0.5)).toBeLessThanOrEqual(0.5 + 1e-9);
  }
  expect(now.drawing).not.toHaveProperty('drawnIn');
  for (const [i, point] of ends(now).entries()) {
    for (const [j, value] of point.entries()) expect(value).toBeCloseTo(points[i]![j]!, 9);
  }
});
