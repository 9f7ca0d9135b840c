/** The media files that a film shows: each picture loaded once, and each video clip with a source of its own. */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { Asset, Clip } from '#shared/project.ts';
import type { Footage, Size } from '../clipLayer/kind.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { Recent } from '../gl/Recent.ts';
import { ElementSource } from './ElementSource.ts';
import { canCopyFrames, copyFrame, uploadCopy } from './frameCopies.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';
import { openFrameSource } from './openSource.ts';

type PictureFile = { image: HTMLImageElement | null; loading: Promise<void> | null };

type ClipVideo = {
  source: FrameSource | null;
  /** The timeline second that was asked for last, and when its frame will have come. */
  asked: number;
  coming: Promise<void>;
  /** The timeline second that `frame` belongs to. */
  t: number;
  frame: SourceFrame | null;
  /** Its pixels, where they are copied. */
  pixels: Uint8Array | null;
  /** The one that is on the GPU. */
  uploaded: SourceFrame | null;
};

/** How many picture files stay loaded. */
const PICTURES = 50;

export class FilmFiles {
  /** What the videos were read with. */
  readonly sourceKinds = new Set<FrameSource['kind'] | 'element-fallback'>();
  private readonly comp: Compositor;
  private readonly pictures = new Recent<PictureFile>(PICTURES, () => {});
  private readonly videos = new Map<string, ClipVideo>();

  private readonly copies: Promise<boolean>;

  constructor(comp: Compositor) {
    this.comp = comp;
    this.copies = canCopyFrames(comp).catch(() => false);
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
    const video = this.videos.get(clip.id) ?? this.newVideo(clip);
    if (video.asked !== t) {
      video.asked = t;
      video.coming = video.coming.then(() => this.bring(video, clip, asset, t));
    }
    if (video.t !== t) {
      awaited.push(video.coming);
      return null;
    }
    const { frame } = video;
    if (frame && (frame !== video.uploaded || !this.comp.hasTexture(clip.id))) {
      const { image, width, height } = frame;
      if (video.pixels) uploadCopy(this.comp, clip.id, video.pixels, width, height);
      else this.comp.upload(clip.id, image, width, height);
      video.uploaded = frame;
    }
    return frame;
  }

  private newVideo({ id }: Clip): ClipVideo {
    const none = { source: null, frame: null, pixels: null, uploaded: null };
    const video = { ...none, asked: Number.NaN, t: Number.NaN, coming: Promise.resolve() };
    this.videos.set(id, video);
    return video;
  }

  /** Never fails: a video that can't be read has no frame. */
  private async bring(video: ClipVideo, clip: Clip, asset: Asset, t: number): Promise<void> {
    const second = footageTime(clip, t);
    if (!video.source) {
      video.source = await openFrameSource(asset);
      this.sourceKinds.add(video.source.kind);
    }
    let frame = await video.source.frameAt(second).catch(() => null);
    if (!frame && video.source.kind === 'decoder') {
      video.source.close();
      video.source = await ElementSource.open(assetUrl(asset), asset.fps);
      this.sourceKinds.add('element-fallback');
      frame = await video.source.frameAt(second);
    }
    if (frame && frame !== video.frame) video.pixels = await this.copy(frame, video.pixels);
    video.frame = frame;
    video.t = t;
  }

  private async copy({ image }: SourceFrame, into: Uint8Array | null): Promise<Uint8Array | null> {
    return image instanceof VideoFrame && (await this.copies) ? copyFrame(image, into) : null;
  }

  /** Lets go of the videos of the clips that are done with. */
  release(done: (clipId: string) => boolean): void {
    for (const [id, video] of this.videos) {
      if (!done(id)) continue;
      this.videos.delete(id);
      video.coming.then(() => video.source?.close());
    }
  }
}

/** Null for a picture that can't be read. */
export async function loadImage({ path }: Asset): Promise<HTMLImageElement | null> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = mediaUrl(path);
  return image.decode().then(
    () => image,
    () => null,
  );
}
