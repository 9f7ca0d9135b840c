/** What the tests of whole frames draw with, in the page. */

import { flatten } from '#shared/nest.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import { clipLayer } from '#window/engine/clipLayer/kinds.ts';
import { drawFrame } from '#window/engine/frame/drawFrame.ts';
import type { FrameOptions } from '#window/engine/frame/frame.ts';
import type { Compositor } from '#window/engine/gl/Compositor.ts';
import { picture } from './kit.ts';

export { begun, HEIGHT, readSmall, seenThrough, shown, WIDTH } from './kit.ts';

/** Every media item is filled with the colour that it is named after. */
const images = new Map<string, HTMLImageElement>();

async function load({ id, width, height }: Asset): Promise<void> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = id;
  context.fillRect(0, 0, width, height);
  const image = new Image();
  image.src = URL.createObjectURL(await canvas.convertToBlob());
  await image.decode();
  images.set(id, image);
}

const cache = new Map<string, object>();

/** Shows a project at timeline second `t` as the program does. */
export async function show(comp: Compositor, project: Project, t = 0, options?: FrameOptions): Promise<void> {
  await Promise.all(Object.values(project.assets).map((asset) => images.has(asset.id) || load(asset)));
  const footage = {
    image: ({ id }: Asset) => images.get(id) ?? null,
    video: (clip: Clip, { id, width, height }: Asset) => {
      picture(comp, clip.id, id, width, height);
      return { width, height };
    },
  };
  const sources = { comp, t, footage, cache, keep: new Set<string>() };
  drawFrame(comp, flatten(project), t, (clip, view) => clipLayer(sources, view, clip), options);
  comp.releaseExcept(sources.keep);
}
