/** The media files that a film shows: each picture loaded once, and each video clip with a source of its own. */

import type { Size } from '#shared/geometry.ts';
import type { Asset, Clip } from '#shared/project.ts';
import type { Footage } from '../clipLayer/kind.ts';
import type { ClipMatte } from '../clipLayer/mattes.ts';
import { PictureFiles } from '../clipLayer/PictureFiles.ts';
import { StillMattes } from '../clipLayer/StillMattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { canCopyFrames } from '../gl/frameCopies.ts';
import { ClipVideo } from './ClipVideo.ts';
import type { ExportLog } from './ExportLog.ts';

/**
 * A clip goes on with the decoder of the one before it when at most so many seconds of footage were cut out between
 * them. The film waits while these are decoded; with a GPU there is time to open another decoder ahead instead.
 */
const GAP = { withoutGpu: 1, withGpu: 0.1 };

export class FilmFiles {
  private readonly comp: Compositor;
  private readonly log: ExportLog;
  private readonly copies: Promise<boolean>;
  private readonly pictures = new PictureFiles();
  private readonly cards = new PictureFiles(undefined, true);
  private readonly stills = new StillMattes();
  private readonly videos = new Map<string, ClipVideo>();

  constructor(comp: Compositor, log: ExportLog) {
    this.comp = comp;
    this.log = log;
    this.copies = canCopyFrames(comp);
  }

  /** Loads what isn't there yet, and adds what is still loading to `awaited`. `isAhead` is for clips that come on soon. */
  footage(awaited: Promise<void>[], isAhead = false): Footage {
    return {
      image: (asset) => this.image(this.pictures, asset, awaited),
      cardImage: (asset) => this.image(this.cards, asset, awaited),
      video: (clip, asset, t, mattes) => {
        const video = this.videos.get(clip.id) ?? this.newVideo(clip, asset, mattes);
        // It has to wait for the decoders of the clip before it.
        if (isAhead && video.before) return null;
        const coming = video.ask(clip, t);
        if (!coming) return video.show(this.comp);
        awaited.push(coming);
        return null;
      },
      stills: (clip, mattes) => {
        awaited.push(...this.stills.load(this.comp, mattes));
        return this.stills.show(this.comp, clip, mattes);
      },
    };
  }

  private image(files: PictureFiles, asset: Asset, awaited: Promise<void>[]): Size | null {
    const { coming } = files.load(this.comp, asset);
    if (coming) awaited.push(coming);
    return files.show(this.comp, asset);
  }

  private newVideo(clip: Clip, asset: Asset, mattes: ClipMatte[]): ClipVideo {
    const gap = this.comp.gpu.isSoftware ? GAP.withoutGpu : GAP.withGpu;
    const before = [...this.videos.values()].find((video) => video.leadsTo(clip, asset, mattes, gap)) ?? null;
    const video = new ClipVideo(clip, asset, mattes, before, this.copies, this.log);
    this.videos.set(clip.id, video);
    return video;
  }

  /** Releases the videos of the clips that are done with. */
  release(done: (clip: Clip) => boolean): void {
    this.stills.tidy();
    for (const [id, video] of this.videos) {
      if (!done(video.clip)) continue;
      this.videos.delete(id);
      video.close();
    }
  }
}
