import { expect, test } from 'vitest';
import { newClip } from '../project.ts';
import {
  ANIM_PRESETS,
  type AnimSlot,
  animProgress,
  blockMotion,
  clipBlockMotion,
  isReveal,
  revealOf,
} from './anims.ts';

const slot = (id: string, duration = 0.6): AnimSlot => ({ id, duration });
const clip = (id: string) =>
  newClip({ kind: 'text', name: '', trackId: '', start: 10, duration: 2, anim: { in: slot(id) } });

test.each([
  ['enters', 2, 0.3, { which: 'in', p: expect.closeTo(0.5) }],
  ['rests', 2, 1, null],
  ['leaves the way it came', 2, 1.7, { which: 'out', p: expect.closeTo(0.5) }],
  ['hands over in the middle of a short clip', 0.8, 0.4, { which: 'in', p: expect.closeTo(2 / 3) }],
  ['is squeezed into a clip that is shorter than it', 0.3, 0.1, { which: 'in', p: expect.closeTo(1 / 3) }],
])('a clip with both animations %s', (_, duration, local, expected) => {
  const now = animProgress({ in: slot('fade'), out: slot('fade') }, local, duration);
  expect(now && { which: now.which, p: now.p }).toEqual(expected);
});

test('one animation alone leaves the other end at rest', () => {
  expect(animProgress({ out: slot('fade') }, 0, 2)).toBeNull();
  expect(animProgress({ in: slot('fade'), out: null }, 2, 2)).toBeNull();
});

test('every block animation ends at rest, and starts out of sight or out of place', () => {
  const rest = { dx: 0, dy: 0, scale: 1, rotation: 0, opacity: 1 };
  for (const { id, kind } of ANIM_PRESETS) {
    const end = blockMotion(id, 1, 1920, 1080);
    for (const [field, value] of Object.entries(rest)) expect(end[field as keyof typeof rest], id).toBeCloseTo(value);
    if (kind === 'block' && !isReveal(id)) expect(blockMotion(id, 0, 1920, 1080).opacity, id).toBe(0);
  }
});

test('a layer slides in from its side and is visible long before it arrives', () => {
  expect(blockMotion('slideLeft', 0, 1920, 1080)).toMatchObject({ dx: 864, opacity: 0 });
  expect(blockMotion('slideLeft', 0.4, 1920, 1080).opacity).toBe(1);
  expect(blockMotion('slideDown', 0, 1920, 1080).dy).toBe(-270);
  expect(blockMotion('pop', 0.7, 1920, 1080).scale).toBeGreaterThan(1);
});

test('a text that comes in part by part is not moved as a whole', () => {
  expect(clipBlockMotion(clip('wordsUp'), 10.1, 1920, 1080)).toBeNull();
  expect(clipBlockMotion(clip('gone'), 10.1, 1920, 1080)).toBeNull();
  expect(clipBlockMotion(clip('fade'), 10.3, 1920, 1080)?.opacity).toBeCloseTo(0.5);
});

test('a pixel reveal has its defaults, its limits and the same squares on every frame', () => {
  const shown = clip('pixels');
  const reveal = revealOf(shown, 10.3);
  expect(reveal).toMatchObject({ mode: 0, cell: 0.06, dir: 0, soft: 0.25 });
  expect(revealOf(shown, 10.5)?.seed).toBe(reveal?.seed);
  shown.anim = { in: { ...slot('pixelate'), cell: 3, dir: 'top', soft: -1 } };
  expect(revealOf(shown, 10.3)).toMatchObject({ mode: 1, cell: 0.25, dir: 4, soft: 0 });
  expect(revealOf(shown, 11)).toBeNull();
  expect(revealOf(clip('fade'), 10.3)).toBeNull();
});
