/** The size and the rate of the film's frames. */

import type { Size } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import { setProjectFormat } from '#window/state/store.ts';
import { type Args, entry, fail, has, numOr, project, type Tools } from '../tool.ts';

const ASPECTS: Readonly<Record<string, readonly [w: number, h: number]>> = {
  '9:16': [9, 16],
  '16:9': [16, 9],
  '1:1': [1, 1],
  '4:5': [4, 5],
};

const SIDE = { least: 16, most: 8192 };
const MOST_FPS = 120;

/**
 * The frame size that is asked for. An aspect alone keeps the frame's shorter side; with one side given, the other
 * follows.
 */
function sizeFor({ aspect, width, height }: Args): Size {
  const now = project();
  const size = { width: numOr(width, now.width), height: numOr(height, now.height) };
  if (typeof aspect !== 'string') return size;
  const [w, h] = entry(ASPECTS, aspect) ?? fail(`no aspect ${aspect}`);
  if (has(width) && has(height)) {
    const isSo = Math.abs(width * h - height * w) <= Math.max(w, h);
    return isSo ? size : fail(`${width}×${height} is not ${aspect}: leave out the aspect or one side`);
  }
  let unit = Math.min(now.width, now.height) / Math.min(w, h);
  if (has(width)) unit = width / w;
  if (has(height)) unit = height / h;
  return { width: Math.round(w * unit), height: Math.round(h * unit) };
}

function isPossible(side: number): boolean {
  return side >= SIDE.least && side <= SIDE.most;
}

export const FORMAT_TOOLS = {
  set_project(args, call) {
    const size = sizeFor(args);
    if (!isPossible(size.width) || !isPossible(size.height)) fail('size out of range');
    const rate = has(args.fps) ? clamp(Math.round(args.fps), 1, MOST_FPS) : undefined;
    call.change(() => setProjectFormat(size.width, size.height, rate));
    const { width, height, fps } = project();
    return { result: { width, height, fps }, line: `frame ${width}×${height} at ${fps} fps` };
  },
} satisfies Tools;
