import { expect, test } from 'vitest';
import { dropPatches } from './regions.ts';

test('a lamp beside a head goes, with its rim; a second person and a hand from below stay', () => {
  const rows = [
    '...........x....',
    '.oO..##....##...',
    '.....##....##...',
    '.....##.........',
    '....####........',
    '....####......##',
  ];
  const signs: Record<string, number> = { '.': 0, o: 0.2, O: 0.9, x: 0.04, '#': 0.8 };
  const people = Float32Array.from([...rows.join('')], (sign) => signs[sign]!);
  dropPatches(people, { width: 16, height: 6 });
  const left = Array.from(people, (sure) => (sure > 0.05 ? '#' : '.')).join('');
  expect(left.match(/.{16}/g)).toEqual(rows.map((row) => row.replace(/[oOx]/g, '.')));
});
