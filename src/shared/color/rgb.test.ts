import { expect, test } from 'vitest';
import { hex, hexRgb, hexRgb01, rgbHex, toHex } from './rgb.ts';

test('colours are read from their text and written back', () => {
  expect(rgbHex(...hexRgb01('#22b14c'))).toBe('#22b14c');
  expect(rgbHex(...hexRgb01('#fff'))).toBe('#fff000');
  expect(hexRgb01('')).toEqual([0, 0, 0]);
  expect(rgbHex(-1, 0.5, 2)).toBe('#0080ff');
  expect([hex('#12'), toHex(0x12), toHex(-5), toHex(2 ** 24)]).toEqual([0x120000, '#000012', '#000000', '#ffffff']);
});

test('a typed colour that is none is white', () => {
  for (const blue of ['#3b82f6', ' 3B82F6 ']) expect(hexRgb(blue)).toEqual([59 / 255, 130 / 255, 246 / 255]);
  for (const unreadable of ['orange', '#fff']) expect(hexRgb(unreadable)).toEqual([1, 1, 1]);
});
