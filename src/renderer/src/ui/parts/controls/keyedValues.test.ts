import { expect, it } from 'vitest';
import type { KeyPath } from '#shared/motion/keyPaths.ts';
import { CLIP_STATE, get, set } from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import { keyRowOf, ROWS, setShownValue, shownValue } from './keyedValues.ts';

it('a value is taken back as it is shown, within what the property can have', () => {
  set({ ...CLIP_STATE, project: projectWith([{ id: 'a', start: 0, duration: 5 }]), playhead: 1 });
  const clip = () => get().project.clips.a!;
  const shownAfter = (prop: KeyPath, shown = 40) => {
    setShownValue(keyRowOf(prop), clip(), shown);
    return shownValue(keyRowOf(prop), get().project, clip(), 1);
  };
  for (const { prop } of ROWS) expect(shownAfter(prop), prop).toBeCloseTo(40);
  expect(clip().transform.x).toBe(40 - get().project.width / 2);
  expect(shownAfter('grade.exposure', 250)).toBe(100);
});
