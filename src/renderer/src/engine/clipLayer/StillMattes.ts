/** The mattes of clips that show picture files. A matte is decoded when it is needed, and let go once the GPU has it. */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Clip } from '#shared/project.ts';
import type { CutFix } from '#shared/tracking/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import type { Mattes } from '../gl/selection.ts';
import { type ClipMatte, matteTextures } from './mattes.ts';
import { PaintedMatte } from './PaintedMatte.ts';
import { readPicture } from './PictureFiles.ts';

type Still = {
  coming: Promise<void> | null;
  failed: boolean;
  /** What the GPU hasn't got yet. */
  bitmap: ImageBitmap | null;
  /** Kept as long as there are strokes. */
  painted: PaintedMatte | null;
  /** The strokes that are on the texture. */
  shown: readonly CutFix[] | null;
  /** Milliseconds of the window. */
  lastUsed: number;
};

/** How long a matte is kept that nothing uses, in milliseconds. */
const KEPT = 6000;

export class StillMattes {
  private readonly byKey = new Map<string, Still>();
  /** The clips that were asked for since the last `tidy`, and before it. */
  private seen = new Set<string>();
  private seenBefore = new Set<string>();
  private readonly onLoad: () => void;

  constructor(onLoad = () => {}) {
    this.onLoad = onLoad;
  }

  /**
   * Uploads the clip's mattes. A clip that comes on waits for them, and so is never seen with its background; one that
   * is seen already goes on without: its result lacks what isn't there.
   */
  show(comp: Compositor, { id }: Pick<Clip, 'id'>, mattes: readonly ClipMatte[]): Mattes | null {
    const ready = mattes.filter((matte) => this.upload(comp, matte));
    const isWaiting = mattes.some(({ key }) => this.byKey.get(key)?.coming);
    if (isWaiting && ready.length < mattes.length && !this.seenBefore.has(id)) return null;
    this.seen.add(id);
    return matteTextures(ready);
  }

  /** Loads those that aren't here; the promises settle when they are. */
  load(comp: Compositor, mattes: readonly ClipMatte[]): Promise<void>[] {
    return mattes.flatMap((matte) => {
      this.upload(comp, matte);
      return this.byKey.get(matte.key)?.coming ?? [];
    });
  }

  /** Returns whether the matte is on the GPU, if perhaps without the newest strokes. */
  private upload(comp: Compositor, { key, file, strokes }: ClipMatte): boolean {
    const still = this.byKey.get(key) ?? newStill();
    this.byKey.set(key, still);
    still.lastUsed = performance.now();
    const isThere = comp.hasTexture(key);
    if (isThere && still.shown === strokes) return true;
    if (still.bitmap && strokes.length > 0) {
      still.painted = new PaintedMatte(still.bitmap);
      still.bitmap = null;
    }
    const picture = strokes.length > 0 ? still.painted?.paint(strokes) : still.bitmap;
    if (!picture) {
      if (!still.coming && !still.failed) still.coming = this.decode(still, mediaUrl(file.path));
      return isThere;
    }
    comp.upload(key, picture, picture.width, picture.height);
    still.shown = strokes;
    if (strokes.length === 0) release(still);
    return true;
  }

  /** Whether a matte is still on its way. */
  get isBehind(): boolean {
    return [...this.byKey.values()].some(({ coming }) => coming);
  }

  private async decode(still: Still, url: string): Promise<void> {
    const bitmap = await readPicture(url).catch(() => null);
    still.coming = null;
    still.failed = !bitmap;
    release(still);
    still.bitmap = bitmap;
    this.onLoad();
  }

  /** After a frame: releases what nothing has used for a while. Returns the texture keys of all that stay. */
  tidy(): string[] {
    this.seenBefore = this.seen;
    this.seen = new Set();
    const now = performance.now();
    for (const [key, still] of this.byKey) {
      if (still.coming || now - still.lastUsed <= KEPT) continue;
      this.byKey.delete(key);
      release(still);
    }
    return [...this.byKey.keys()];
  }
}

function newStill(): Still {
  return { coming: null, failed: false, bitmap: null, painted: null, shown: null, lastUsed: 0 };
}

function release(still: Still): void {
  still.bitmap?.close();
  still.painted?.close();
  still.bitmap = null;
  still.painted = null;
}
