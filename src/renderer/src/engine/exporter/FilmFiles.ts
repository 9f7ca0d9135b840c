/** The media files that a film shows: each picture loaded once, and each video clip with a source of its own. */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Asset, Clip } from '#shared/project.ts';
import type { Footage, Size } from '../clipLayer/kind.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { canCopyFrames } from '../gl/frameCopies.ts';
import { Recent } from '../gl/Recent.ts';
import { ClipVideo } from './ClipVideo.ts';
import type { ExportLog } from './ExportLog.ts';

type PictureFile = { image: HTMLImageElement | null; loading: Promise<void> | null };

/** How many picture files stay loaded. */
const PICTURES = 50;

export class FilmFiles {
  private readonly comp: Compositor;
  private readonly log: ExportLog;
  private readonly copies: Promise<boolean>;
  private readonly pictures = new Recent<PictureFile>(PICTURES, () => {});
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

  private image(asset: Asset, awaited: Promise<void>[]): HTMLImageElement | null {
    const file = this.pictures.get(asset.id) ?? this.loadPicture(asset);
    if (file.loading) awaited.push(file.loading);
    return file.image;
  }

  private loadPicture(asset: Asset): PictureFile {
    const file: PictureFile = { image: null, loading: null };
    file.loading = loadImage(asset).then((image) => {
      file.image = image;
      file.loading = null;
    });
    this.pictures.set(asset.id, file);
    return file;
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

/** Null for a picture that can't be read. */
async function loadImage({ path }: Asset): Promise<HTMLImageElement | null> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = mediaUrl(path);
  return image.decode().then(
    () => image,
    () => null,
  );
}
