/** One video file in an export: reads its frames through a `FrameSource`, and uploads the current one to the GPU. */

import type { Size } from '#shared/geometry.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { copyFrame, type FrameCopy } from '../gl/frameCopies.ts';
import { ElementSource } from './ElementSource.ts';
import type { ExportLog } from './ExportLog.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';
import { type OwnFile, openFrameSource } from './openFrameSource.ts';

export class FrameTexture {
  private readonly url: string;
  private readonly key: string;
  /** Whether frames are copied before they are uploaded. */
  private readonly copiesFrames: Promise<boolean>;
  private readonly log: ExportLog;
  private readonly own: OwnFile | null;
  private source: FrameSource | null = null;
  private frame: SourceFrame | null = null;
  private copy: FrameCopy | null = null;
  private uploaded: SourceFrame | null = null;

  constructor(url: string, key: string, copies: Promise<boolean>, log: ExportLog, own: OwnFile | null = null) {
    this.url = url;
    this.key = key;
    this.copiesFrames = copies;
    this.log = log;
    this.own = own;
  }

  /**
   * Reads the frame at a second, as players count. Returns null when it can't be read, and never rejects. What the
   * decoder can't read is read with a media element from then on.
   */
  async load(second: number): Promise<SourceFrame | null> {
    const frame = await this.read(second);
    if (frame && frame !== this.frame && (await this.copiesFrames)) {
      this.copy = await copyFrame(frame.image, this.copy).catch(() => null);
    }
    this.frame = frame;
    return frame;
  }

  private async read(second: number): Promise<SourceFrame | null> {
    if (!this.source) {
      this.source = await openFrameSource(this.url, this.own, second);
      this.log.sources.add(this.source.kind);
    }
    const frame = await this.source.frameAt(second).catch(() => null);
    if (frame || this.source.kind === 'element') return frame;
    this.source.close();
    this.source = await ElementSource.open(this.url);
    this.log.sources.add('element-fallback');
    return this.source.frameAt(second);
  }

  /** Takes over the open decoder of a texture that has finished with the same file. */
  takeOverDecoder(before: FrameTexture): void {
    if (before.source?.kind !== 'decoder') return;
    this.source = before.source;
    before.source = null;
  }

  /** Uploads the frame, and returns its size. Returns null when there is no frame. */
  show(comp: Compositor): Size | null {
    const { frame, copy, key } = this;
    if (!frame || (frame === this.uploaded && comp.hasTexture(key))) return frame;
    if (copy) comp.lendPixels(key, copy.width, copy.height, copy.pixels, copy.yuv);
    else comp.upload(key, frame.image, frame.width, frame.height);
    this.uploaded = frame;
    return frame;
  }

  /** Releases the file. Call it only while no frame is being read. */
  close(): void {
    this.source?.close();
    this.source = null;
  }
}
