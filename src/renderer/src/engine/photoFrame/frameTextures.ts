/**
 * Uploads photo frames. They are painted again only when their look or size has changed. `frame/photoFrame.ts` draws
 * them.
 */

import type { Clip } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { type FrameCanvases, frameCanvases, paintFrame } from './paintFrame.ts';

type FrameTextures = { back: string; front: string; width: number; height: number };
type Painted = FrameTextures & { signature: string };

/** The uploaded frames of each compositor, by clip id. */
const painted = new WeakMap<Compositor, Map<string, Painted>>();

/** All frames are painted on the same two canvases, to save memory. */
let canvases: FrameCanvases | null = null;

/**
 * Returns the texture keys and the size of the frame around a clip's picture of w × h pixels. Paints it if necessary.
 */
export function frameTextures(
  comp: Compositor,
  { id, frame }: Clip,
  w: number,
  h: number,
  keep: Set<string>,
): FrameTextures | null {
  if (!frame || w < 2 || h < 2) return null;
  const back = `frame:${id}:back`;
  const front = `frame:${id}:front`;
  keep.add(back).add(front);

  const known = painted.get(comp) ?? new Map<string, Painted>();
  painted.set(comp, known);
  const signature = JSON.stringify([frame.style, frame.caption, frame.color, Math.round(w), Math.round(h)]);
  const before = known.get(id);
  if (before?.signature === signature && comp.hasTexture(back) && comp.hasTexture(front)) return before;

  canvases ??= frameCanvases();
  const size = paintFrame(canvases, frame, w, h);
  comp.upload(back, canvases.back, canvases.back.width, canvases.back.height, true);
  comp.upload(front, canvases.front, canvases.front.width, canvases.front.height, true);
  const made = { signature, back, front, ...size };
  known.set(id, made);
  return made;
}
