/** The video of one clip in a film: its frame at the time that was asked for last, and that frame on the GPU. */

import { assetUrl } from '#shared/mediaUrl.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { Asset, Clip } from '#shared/project.ts';
import type { Size } from '../clipLayer/kind.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { copyFrame, type FrameCopy } from '../gl/frameCopies.ts';
import { playerTime } from '../playerTime.ts';
import { ElementSource } from './ElementSource.ts';
import type { ExportLog } from './ExportLog.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';
import { openFrameSource } from './openSource.ts';

export class ClipVideo {
  private readonly clip: Clip;
  private readonly asset: Asset;
  /** Whether frames are copied before they are uploaded. */
  private readonly copies: Promise<boolean>;
  private readonly log: ExportLog;
  private source: FrameSource | null = null;
  /** The timeline second that was asked for last, and when its frame will have come. */
  private asked = Number.NaN;
  private coming = Promise.resolve();
  /** The timeline second that `frame` is for. */
  private t = Number.NaN;
  private frame: SourceFrame | null = null;
  private copy: FrameCopy | null = null;
  private uploaded: SourceFrame | null = null;

  constructor(clip: Clip, asset: Asset, copies: Promise<boolean>, log: ExportLog) {
    this.clip = clip;
    this.asset = asset;
    this.copies = copies;
    this.log = log;
  }

  /** Sends for the frame at timeline second `t`. Answers when it will have come, or null once it is there. */
  ask(t: number): Promise<void> | null {
    if (this.asked !== t) {
      this.asked = t;
      this.coming = this.coming.then(() => this.bring(t));
    }
    return this.t === t ? null : this.coming;
  }

  /** Never fails: a video that can't be read has no frame. */
  private async bring(t: number): Promise<void> {
    const frame = await this.read(playerTime(this.asset, footageTime(this.clip, t)));
    if (frame && frame !== this.frame && (await this.copies)) {
      this.copy = await copyFrame(frame.image, this.copy).catch(() => null);
    }
    this.frame = frame;
    this.t = t;
  }

  private async read(second: number): Promise<SourceFrame | null> {
    // As the viewer, which so shows the same.
    const url = assetUrl(this.asset);
    if (!this.source) {
      this.source = await openFrameSource(url);
      this.log.sources.add(this.source.kind);
    }
    const frame = await this.source.frameAt(second).catch(() => null);
    if (frame || this.source.kind === 'element') return frame;
    this.source.close();
    this.source = await ElementSource.open(url);
    this.log.sources.add('element-fallback');
    return this.source.frameAt(second);
  }

  /** Has the frame on the GPU, under the clip's id, and answers its size; null when there is none. */
  show(comp: Compositor): Size | null {
    const { frame, copy, clip } = this;
    if (!frame || (frame === this.uploaded && comp.hasTexture(clip.id))) return frame;
    const { image, width, height } = frame;
    if (copy) comp.uploadPixels(clip.id, width, height, copy.pixels);
    else comp.upload(clip.id, image, width, height);
    this.uploaded = frame;
    return frame;
  }

  /** Lets go of the file, as soon as nothing is being read. */
  close(): void {
    this.coming.then(() => this.source?.close());
  }
}
