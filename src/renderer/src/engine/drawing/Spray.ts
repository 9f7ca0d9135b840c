/** Paints a sprayed stroke. It keeps the dots that are painted, so that each frame only adds new ones. */

import type { StrokePoint } from '#shared/layers/drawing.ts';
import { newRandom, nextRandom, type Random } from '#shared/random.ts';
import type { Pixel, StrokePaint } from './brushes.ts';
import { emptyGrainImage, putGrain } from './grains.ts';

/** The number of dots for each quarter of the brush's width. */
const DENSITY = 40;

type PutDot = (x: number, y: number, side: number) => void;

export class Spray {
  private image?: ImageData;
  private look = '';
  private random: Random = newRandom(0);
  /** How many of the stroke's points are painted, and the last of them. */
  private count = 0;
  private last: StrokePoint | undefined;

  paint({ ctx, stroke, seed, points, pixels, w, box, frame }: StrokePaint): void {
    const look = [seed, stroke.color, w, frame.width, frame.height].join();
    if (!this.image || look !== this.look || points[this.count - 1] !== this.last) {
      this.image = emptyGrainImage(frame, stroke.color, this.image);
      this.random = newRandom(seed);
      this.count = 0;
    }
    this.look = look;
    // While the stroke is drawn, its last point lies between two of its own, and its dots aren't kept.
    const isWhole = points.at(-1) === stroke.points[points.length - 1];
    const past = isWhole ? points.length : points.length - 1;
    const { image } = this;
    const put: PutDot = (x, y, side) => putGrain(image, x, y, side);
    for (; this.count < past; this.count++) eachDot(pixels, this.count, w, this.random, put);
    this.last = points[past - 1];

    ctx.putImageData(image, -box[0], -box[1], ...box);
    if (!isWhole) eachDot(pixels, past, w, { ...this.random }, (x, y, side) => ctx.fillRect(x, y, side, side));
  }
}

/** Puts the dots on the way from the point before to point `i`. */
function eachDot(pixels: Pixel[], i: number, w: number, random: Random, put: PutDot): void {
  const to = pixels[i]!;
  const from = pixels[i - 1] ?? to;
  const step = Math.max(1, 0.25 * w);
  const length = Math.max(step, Math.hypot(to.x - from.x, to.y - from.y));
  for (let left = Math.round((length / step) * DENSITY); left > 0; left--) {
    const f = nextRandom(random);
    const angle = nextRandom(random) * 2 * Math.PI;
    const radius = 0.6 * w * Math.sqrt(-2 * Math.log(Math.max(1e-6, nextRandom(random))));
    const side = Math.max(0.8, w * (0.06 + nextRandom(random) * 0.08));
    const x = from.x + (to.x - from.x) * f + radius * Math.cos(angle);
    const y = from.y + (to.y - from.y) * f + radius * Math.sin(angle);
    put(x, y, side);
  }
}
