/** What the tests of whole frames draw with, in the page. */

import type { Asset, Clip, Project } from '#shared/project.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { clipLayer } from '#window/engine/clipLayer/kinds.ts';
import { cardImageKey, pictureKey } from '#window/engine/clipLayer/PictureFiles.ts';
import { drawFrame } from '#window/engine/frame/drawFrame.ts';
import type { FrameOptions } from '#window/engine/frame/frame.ts';
import type { Compositor } from '#window/engine/gl/Compositor.ts';
import { picture } from './kit.ts';

export { loadTrack } from '#window/engine/loaded/tracks.ts';
export { ringShape } from '#window/engine/ring/RingCanvas.ts';
export { beginFrame, frameColors, HEIGHT, readSmall, transparentFrame, WIDTH } from './kit.ts';

const cache = new Map<string, object>();

/** Shows a project at timeline second `t` as the program does. Media items are filled with the colour of their name. */
export function showProject(comp: Compositor, project: Project, t = 0, options?: FrameOptions): void {
  const fill = (key: string, { id, width, height }: Asset) => {
    picture(comp, key, id, width, height);
    return { width, height };
  };
  const footage = {
    image: (asset: Asset) => fill(pictureKey(asset), asset),
    cardImage: (asset: Asset) => fill(cardImageKey(asset), asset),
    video: (clip: Clip, asset: Asset) => fill(clip.id, asset),
    stills: () => ({}),
  };
  const sources = { comp, t, footage, cache, keep: new Set<string>() };
  drawFrame(comp, flatten(project), t, (clip, view) => clipLayer(sources, view, clip), sources.keep, options);
  comp.releaseExcept(sources.keep);
}
