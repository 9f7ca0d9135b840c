/** Loads the mattes of clips that show picture files, and uploads them. `preview/MatteFilms.ts` has those of videos. */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Clip } from '#shared/project.ts';
import type { CutFix } from '#shared/tracking/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import type { Mattes } from '../gl/selection.ts';
import { type ClipMatte, matteTextures } from './mattes.ts';
import { PaintedMatte } from './PaintedMatte.ts';
import { readPicture } from './PictureFiles.ts';

type Still = {
  loading: Promise<void> | null;
  failed: boolean;
  /** The decoded matte, until it is uploaded. */
  bitmap: ImageBitmap | null;
  /** The matte with hand corrections. Null without any. */
  painted: PaintedMatte | null;
  /** The strokes that are on the texture. */
  shownStrokes: readonly CutFix[] | null;
  /** Milliseconds of the window. */
  lastUsed: number;
};

/** How long an unused matte is kept, in milliseconds. */
const KEPT = 6000;

export class StillMattes {
  private readonly byKey = new Map<string, Still>();
  /** The clips that were shown in this frame, and in the one before. */
  private seen = new Set<string>();
  private seenBefore = new Set<string>();
  private readonly onLoad: () => void;

  constructor(onLoad = () => {}) {
    this.onLoad = onLoad;
  }

  /**
   * Uploads the clip's mattes. Returns null for a clip that has just begun and still waits for them, so that its
   * background never shows for a moment. A clip that was visible before goes on without the mattes that are still
   * loading.
   */
  show(comp: Compositor, { id }: Pick<Clip, 'id'>, mattes: readonly ClipMatte[]): Mattes | null {
    const ready = mattes.filter((matte) => this.upload(comp, matte));
    const isWaiting = mattes.some(({ key }) => this.byKey.get(key)?.loading);
    if (isWaiting && ready.length < mattes.length && !this.seenBefore.has(id)) return null;
    this.seen.add(id);
    return matteTextures(ready);
  }

  /** Loads the mattes that aren't loaded yet. Returns a promise for each. */
  load(comp: Compositor, mattes: readonly ClipMatte[]): Promise<void>[] {
    return mattes.flatMap((matte) => {
      this.upload(comp, matte);
      return this.byKey.get(matte.key)?.loading ?? [];
    });
  }

  /** Uploads a matte if it is loaded. Returns whether the GPU has it, though perhaps without the latest strokes. */
  private upload(comp: Compositor, { key, file, strokes }: ClipMatte): boolean {
    const still = this.byKey.get(key) ?? newStill();
    this.byKey.set(key, still);
    still.lastUsed = performance.now();
    const isThere = comp.hasTexture(key);
    if (isThere && still.shownStrokes === strokes) return true;
    if (still.bitmap && strokes.length > 0) {
      still.painted = new PaintedMatte(still.bitmap);
      still.bitmap = null;
    }
    const picture = strokes.length > 0 ? still.painted?.paint(strokes) : still.bitmap;
    if (!picture) {
      if (!still.loading && !still.failed) still.loading = this.decode(still, mediaUrl(file.path));
      return isThere;
    }
    comp.upload(key, picture, picture.width, picture.height);
    still.shownStrokes = strokes;
    if (strokes.length === 0) release(still);
    return true;
  }

  /** Whether a matte is still loading. */
  get isBehind(): boolean {
    return [...this.byKey.values()].some(({ loading }) => loading);
  }

  private async decode(still: Still, url: string): Promise<void> {
    const bitmap = await readPicture(url).catch(() => null);
    still.loading = null;
    still.failed = !bitmap;
    release(still);
    still.bitmap = bitmap;
    this.onLoad();
  }

  /**
   * Call it after each frame: releases the mattes that weren't used for a while. Returns the texture keys that stay.
   */
  tidy(): string[] {
    this.seenBefore = this.seen;
    this.seen = new Set();
    const now = performance.now();
    for (const [key, still] of this.byKey) {
      if (still.loading || now - still.lastUsed <= KEPT) continue;
      this.byKey.delete(key);
      release(still);
    }
    return [...this.byKey.keys()];
  }
}

function newStill(): Still {
  return { loading: null, failed: false, bitmap: null, painted: null, shownStrokes: null, lastUsed: 0 };
}

function release(still: Still): void {
  still.bitmap?.close();
  still.painted?.close();
  still.bitmap = null;
  still.painted = null;
}
