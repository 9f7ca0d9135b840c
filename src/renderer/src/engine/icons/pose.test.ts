import { expect, test } from 'vitest';
import { DEFAULT_ICON, type Icon } from '#shared/layers/icon.ts';
import { accentParts, iconStates } from './pose.ts';
import { ICON_RECIPES } from './recipes.ts';
import { iconExists, iconParts } from './shapes.ts';

const icon = (name: string, look: Partial<Icon> = {}): Icon => ({ ...DEFAULT_ICON, name, ...look });
const drawn = (look: Icon, t: number) => iconStates(look, t).parts.map(({ draw }) => draw);

test('every recipe names an icon of the set and parts that it has', () => {
  const wrong = [...ICON_RECIPES].filter(([name, { accent, parts = {} }]) =>
    [0, ...accent, ...Object.keys(parts).map(Number)].some((part) => !iconParts(name)[part]),
  );
  expect(wrong).toEqual([]);
  expect(ICON_RECIPES.size).toBe(52);
});

test('an icon without a motion of its own draws itself part by part, and stays', () => {
  expect(iconExists('house')).toBe(true);
  const [door, walls] = drawn(icon('house'), 0.3);
  expect(door).toBeGreaterThan(walls!);
  expect(drawn(icon('house'), 0.1)[1]).toBe(0);
  expect(drawn(icon('house'), 1)).toEqual([1, 1]);
  expect(drawn(icon('house', { speed: 2 }), 0.5)).toEqual([1, 1]);
  expect(drawn(icon('house', { motion: 'drawLoop' }), 1.4)).toEqual([0, 0]);
});

test('a chosen motion replaces the icon’s own, but not its accent colours', () => {
  const own = iconStates(icon('bell-ring'), 0.1);
  const pulse = iconStates(icon('bell-ring', { motion: 'pulse' }), 0.168);
  expect(own.whole.rot).toBeGreaterThan(5);
  expect(own.wholePivot).toEqual([12, 2]);
  expect(own.parts[1]!.alpha).toBeLessThan(1);
  expect(pulse.whole).toMatchObject({ rot: 0, sx: expect.closeTo(1.2) });
  expect(pulse.parts[1]!.alpha).toBe(1);
  expect([...accentParts(icon('bell-ring', { motion: 'pulse' }))]).toEqual([1, 3]);
  expect([...accentParts(icon('house'))]).toEqual([1]);
  expect([...accentParts(icon('house', { useAccent: false }))]).toEqual([]);
});

test('an unknown icon draws nothing, and an unknown motion does not move', () => {
  expect(iconParts('constructor')).toEqual([]);
  expect(iconStates(icon('constructor'), 1)).toMatchObject({ parts: [], extras: [] });
  const later = iconStates(icon('heart', { motion: 'later' as Icon['motion'] }), 0.168);
  expect(later.whole).toMatchObject({ sx: 1, rot: 0, draw: 1 });
});
