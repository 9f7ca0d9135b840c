/**
 * The picture files that clips show. Each is decoded beside the window's own work, and kept only until the GPU has it:
 * all the pictures of a project may take more memory than there is.
 */

import type { Size } from '#shared/geometry.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';

type PictureFile = {
  url: string;
  /** Null until it has loaded once, and for what can't be read. */
  size: Size | null;
  /** What the GPU hasn't got yet. */
  bitmap: ImageBitmap | null;
  coming: Promise<void> | null;
};

/** Every clip of a file shows the same texture. */
export function pictureKey({ id }: Pick<Asset, 'id'>): string {
  return `img:${id}`;
}

/** The same for cards, on which pictures are made smaller. */
export function cardImageKey({ id }: Pick<Asset, 'id'>): string {
  return `car:${id}`;
}

/** The longest side of a picture on a card, in pixels. */
const CARD_SIDE = 1280;

/** Pixels of the pictures that stay for a playhead that comes back to them. */
const KEPT = 48e6;

export class PictureFiles {
  private readonly files = new Map<string, PictureFile>();
  /** Those that were asked for since the last `tidy`. */
  private readonly wanted = new Set<PictureFile>();
  private readonly onLoad: () => void;
  private readonly onCards: boolean;

  constructor(onLoad = () => {}, onCards = false) {
    this.onLoad = onLoad;
    this.onCards = onCards;
  }

  private keyOf(asset: Pick<Asset, 'id'>): string {
    return this.onCards ? cardImageKey(asset) : pictureKey(asset);
  }

  /** Uploads the picture under its key, and returns its own size; null while it isn't loaded. */
  show(comp: Compositor, asset: Asset): Size | null {
    const file = this.load(comp, asset);
    const { bitmap, size } = file;
    if (bitmap) {
      comp.upload(this.keyOf(asset), bitmap, bitmap.width, bitmap.height, true);
      bitmap.close();
      file.bitmap = null;
    }
    return file.coming ? null : size;
  }

  /** Loads the picture unless it is here, or on the GPU. */
  load(comp: Compositor, asset: Asset): PictureFile {
    const url = assetUrl(asset);
    const known = this.files.get(asset.id);
    const file = known?.url === url ? known : { url, size: null, bitmap: null, coming: null };
    const isNew = file !== known;
    const isGone = file.size && !file.bitmap && !comp.hasTexture(this.keyOf(asset));
    if (isNew || (isGone && !file.coming)) file.coming = this.decode(asset.id, file);
    // The one asked for last is at the end.
    this.files.delete(asset.id);
    this.files.set(asset.id, file);
    this.wanted.add(file);
    return file;
  }

  /** Whether a picture is still on its way. */
  get isBehind(): boolean {
    return [...this.files.values()].some(({ coming }) => coming);
  }

  private async decode(id: string, file: PictureFile): Promise<void> {
    const read = this.onCards ? readCardPicture : readPicture;
    const bitmap = await read(file.url).catch(() => null);
    file.coming = null;
    file.size = bitmap && { width: bitmap.width, height: bitmap.height };
    if (this.files.get(id) === file) file.bitmap = bitmap;
    else bitmap?.close();
    this.onLoad();
  }

  /**
   * Releases the files that no frame has asked for since the last time, but for a few that were shown last. Returns the
   * texture keys of all that stay.
   */
  tidy(): string[] {
    const stay: string[] = [];
    let room = KEPT;
    for (const [id, file] of [...this.files].reverse()) {
      if (file.size) room -= file.size.width * file.size.height;
      if (this.wanted.has(file) || (file.size && room >= 0)) stay.push(this.keyOf({ id }));
      else {
        this.files.delete(id);
        file.bitmap?.close();
      }
    }
    this.wanted.clear();
    return stay;
  }
}

export async function readPicture(url: string): Promise<ImageBitmap> {
  const answer = await fetch(url);
  return createImageBitmap(await answer.blob());
}

async function readCardPicture(url: string): Promise<ImageBitmap> {
  const whole = await readPicture(url);
  const { width, height } = whole;
  const shrink = CARD_SIDE / Math.max(width, height);
  if (shrink >= 1) return whole;
  const [resizeWidth, resizeHeight] = [width, height].map((side) => Math.max(1, Math.round(side * shrink)));
  const small = await createImageBitmap(whole, { resizeWidth, resizeHeight, resizeQuality: 'high' });
  whole.close();
  return small;
}
