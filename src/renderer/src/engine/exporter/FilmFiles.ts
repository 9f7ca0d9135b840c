/**
 * The media files of an export, as `FilmRenderer` draws them: each picture is loaded once, and each video clip has a
 * `ClipVideo` of its own. In the viewer, `preview/MediaElements.ts` has this role.
 */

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
 * When a clip continues the footage of the one before it, it can take over its decoder, which then decodes what was cut
 * out between them. This is the longest such gap, in seconds. The export waits meanwhile; with a GPU it is faster to
 * open another decoder ahead of time.
 */
const GAP = { withoutGpu: 1, withGpu: 0.1 };

export class FilmFiles {
  private readonly comp: Compositor;
  private readonly log: ExportLog;
  private readonly copies: Promise<boolean>;
  private readonly pictures = new PictureFiles();
  /** Smaller copies of pictures, for cards and logos. */
  private readonly cards = new PictureFiles(undefined, true);
  private readonly stills = new StillMattes();
  private readonly videos = new Map<string, ClipVideo>();

  constructor(comp: Compositor, log: ExportLog) {
    this.comp = comp;
    this.log = log;
    this.copies = canCopyFrames(comp);
  }

  /**
   * The footage as layers ask for it. What isn't here yet is loaded, and its promise is added to `awaited`. `isAhead`
   * is for clips that haven't begun.
   */
  footage(awaited: Promise<void>[], isAhead = false): Footage {
    return {
      image: (asset) => this.image(this.pictures, asset, awaited),
      cardImage: (asset) => this.image(this.cards, asset, awaited),
      video: (clip, asset, t, mattes) => {
        const video = this.videos.get(clip.id) ?? this.newVideo(clip, asset, mattes);
        // It takes over the decoders of the clip before it, which still needs them.
        if (isAhead && video.previous) return null;
        const loading = video.load(clip, t);
        if (!loading) return video.show(this.comp);
        awaited.push(loading);
        return null;
      },
      stills: (clip, mattes) => {
        awaited.push(...this.stills.load(this.comp, mattes));
        return this.stills.show(this.comp, clip, mattes);
      },
    };
  }

  private image(files: PictureFiles, asset: Asset, awaited: Promise<void>[]): Size | null {
    const { loading } = files.load(this.comp, asset);
    if (loading) awaited.push(loading);
    return files.show(this.comp, asset);
  }

  private newVideo(clip: Clip, asset: Asset, mattes: ClipMatte[]): ClipVideo {
    const gap = this.comp.gpu.isSoftware ? GAP.withoutGpu : GAP.withGpu;
    const before = [...this.videos.values()].find((video) => video.canHandOverTo(clip, asset, mattes, gap)) ?? null;
    const video = new ClipVideo(clip, asset, mattes, before, this.copies, this.log);
    this.videos.set(clip.id, video);
    return video;
  }

  /** Releases the videos of the clips for which `done` returns true. */
  release(done: (clip: Clip) => boolean): void {
    this.stills.tidy();
    for (const [id, video] of this.videos) {
      if (!done(video.clip)) continue;
      this.videos.delete(id);
      video.close();
    }
  }
}
