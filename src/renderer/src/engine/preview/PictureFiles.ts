/** The picture files that clips show, each loaded once. */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Asset, Project } from '#shared/project.ts';

type PictureFile = { path: string; image: HTMLImageElement };

export class PictureFiles {
  private readonly byAsset = new Map<string, PictureFile>();
  private readonly onLoad: () => void;

  constructor(onLoad: () => void) {
    this.onLoad = onLoad;
  }

  /** Null until it has loaded. */
  get({ id, path }: Asset): HTMLImageElement | null {
    let file = this.byAsset.get(id);
    if (file?.path !== path) {
      file = { path, image: this.load(path) };
      this.byAsset.set(id, file);
    }
    return file.image.complete && file.image.naturalWidth > 0 ? file.image : null;
  }

  private load(path: string): HTMLImageElement {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = this.onLoad;
    image.src = mediaUrl(path);
    return image;
  }

  /** Lets go of the files that the project no longer has. */
  tidy({ assets }: Project): void {
    for (const id of this.byAsset.keys()) if (!(id in assets)) this.byAsset.delete(id);
  }
}
