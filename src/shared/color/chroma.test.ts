import { expect, test } from 'vitest';
import { chromaParams, DEFAULT_CHROMA } from './chroma.ts';

test('a screen colour is keyed by the channel in which it stands out', () => {
  expect(chromaParams(DEFAULT_CHROMA)).toMatchObject({ dom: 1, spill: 0.6 });
  expect(chromaParams({ ...DEFAULT_CHROMA, color: '#1f4fd6' }).dom).toBe(2);
  expect(chromaParams({ color: '#808080', strength: 3, soft: -1, spill: 2 })).toMatchObject({
    dom: -1,
    tol: expect.closeTo(0.3),
    soft: 0.005,
    spill: 1,
  });
});
