import { expect, it } from 'vitest';
import { createEdgeRefiner } from './edges.ts';

it('lays the edge of a coarse matte onto the edge in the picture', () => {
  const size = { width: 256, height: 128 };
  const small = { width: 64, height: 32 };
  // A red thing on blue ground ends at 130, and the matte fades there.
  const EDGE = 130;
  const pixels = new Uint8Array(3 * size.width * size.height);
  for (let at = 0; at < size.width * size.height; at++) {
    pixels.set(at % size.width < EDGE ? [200, 60 + (at % 7), 50] : [40, 70, 190 - (at % 5)], 3 * at);
  }
  const coarse = Float32Array.from({ length: small.width * small.height }, (_, at) => {
    return Math.min(1, Math.max(0, (EDGE / 4 + 2 - (at % small.width)) / 4));
  });
  const row = createEdgeRefiner(size, small)(pixels, coarse).subarray(64 * size.width, 65 * size.width);
  expect(Math.min(...row.subarray(0, EDGE))).toBeGreaterThan(240);
  expect(Math.max(...row.subarray(EDGE))).toBeLessThan(15);
});

it('leaves no hole where something inside has the colours of what is behind', () => {
  const size = { width: 256, height: 128 };
  const small = { width: 64, height: 32 };
  const isIn = (x: number) => x < 130;
  const isDark = (x: number, y: number) => !isIn(x) || Math.hypot(x - 112, y - 64) < 6;
  const pixels = new Uint8Array(3 * size.width * size.height);
  for (let at = 0; at < size.width * size.height; at++) {
    pixels.set(isDark(at % size.width, Math.floor(at / size.width)) ? [40, 35, 30] : [220, 180, 160], 3 * at);
  }
  const coarse = Float32Array.from({ length: small.width * small.height }, (_, at) => Number(isIn(4 * (at % 64) + 2)));
  expect(createEdgeRefiner(size, small)(pixels, coarse)[64 * size.width + 112]).toBeGreaterThan(240);
});
