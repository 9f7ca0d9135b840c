import { expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { activeTransition, NO_FX, TRANSITIONS, transitionFx } from './transitions.ts';

test('a transition acts for half its length on each side of its cut', () => {
  const clip = newClip({ kind: 'video', name: '', trackId: 'v', start: 10, duration: 5 });
  const clips = [{ ...clip, transitionIn: { id: 'blur' as const, duration: 0.5 } }];
  expect(activeTransition(clips, 'v', 9.75)).toMatchObject({ at: 10, u: -1 });
  expect(activeTransition(clips, 'v', 10.125)).toMatchObject({ at: 10, u: 0.5 });
  expect(activeTransition(clips, 'v', 10.25)).toBeNull();
  expect(activeTransition(clips, 'other', 10)).toBeNull();
  expect(activeTransition([{ ...clip, transitionIn: { id: 'blur', duration: 0 } }], 'v', 10)).toBeNull();
});

test.each(TRANSITIONS.map((kind) => kind.id))('%s starts and ends with the picture at rest', (id) => {
  for (const u of [-1, 1]) {
    const fx = transitionFx(id, u, 4);
    for (const [field, rest] of Object.entries(NO_FX)) expect(fx[field as keyof typeof fx]).toBeCloseTo(rest);
  }
  expect(transitionFx(id, 0, 4)).not.toEqual(NO_FX);
});

test('a slide carries the old picture out and brings the new one in from the other side', () => {
  expect(transitionFx('slideLeft', -1e-9, 0).offsetX).toBeCloseTo(-0.5);
  expect(transitionFx('slideLeft', 0, 0).offsetX).toBeCloseTo(0.5);
  expect(transitionFx('slideDown', -1e-9, 0).offsetY).toBeCloseTo(0.5);
  expect(transitionFx('zoomIn', 0, 0).zoom).toBeCloseTo(2.4);
  expect(transitionFx('zoomIn', -0.5, 0).zoom).toBeCloseTo(1 + 1.4 / 8);
});
