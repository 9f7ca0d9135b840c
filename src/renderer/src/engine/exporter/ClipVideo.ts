/**
 * The video of one clip in an export: its current frame, and that frame's mattes, each a `FrameTexture`. `FilmFiles`
 * keeps one for each video clip.
 */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { matteSecond } from '#shared/tracking/neededMattes.ts';
import type { UploadedPicture } from '../clipLayer/kind.ts';
import { type ClipMatte, matteTextures } from '../clipLayer/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { footageSecond, playerTime } from '../playerTime.ts';
import type { ExportLog } from './ExportLog.ts';
import { FrameTexture } from './FrameTexture.ts';
import { ownFile } from './openFrameSource.ts';

/** `covers` is true while the matte has a frame for the current picture. */
type MatteVideo = ClipMatte & { texture: FrameTexture; covers: boolean };

/** Times this close together, in seconds, count as the same. */
const ROUNDING = 1e-6;

export class ClipVideo {
  /** The clip of the last request. A video on a card plays in a loop, and each round is another clip. */
  clip: Clip;
  private readonly asset: Asset;
  private readonly picture: FrameTexture;
  private readonly mattes: MatteVideo[];
  /** The video of the clip before, whose decoders this one takes over when its own clip begins. */
  previous: ClipVideo | null;
  private isFollowed = false;
  /** The timeline second of the last request, and the promise that its frame is loaded. */
  private requestedTime = Number.NaN;
  private loading = Promise.resolve();
  /** The timeline second whose frame is loaded. */
  private loadedTime = Number.NaN;

  constructor(
    clip: Clip,
    asset: Asset,
    mattes: ClipMatte[],
    before: ClipVideo | null,
    copies: Promise<boolean>,
    log: ExportLog,
  ) {
    this.clip = clip;
    this.asset = asset;
    this.previous = before;
    if (before) before.isFollowed = true;
    this.picture = new FrameTexture(assetUrl(asset), clip.id, copies, log, ownFile(asset));
    this.mattes = mattes.map((matte) => {
      const texture = new FrameTexture(mediaUrl(matte.file.path), matte.key, copies, log);
      return { ...matte, texture, covers: false };
    });
  }

  /**
   * Whether a clip can take over the decoders. It has to follow this one directly and to need the same files, and its
   * footage has to begin at most `gap` seconds after the end of this one's.
   */
  canHandOverTo(clip: Clip, asset: Asset, mattes: ClipMatte[], gap: number): boolean {
    const end = clipEnd(this.clip);
    if (this.isFollowed || asset.id !== this.asset.id || Math.abs(clip.start - end) > ROUNDING) return false;
    if (!mattes.every(({ file }) => this.matteOf(file.path))) return false;
    const left = footageTime(clip, clip.start) - footageTime(this.clip, end);
    return left > -ROUNDING && left < gap + ROUNDING;
  }

  /** Loads the frame at timeline second `t`. Returns a promise of it, or null once it is there. */
  load(clip: Clip, t: number): Promise<void> | null {
    if (this.requestedTime !== t) {
      this.requestedTime = t;
      this.clip = clip;
      if (this.previous) this.takeOverDecoders(this.previous, t);
      this.loading = this.loading.then(() => this.loadFrame(clip, t));
    }
    return this.loadedTime === t ? null : this.loading;
  }

  private takeOverDecoders(before: ClipVideo, t: number): void {
    this.previous = null;
    // It is still on screen, and needs its decoders itself.
    if (before.requestedTime >= t) return;
    this.loading = before.loading.then(() => {
      this.picture.takeOverDecoder(before.picture);
      for (const { file, texture } of this.mattes) texture.takeOverDecoder(before.matteOf(file.path)!.texture);
    });
  }

  private matteOf(path: string): MatteVideo | undefined {
    return this.mattes.find(({ file }) => file.path === path);
  }

  private async loadFrame(clip: Clip, t: number): Promise<void> {
    const { asset } = this;
    const frame = await this.picture.load(playerTime(asset, footageTime(clip, t)));
    if (frame) await Promise.all(this.mattes.map((matte) => loadMatteFrame(matte, footageSecond(asset, frame.start))));
    this.loadedTime = t;
  }

  /** Uploads the loaded frame under the clip's id, and its mattes. Returns null when there is no frame. */
  show(comp: Compositor): UploadedPicture | null {
    const picture = this.picture.show(comp);
    if (!picture) return null;
    const { width, height } = picture;
    const mattes = this.mattes.filter(({ covers, texture }) => covers && texture.show(comp));
    return { width, height, mattes: matteTextures(mattes) };
  }

  /** Releases the files as soon as the last request has ended. */
  close(): void {
    this.loading.then(() => {
      this.picture.close();
      for (const { texture } of this.mattes) texture.close();
    });
  }
}

async function loadMatteFrame(matte: MatteVideo, footage: number): Promise<void> {
  const second = matteSecond(matte.file, footage);
  matte.covers = second !== null && !!(await matte.texture.load(second));
}
