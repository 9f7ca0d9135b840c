/** Paints the surfaces of photo frames: the grain of paper, the holes of film, the body of a phone. */

import { randomAt } from '#shared/random.ts';
import type { Context, Print } from './print.ts';

const GRAINS = 60;

export function paintGrain(context: Context, { picture, outer, borders }: Print): void {
  for (let i = 0; i < GRAINS; i++) {
    context.fillStyle = i % 2 ? 'rgba(0, 0, 0, 0.06)' : 'rgba(255, 255, 255, 0.06)';
    context.fillRect(outer.x + randomAt(i, 1) * outer.w, picture.y + picture.h + randomAt(i, 2) * borders.bottom, 2, 2);
  }
}

/** The holes are along the longer sides of the picture: with its borders, the film can have another shape. */
export function paintHoles(context: Context, { m, picture, outer, borders }: Print): void {
  const hole = 0.055 * m;
  const isWide = picture.w >= picture.h;
  const length = isWide ? outer.w : outer.h;
  const count = Math.max(4, Math.floor(length / (1.9 * hole)));
  const across = isWide
    ? [outer.y + borders.top / 2, outer.y + outer.h - borders.bottom / 2]
    : [outer.x + borders.left / 2, outer.x + outer.w - borders.right / 2];
  const [w, h] = isWide ? [0.7 * hole, 0.84 * hole] : [0.84 * hole, 0.7 * hole];

  context.fillStyle = 'rgba(245, 245, 240, 0.92)';
  context.beginPath();
  for (let i = 0; i < count; i++) {
    const along = ((i + 0.5) / count) * length;
    for (const side of across) {
      const x = isWide ? outer.x + along : side;
      const y = isWide ? side : outer.y + along;
      context.roundRect(x - w / 2, y - h / 2, w, h, 0.15 * hole);
    }
  }
  context.fill();
}

/** The side, place and length of each button, as shares of the phone's height. */
const BUTTONS = [
  { side: 1, from: 0.2, length: 0.1 },
  { side: -1, from: 0.17, length: 0.06 },
  { side: -1, from: 0.26, length: 0.08 },
];

/** For a wide picture, the phone lies on its side. */
export function paintPhone(context: Context, { frame, m, picture, outer }: Print): void {
  const long = Math.max(outer.w, outer.h);
  const short = Math.min(outer.w, outer.h);
  context.translate(outer.x + outer.w / 2, outer.y + outer.h / 2);
  if (outer.w > outer.h) context.rotate(-Math.PI / 2);

  const thick = 0.012 * m;
  context.fillStyle = frame.color;
  for (const { side, from, length } of BUTTONS)
    context.fillRect((side * (short + thick)) / 2 - thick / 2, (from - 0.5) * long, thick, length * long);

  context.strokeStyle = 'rgba(255, 255, 255, 0.22)';
  context.lineWidth = 0.008 * m;
  context.beginPath();
  context.roundRect(-short / 2, -long / 2, short, long, 0.14 * m);
  context.stroke();

  const [w, h] = [0.3 * m, 0.055 * m];
  const top = 0.025 * m - Math.max(picture.w, picture.h) / 2;
  context.fillStyle = '#000';
  context.beginPath();
  context.roundRect(-w / 2, top, w, h, h / 2);
  context.fill();
}
