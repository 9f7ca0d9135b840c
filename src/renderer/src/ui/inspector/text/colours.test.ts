import { expect, it } from 'vitest';
import { hexOf, keepAlpha } from './colours.ts';

it.each([
  ['#FF2fd8', '#FF2fd8'],
  ['rgb(255, 128, 0)', '#ff8000'],
  ['rgba(0,0,0,0.6)', '#000000'],
  ['tomato', '#ffffff'],
  ['', '#ffffff'],
])('shows %j as %s', (color, hex) => {
  expect(hexOf(color)).toBe(hex);
});

it.each([
  ['rgba(0,0,0,0.6)', 'rgba(255,0,16,0.6)'],
  ['rgba(0,0,0,1)', '#ff0010'],
  ['#123456', '#ff0010'],
])('a colour picked over %s is %s', (before, after) => {
  expect(keepAlpha(before, '#ff0010')).toBe(after);
});
