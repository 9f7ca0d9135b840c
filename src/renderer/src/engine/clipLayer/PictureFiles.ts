/**
 * Loads the picture files that clips show, and uploads them. The browser decodes them in the background. A decoded
 * picture is kept only until it is uploaded, since all pictures of a project can need more memory than there is.
 */

import type { Size } from '#shared/geometry.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';

type PictureFile = {
  url: string;
  /** Null until it has loaded once, and for files that can't be read. */
  size: Size | null;
  /** The decoded picture, until it is uploaded. */
  bitmap: ImageBitmap | null;
  loading: Promise<void> | null;
};

/** The texture key of a picture, which all clips of the file share. */
export function pictureKey({ id }: Pick<Asset, 'id'>): string {
  return `img:${id}`;
}

/** The texture key of the smaller copy that cards show. */
export function cardImageKey({ id }: Pick<Asset, 'id'>): string {
  return `car:${id}`;
}

/** The longest side of a picture on a card, in pixels. */
const CARD_SIDE = 1280;

/** Pictures that were shown lately stay on the GPU up to this many pixels, in case the playhead comes back. */
const KEPT = 48e6;

export class PictureFiles {
  private readonly files = new Map<string, PictureFile>();
  /** The files that were used since the last `tidy`. */
  private readonly requested = new Set<PictureFile>();
  private readonly onLoad: () => void;
  private readonly onCards: boolean;

  constructor(onLoad = () => {}, onCards = false) {
    this.onLoad = onLoad;
    this.onCards = onCards;
  }

  private keyOf(asset: Pick<Asset, 'id'>): string {
    return this.onCards ? cardImageKey(asset) : pictureKey(asset);
  }

  /**
   * Uploads the picture under its key, and returns its size. Returns null while it is loading, and loads it if
   * necessary.
   */
  show(comp: Compositor, asset: Asset): Size | null {
    const file = this.load(comp, asset);
    const { bitmap, size } = file;
    if (bitmap) {
      comp.upload(this.keyOf(asset), bitmap, bitmap.width, bitmap.height, true);
      bitmap.close();
      file.bitmap = null;
    }
    return file.loading ? null : size;
  }

  /** Loads the picture, unless it is loaded or on the GPU already. */
  load(comp: Compositor, asset: Asset): PictureFile {
    const url = assetUrl(asset);
    const known = this.files.get(asset.id);
    const file = known?.url === url ? known : { url, size: null, bitmap: null, loading: null };
    const isNew = file !== known;
    const isGone = file.size && !file.bitmap && !comp.hasTexture(this.keyOf(asset));
    if (isNew || (isGone && !file.loading)) file.loading = this.decode(asset.id, file);
    // The file that was used last is at the end of the map.
    this.files.delete(asset.id);
    this.files.set(asset.id, file);
    this.requested.add(file);
    return file;
  }

  /** Whether a picture is still loading. */
  get isBehind(): boolean {
    return [...this.files.values()].some(({ loading }) => loading);
  }

  private async decode(id: string, file: PictureFile): Promise<void> {
    const read = this.onCards ? readCardPicture : readPicture;
    const bitmap = await read(file.url).catch(() => null);
    file.loading = null;
    file.size = bitmap && { width: bitmap.width, height: bitmap.height };
    if (this.files.get(id) === file) file.bitmap = bitmap;
    else bitmap?.close();
    this.onLoad();
  }

  /**
   * Call it after each frame: releases the files that weren't used, except for the latest ones. Returns the texture
   * keys that stay.
   */
  tidy(): string[] {
    const stay: string[] = [];
    let room = KEPT;
    for (const [id, file] of [...this.files].reverse()) {
      if (file.size) room -= file.size.width * file.size.height;
      if (this.requested.has(file) || (file.size && room >= 0)) stay.push(this.keyOf({ id }));
      else {
        this.files.delete(id);
        file.bitmap?.close();
      }
    }
    this.requested.clear();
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
