import { describe, expect, test } from 'vitest';
import type { Asset } from '../project.ts';
import {
  DEFAULT_GLASS,
  DEFAULT_LOGO,
  drawableGlass,
  type Glass,
  glassBox,
  glassTextWidth,
  glassTilted,
  logoLayout,
  shapeNumber,
  tiltPoint,
} from './glass.ts';

const glass = (patch: Partial<Glass>): Glass => ({ ...DEFAULT_GLASS, ...patch });
const TEXT = { width: 400, height: 80, fontSize: 60 };
const logo = { ...DEFAULT_LOGO, size: 0.06 };

test.each<[string, Partial<Glass>, number[]]>([
  ['a panel of its own size', {}, [1497.6, 172.8, 38.88]],
  ['a pill', { shape: 'pill', radius: 0 }, [1497.6, 172.8, 86.4]],
  ['a circle', { shape: 'circle', w: 0.36 }, [691.2, 691.2, 345.6]],
  ['a panel that fits its text', { fit: true, radius: 0 }, [430, 98, 0]],
  ['a heart that fits its text', { fit: true, radius: 0, shape: 'heart' }, [645, 166.6, 0]],
  ['room for a logo beside the text', { fit: true, radius: 0, logo }, [500.8, 98, 0]],
  ['room for a logo above the text', { fit: true, radius: 0, logo: { ...logo, place: 'above' } }, [430, 168.8, 0]],
  ['no text to fit', { fit: true, radius: 0, showText: false }, [1497.6, 172.8, 0]],
])('%s', (_, patch, [width, height, radius]) => {
  const box = glassBox(glass(patch), 1920, 1080, TEXT);
  expect([box.width, box.height, box.radius]).toEqual([width, height, radius].map((n) => expect.closeTo(n!)));
});

describe('the logo', () => {
  test.each([
    ['right', [203, 0], [-35.4, 0]],
    ['left', [-203, 0], [35.4, 0]],
    ['above', [0, -43], [0, 35.4]],
    ['center', [0, 0], [0, 0]],
  ] as const)('sits %s of the text', (place, at, text) => {
    const layout = logoLayout(glass({ logo: { ...logo, place } }), 1920, 1080, TEXT)!;
    expect([...layout.logo, ...layout.text]).toEqual([...at, ...text].map((n) => expect.closeTo(n)));
  });

  test('is left out with the picture that has left the project', () => {
    const assets = { here: { id: 'here' } as Asset };
    const panel = glass({ logo: { ...logo, icon: null, asset: 'here' } });
    expect(drawableGlass(panel, assets)).toBe(panel);
    expect(logoLayout(drawableGlass(panel, {}), 1920, 1080, TEXT)).toBeNull();
  });
});

test('text wraps inside the panel, but never narrower than two letters', () => {
  expect(glassTextWidth(glass({ w: 0.1 }), 80, 1080)).toBe(160);
  expect(glassTextWidth(glass({ w: 0.5 }), 50, 1000)).toBe(470);
});

test('a leaning panel is seen in perspective', () => {
  expect(glassTilted(glass({ tiltX: 0.05, tiltY: -0.05 }))).toBe(false);
  expect(glassTilted(glass({ tiltY: -0.06 }))).toBe(true);
  const [x, y, w] = tiltPoint(0, 100, 30, 0, 1000);
  expect([x, y, w]).toEqual([0, 86.6025 / 0.95, 0.95].map((n) => expect.closeTo(n, 3)));
  const [left, , leftW] = tiltPoint(-100, 0, 0, 60, 1000);
  expect([left, leftW]).toEqual([expect.closeTo(-50 / 0.9134, 2), expect.closeTo(0.9134, 4)]);
});

test('shapes are numbered as the compositor takes them', () => {
  expect((['rect', 'circle', 'star', 'ring'] as const).map(shapeNumber)).toEqual([0, 0, 1, 8]);
});
