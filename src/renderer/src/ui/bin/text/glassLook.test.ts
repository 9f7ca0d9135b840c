/*
 * Checks glassLook on ready glass presets laid over DEFAULT_GLASS: the size, the tilt and the
 * number of shadows for four of them, then the tint and the outline of a heart.
 */
import { expect, test } from 'vitest';
import { DEFAULT_GLASS } from '#shared/layers/glass.ts';
import { glassPreset } from '#shared/layers/glassPresets.ts';
import { glassLook } from './glassLook.ts';

test.each([
  ['circle', undefined, '72%', 3, undefined],
  ['name', '54%', '32%', 3, undefined],
  ['button', '62%', '32%', 4, undefined],
  ['slab', '60%', '36%', 4, 'perspective(160px) rotateX(12deg) rotateY(-20deg)'],
])('%s', (id, width, height, shadows, transform) => {
  const look = glassLook({ ...DEFAULT_GLASS, ...glassPreset(id)!.glass });
  expect(look).toMatchObject({ width, height, transform });
  // A shadow holds one rgba colour, so counting these counts the shadows; the fourth comes with
  // depth.
  expect(String(look.boxShadow).match(/rgba/g)).toHaveLength(shadows);
});

test('a tint is laid on thinly', () => {
  const { backgroundColor, clipPath } = glassLook({ ...DEFAULT_GLASS, ...glassPreset('heart3d')!.glass });
  expect(backgroundColor).toBe('rgba(251, 113, 133, 0.340)');
  expect(clipPath).toMatch(/^polygon\(50\.0% 28\.8%, /);
});
