import { expect, it } from 'vitest';
import { testPicture } from '../follow/testPicture.ts';
import { createFlickerRemover } from './flicker.ts';

const SIZE = { width: 160, height: 120 };

type Thing = { x: number; y: number; side: number };

const isIn = ({ x, y, side }: Thing, at: number) => {
  const [column, row] = [at % SIZE.width, Math.floor(at / SIZE.width)];
  return column >= x && column < x + side && row >= y && row < y + side;
};

/** A white thing on the ground, which the camera sees from a little to the side. */
function frame(thing: Thing, [dx, dy]: [number, number]): Uint8Array {
  const ground = testPicture(SIZE, (x, y) => [x + dx, y + dy]);
  return new Uint8Array(3 * ground.length).map((_, i) =>
    isIn(thing, Math.floor(i / 3)) ? 250 : ground[Math.floor(i / 3)]!,
  );
}

const matteOf = (thing: Thing, share: number) =>
  new Float32Array(SIZE.width * SIZE.height).map((_, at) => (isIn(thing, at) ? share : 0));

it('keeps what comes and goes steady while the camera shakes', () => {
  const steady = createFlickerRemover(SIZE, SIZE);
  const shares = Array.from({ length: 20 }, (_, n) => {
    const [dx, dy] = [Math.round(4 * Math.sin(n)), Math.round(3 * Math.cos(2 * n))];
    const thing = { x: 60 - dx, y: 40 - dy, side: 40 };
    const matte = steady(frame(thing, [dx, dy]), matteOf(thing, n % 2 ? 0.7 : 1));
    return matte[(thing.y + 20) * SIZE.width + thing.x + 20]!;
  });
  const steps = shares.slice(1).map((share, i) => Math.abs(share - shares[i]!));
  expect(Math.max(...steps)).toBeLessThan(0.05);
});

it('leaves no trail behind what moves', () => {
  const steady = createFlickerRemover(SIZE, SIZE);
  for (let n = 0; n < 5; n++) {
    const hand = { x: 10 + 25 * n, y: 50, side: 20 };
    const matte = steady(frame(hand, [0, 0]), matteOf(hand, 1));
    expect(Math.max(...matte.filter((_, at) => !isIn(hand, at)))).toBeLessThan(0.02);
  }
});

it('forgets who is gone after a cut, where the wall has the colour of their shirt too', () => {
  const steady = createFlickerRemover(SIZE, SIZE);
  const person = { x: 60, y: 40, side: 40 };
  steady(frame(person, [0, 0]), matteOf(person, 1));
  const wall = { ...person, side: 20 };
  expect(Math.max(...steady(frame(wall, [0, 0]), matteOf(wall, 0)))).toBe(0);
});
