/** The picture on every wheel's disc: the colour that a puck pushes towards, at the place where it does. */

import { wheelTint } from '#shared/color/wheels.ts';

/** Pixels: sharp on a screen with twice as many of them. */
const SIDE = 208;
/** Where the bright ring of colours begins, and where its edge begins to fade, in shares of the radius. */
const RING = 0.86;
const EDGE = 0.97;

function paint(): string {
  const canvas = document.createElement('canvas');
  canvas.width = SIDE;
  canvas.height = SIDE;
  const context = canvas.getContext('2d');
  if (!context) return '';
  const picture = context.createImageData(SIDE, SIDE);
  const middle = SIDE / 2;
  for (let i = 0; i < SIDE * SIDE; i++) {
    const x = ((i % SIDE) - middle) / middle;
    const y = (middle - Math.floor(i / SIDE)) / middle;
    const r = Math.hypot(x, y);
    if (r > 1) continue;
    const light = r > RING ? 1 : 0.28 + 0.25 * r;
    const channels = wheelTint(x, y).map((tint) => (0.5 + 0.5 * tint) * 255 * light);
    picture.data.set([...channels, r > EDGE ? (1 - r) * 33 * 255 : 255], i * 4);
  }
  context.putImageData(picture, 0, 0);
  return `url(${canvas.toDataURL()})`;
}

let painted: string | undefined;

export function wheelArtwork(): string {
  painted ??= paint();
  return painted;
}
