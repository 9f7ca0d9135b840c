/** The size and the rate of the film's frames. */

import type { Size } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import { setProjectFormat } from '#window/state/store.ts';
import { entry, fail, has, numOr, project, type Tools } from '../tool.ts';

const ASPECTS: Readonly<Record<string, readonly [w: number, h: number]>> = {
  '9:16': [9, 16],
  '16:9': [16, 9],
  '1:1': [1, 1],
  '4:5': [4, 5],
};

const SIDE = { least: 16, most: 8192 };
const MOST_FPS = 120;

/** An aspect keeps the frame's shorter side. */
function sizeFor(aspect: unknown): Size {
  const { width, height } = project();
  if (typeof aspect !== 'string') return { width, height };
  const [w, h] = entry(ASPECTS, aspect) ?? fail(`no aspect ${aspect}`);
  const unit = Math.min(width, height) / Math.min(w, h);
  return { width: Math.round(w * unit), height: Math.round(h * unit) };
}

function isPossible(side: number): boolean {
  return side >= SIDE.least && side <= SIDE.most;
}

export const FORMAT = {
  set_project(args, call) {
    const size = sizeFor(args.aspect);
    const [w, h] = [numOr(args.width, size.width), numOr(args.height, size.height)];
    if (!isPossible(w) || !isPossible(h)) fail('size out of range');
    const rate = has(args.fps) ? clamp(Math.round(args.fps), 1, MOST_FPS) : undefined;
    call.change(() => setProjectFormat(w, h, rate));
    const { width, height, fps } = project();
    return { result: { width, height, fps }, line: `frame ${width}×${height} at ${fps} fps` };
  },
} satisfies Tools;
