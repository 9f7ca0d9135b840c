/** The video of one clip in a film, with the mattes of the very frame that it shows. */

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

/** `covers` tells whether the matte has a frame for the picture that is shown. */
type MatteVideo = ClipMatte & { texture: FrameTexture; covers: boolean };

/** By how many seconds the times of clips that follow each other may be apart. */
const ROUNDING = 1e-6;

export class ClipVideo {
  /** As it was asked for last: a card's video begins again and again. */
  clip: Clip;
  private readonly asset: Asset;
  private readonly picture: FrameTexture;
  private readonly mattes: MatteVideo[];
  /** Whose decoders it takes over when it comes on. */
  before: ClipVideo | null;
  private isFollowed = false;
  /** The timeline second that was asked for last, and when its frame will have come. */
  private asked = Number.NaN;
  private coming = Promise.resolve();
  /** The timeline second whose frame is here. */
  private t = Number.NaN;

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
    this.before = before;
    if (before) before.isFollowed = true;
    // As the viewer, which so shows the same.
    this.picture = new FrameTexture(assetUrl(asset), clip.id, copies, log);
    this.mattes = mattes.map((matte) => {
      const texture = new FrameTexture(mediaUrl(matte.file.path), matte.key, copies, log);
      return { ...matte, texture, covers: false };
    });
  }

  /**
   * Whether a clip can take over the decoders: it comes right after this one, needs no others, and its footage begins at
   * most `gap` seconds after this one's end.
   */
  leadsTo(clip: Clip, asset: Asset, mattes: ClipMatte[], gap: number): boolean {
    const end = clipEnd(this.clip);
    if (this.isFollowed || asset.id !== this.asset.id || Math.abs(clip.start - end) > ROUNDING) return false;
    if (!mattes.every(({ file }) => this.matteOf(file.path))) return false;
    const left = footageTime(clip, clip.start) - footageTime(this.clip, end);
    return left > -ROUNDING && left < gap + ROUNDING;
  }

  /** Loads the frame at timeline second `t`. Returns a promise of it, or null once it is there. */
  ask(clip: Clip, t: number): Promise<void> | null {
    if (this.asked !== t) {
      this.asked = t;
      this.clip = clip;
      if (this.before) this.goOnFrom(this.before, t);
      this.coming = this.coming.then(() => this.bring(clip, t));
    }
    return this.t === t ? null : this.coming;
  }

  private goOnFrom(before: ClipVideo, t: number): void {
    this.before = null;
    // One that still shows needs its decoders itself.
    if (before.asked >= t) return;
    this.coming = before.coming.then(() => {
      this.picture.goOnFrom(before.picture);
      for (const { file, texture } of this.mattes) texture.goOnFrom(before.matteOf(file.path)!.texture);
    });
  }

  private matteOf(path: string): MatteVideo | undefined {
    return this.mattes.find(({ file }) => file.path === path);
  }

  private async bring(clip: Clip, t: number): Promise<void> {
    const { asset } = this;
    const frame = await this.picture.bring(playerTime(asset, footageTime(clip, t)));
    if (frame) await Promise.all(this.mattes.map((matte) => bringMatte(matte, footageSecond(asset, frame.start))));
    this.t = t;
  }

  /** Uploads the frame under the clip's id; null when there is none. */
  show(comp: Compositor): UploadedPicture | null {
    const picture = this.picture.show(comp);
    if (!picture) return null;
    const { width, height } = picture;
    const mattes = this.mattes.filter(({ covers, texture }) => covers && texture.show(comp));
    return { width, height, mattes: matteTextures(mattes) };
  }

  /** Releases the files, as soon as nothing is being read. */
  close(): void {
    this.coming.then(() => {
      this.picture.close();
      for (const { texture } of this.mattes) texture.close();
    });
  }
}

async function bringMatte(matte: MatteVideo, footage: number): Promise<void> {
  const second = matteSecond(matte.file, footage);
  matte.covers = second !== null && !!(await matte.texture.bring(second));
}
