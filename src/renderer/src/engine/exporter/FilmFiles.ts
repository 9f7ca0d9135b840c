/** The media files that a film shows: each picture loaded once, and each video clip with a source of its own. */

import type { Asset, Clip } from '#shared/project.ts';
import type { Footage, Size } from '../clipLayer/kind.ts';
import { PictureFiles } from '../clipLayer/PictureFiles.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { canCopyFrames } from '../gl/frameCopies.ts';
import { ClipVideo } from './ClipVideo.ts';
import type { ExportLog } from './ExportLog.ts';

export class FilmFiles {
  private readonly comp: Compositor;
  private readonly log: ExportLog;
  private readonly copies: Promise<boolean>;
  private readonly pictures = new PictureFiles();
  private readonly videos = new Map<string, ClipVideo>();

  constructor(comp: Compositor, log: ExportLog) {
    this.comp = comp;
    this.log = log;
    this.copies = canCopyFrames(comp);
  }

  /** Sends for what isn't there yet, and adds its coming to `awaited`. */
  footage(awaited: Promise<void>[]): Footage {
    return {
      image: (asset) => this.image(asset, awaited),
      video: (clip, asset, t) => this.video(clip, asset, t, awaited),
    };
  }

  private image(asset: Asset, awaited: Promise<void>[]): Size | null {
    const { coming } = this.pictures.load(this.comp, asset);
    if (coming) awaited.push(coming);
    return this.pictures.show(this.comp, asset);
  }

  private video(clip: Clip, asset: Asset, t: number, awaited: Promise<void>[]): Size | null {
    const video = this.videos.get(clip.id) ?? new ClipVideo(clip, asset, this.copies, this.log);
    this.videos.set(clip.id, video);
    const coming = video.ask(t);
    if (!coming) return video.show(this.comp);
    awaited.push(coming);
    return null;
  }

  /** Lets go of the videos of the clips that are done with. */
  release(done: (clipId: string) => boolean): void {
    for (const [id, video] of this.videos) {
      if (!done(id)) continue;
      this.videos.delete(id);
      video.close();
    }
  }
}
