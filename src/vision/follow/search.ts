/** Searches a whole picture for a lost subject, by comparing it with every place (template matching). */

import type { PixelPoint } from './points.ts';
import { onLevel, type Pyramid } from './pyramid.ts';

export type MarkedBox = { x: number; y: number; w: number; h: number };

/** A frame, and where the subject is in it, in pixels. */
export type Sight = { picture: Pyramid; box: MarkedBox };

/** The search uses the smallest picture of the pyramid in which the box's shorter side still has so many pixels. */
const LEAST_SIDE = 8;

/** Returns the middle of the place that looks most like the subject. It may be something else. */
export function findBestMatch({ picture, box }: Sight, next: Pyramid): PixelPoint {
  const fits = (level: number) => Math.min(box.w, box.h) / 2 ** level >= LEAST_SIDE;
  const level = next.findLastIndex((_, level) => level === 0 || fits(level));
  const { pixels, width, height } = next[level]!;
  const w = Math.min(width, Math.max(3, Math.round(box.w / 2 ** level)));
  const h = Math.min(height, Math.max(3, Math.round(box.h / 2 ** level)));
  const wanted = normalisedPatch(patchAround(picture[level]!, onLevel(box.x, level), onLevel(box.y, level), w, h));

  let best = -1;
  let place = { x: 0, y: 0 };
  for (let y = 0; y <= height - h; y++) {
    for (let x = 0; x <= width - w; x++) {
      let [sum, square, common] = [0, 0, 0];
      for (let row = 0, i = 0; row < h; row++) {
        for (let at = (y + row) * width + x, end = at + w; at < end; at++, i++) {
          const value = pixels[at]!;
          sum += value;
          square += value * value;
          common += value * wanted[i]!;
        }
      }
      const likeness = common / Math.sqrt(Math.max(1, square - (sum * sum) / wanted.length));
      if (likeness <= best) continue;
      best = likeness;
      place = { x, y };
    }
  }
  const inPicture = (at: number) => (at + 0.5) * 2 ** level - 0.5;
  return [inPicture(place.x + (w - 1) / 2), inPicture(place.y + (h - 1) / 2)];
}

function patchAround({ pixels, width, height }: Pyramid[number], x: number, y: number, w: number, h: number): number[] {
  const left = Math.round(x - (w - 1) / 2);
  const top = Math.round(y - (h - 1) / 2);
  const inside = (place: number, length: number) => Math.min(length - 1, Math.max(0, place));
  return Array.from({ length: w * h }, (_, i) => {
    const row = inside(top + Math.floor(i / w), height);
    return pixels[row * width + inside(left + (i % w), width)]!;
  });
}

/** Removes the mean luma and the contrast, so that patches can be compared in other light. */
function normalisedPatch(patch: number[]): number[] {
  const mean = patch.reduce((sum, value) => sum + value, 0) / patch.length;
  const size = Math.hypot(...patch.map((value) => value - mean)) || 1;
  return patch.map((value) => (value - mean) / size);
}
