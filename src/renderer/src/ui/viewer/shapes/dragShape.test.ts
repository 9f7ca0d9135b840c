/*
 * Checks what dragShape returns for one press and one later place of the pointer. A helper fills
 * in what a case leaves out, calls it and rounds the result; a table goes through the grips with
 * the limits of a mask, and two further tests cover shapes shown larger than stored and the limits
 * of a colour node. Places are in pixels from the picture's middle, so the usual box has its
 * middle at (100, 0) and is 80 × 80 pixels.
 */
import { expect, it } from 'vitest';
import { dragShape, type Limits, type ShapeBox, type ShapeGrip } from './dragShape.ts';

const MASK: Limits = { smallest: 0.01, lowestTurn: -180, proportional: true };
const NODE: Limits = { smallest: 0.02, lowestTurn: 0 };

/** On a picture of 400 × 200 pixels, whose middle is 0. */
const BOX: ShapeBox = { x: 0.25, y: 0, w: 0.2, h: 0.4, rotation: 0 };

type Drag = {
  grip: ShapeGrip;
  from: number[];
  to: number[];
  stored?: ShapeBox;
  shown?: ShapeBox;
  shift?: boolean;
  isEdge?: boolean;
};

/**
 * `stored` falls back to `shown`, so the two differ in scale only where a case gives both.
 */
function dragged({ grip, from, to, shown = BOX, stored = shown, shift = false, isEdge = false }: Drag, limits = MASK) {
  const at = ([x = 0, y = 0]: number[]) => ({ x, y });
  const pressed = { grip, stored, shown, isEdge, picture: { w: 400, h: 200 }, from: at(from) };
  const change = dragShape(pressed, limits, at(to), shift);
  // Rounded to three places, because toEqual compares numbers exactly and the divisions leave tiny
  // remainders.
  return Object.fromEntries(Object.entries(change).map(([field, value]) => [field, Number(value.toFixed(3))]));
}

// Sizes grow by the ratio of distances from the middle: from 140 to 180 is 40 to 80 pixels, so w
// goes from 0.2 to 0.4. Pressed on the middle line, the distance of 0 counts as 1, and 4 pixels
// give 0.2 × 4 = 0.8.
it.each<[string, Drag, Partial<ShapeBox>]>([
  ['moves with the pointer', { grip: 'move', from: [90, 10], to: [130, -10] }, { x: 0.35, y: -0.1 }],
  ['grows to both sides', { grip: 'w', from: [140, 0], to: [180, 90] }, { w: 0.4 }],
  ['grows along its own sides', { grip: 'h', from: [60, 0], to: [20, 0], shown: { ...BOX, rotation: 90 } }, { h: 0.8 }],
  ['has two sizes at the corner', { grip: 'wh', from: [140, 40], to: [180, 20] }, { w: 0.4, h: 0.2 }],
  ['or one, with Shift', { grip: 'wh', from: [140, 40], to: [180, 20], shift: true }, { w: 0.4, h: 0.8 }],
  ['can be pressed on its middle line', { grip: 'w', from: [100, 0], to: [104, 0] }, { w: 0.8 }],
  ['never vanishes', { grip: 'wh', from: [140, 40], to: [100, 0] }, { w: 0.01, h: 0.01 }],
  ['stands upright with its handle above it', { grip: 'turn', from: [0, 0], to: [100, -80] }, { rotation: 0 }],
  ['reads on from −180°', { grip: 'turn', from: [0, 0], to: [90, 57] }, { rotation: -170 }],
  ['turns in steps with Shift', { grip: 'turn', from: [0, 0], to: [160, 5], shift: true }, { rotation: 90 }],
  ['lies along its handle as an edge', { grip: 'turn', from: [0, 0], to: [180, 0], isEdge: true }, { rotation: 0 }],
])('a shape %s', (_, drag, change) => {
  expect(dragged(drag)).toEqual(change);
});

it('goes on from how it is shown while its subject has doubled it', () => {
  const stored = { ...BOX, x: 0.1, w: 0.1, h: 0.2 };
  // Shown at twice the stored width, the shape moves by half: 40 / 400 / 2 = 0.05, added to the
  // stored 0.1.
  expect(dragged({ grip: 'move', from: [0, 0], to: [40, 0], stored, shown: BOX })).toEqual({ x: 0.15, y: 0 });
  // A corner that hasn't moved must give back the stored sizes, not the doubled ones.
  expect(dragged({ grip: 'wh', from: [140, 40], to: [140, 40], stored, shown: BOX })).toEqual({ w: 0.1, h: 0.2 });
});

it('keeps the area of a colour node within a turn from 0°, and corners free', () => {
  // The pointer is at (-10, -57) from the box's middle, which makes about -10° and is stored as
  // 350.
  expect(dragged({ grip: 'turn', from: [0, 0], to: [90, -57] }, NODE)).toEqual({ rotation: 350 });
  expect(dragged({ grip: 'wh', from: [140, 40], to: [180, 20], shift: true }, NODE)).toEqual({ w: 0.4, h: 0.2 });
});
