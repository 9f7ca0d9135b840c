/** Draws the marks of a lane that changes at random, in parts and whole. */

import { EASES } from '#shared/motion/easing.ts';
import '#window/state/testing.ts';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { newClip } from '#shared/project.ts';
import { pick, random } from '#window/state/anyAction.ts';
import { type KeyMarks, paintMarks } from '#window/ui/timeline/keys/marks.ts';

const WIDTH = 300;

function anyKey(): Keyframe {
  return { t: Math.round(random() * 300) / 30, v: 0, ease: pick(EASES) };
}

/** Takes some keyframes away, adds others, and picks some. */
function changed({ list, picked, ...rest }: KeyMarks): KeyMarks {
  const next = list.filter(() => random() < 0.9);
  const all = [...next, ...Array.from({ length: pick([1, 2, 3]) }, anyKey)].sort((a, b) => a.t - b.t);
  const apart = all.filter(({ t }, i) => t !== all[i + 1]?.t);
  return { ...rest, list: apart, picked: new Set(apart.filter((key) => picked.has(key) !== random() < 0.1)) };
}

function newCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  // The browser would go on in another way after some readings, and round edges differently.
  canvas.getContext('2d', { willReadFrequently: true });
  return canvas;
}

function pixels(canvas: HTMLCanvasElement): Uint8ClampedArray {
  return canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
}

/** Returns the largest difference of a pixel after each change. */
export function drawnInParts(count: number): number[] {
  document.documentElement.style.cssText = '--accent: #0ff; --key: #fa0; --line-strong: #555';
  const clip = newClip({ kind: 'video', name: 'Clip', trackId: '', start: 0, duration: 10 });
  let marks: KeyMarks = {
    clip,
    list: [anyKey()],
    picked: new Set(),
    from: 0,
    width: WIDTH,
    pps: 31.7,
    ratio: devicePixelRatio,
  };
  const [kept, fresh] = [newCanvas(), newCanvas()];
  paintMarks(kept, marks, null);
  return Array.from({ length: count }, () => {
    const before = marks;
    marks = changed(before);
    paintMarks(kept, marks, before);
    paintMarks(fresh, marks, null);
    const whole = pixels(fresh);
    return pixels(kept).reduce((most, value, i) => Math.max(most, Math.abs(value - whole[i]!)), 0);
  });
}
