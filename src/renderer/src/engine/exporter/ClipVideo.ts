/** The video of one clip in a film, with the mattes of the very frame that it shows. */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { matteSecond } from '#shared/tracking/neededMattes.ts';
import type { Shown } from '../clipLayer/kind.ts';
import { type ClipMatte, matteTextures } from '../clipLayer/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { footageSecond, playerTime } from '../playerTime.ts';
import type { ExportLog } from './ExportLog.ts';
import { FrameTexture } from './FrameTexture.ts';

/** `covers` tells whether the matte has a frame for the picture that is shown. */
type MatteVideo = ClipMatte & { texture: FrameTexture; covers: boolean };

export class ClipVideo {
  /** As it was asked for last: a card's video begins again and again. */
  clip: Clip;
  private readonly asset: Asset;
  private readonly picture: FrameTexture;
  private readonly mattes: MatteVideo[];
  /** The timeline second that was asked for last, and when its frame will have come. */
  private asked = Number.NaN;
  private coming = Promise.resolve();
  /** The timeline second whose frame is here. */
  private t = Number.NaN;

  constructor(clip: Clip, asset: Asset, mattes: ClipMatte[], copies: Promise<boolean>, log: ExportLog) {
    this.clip = clip;
    this.asset = asset;
    // As the viewer, which so shows the same.
    this.picture = new FrameTexture(assetUrl(asset), clip.id, copies, log);
    this.mattes = mattes.map((matte) => {
      const texture = new FrameTexture(mediaUrl(matte.file.path), matte.key, copies, log);
      return { ...matte, texture, covers: false };
    });
  }

  /** Loads the frame at timeline second `t`. Returns a promise of it, or null once it is there. */
  ask(clip: Clip, t: number): Promise<void> | null {
    if (this.asked !== t) {
      this.asked = t;
      this.clip = clip;
      this.coming = this.coming.then(() => this.bring(clip, t));
    }
    return this.t === t ? null : this.coming;
  }

  private async bring(clip: Clip, t: number): Promise<void> {
    const { asset } = this;
    const frame = await this.picture.bring(playerTime(asset, footageTime(clip, t)));
    if (frame) await Promise.all(this.mattes.map((matte) => bringMatte(matte, footageSecond(asset, frame.start))));
    this.t = t;
  }

  /** Uploads the frame under the clip's id; null when there is none. */
  show(comp: Compositor): Shown | null {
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
