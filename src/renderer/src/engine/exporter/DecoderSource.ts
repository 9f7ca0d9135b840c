/** Reads a video's frames by decoding its file forwards, so that every packet is decoded once. */

import { Logging } from 'mediabunny';
import { INTO_PICTURE } from '../playerTime.ts';
import { type DecodedFrame, DecodedVideo } from './DecodedVideo.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';

export class DecoderSource implements FrameSource {
  readonly kind = 'decoder';
  private readonly video: DecodedVideo;
  private frames: ReturnType<DecodedVideo['frames']> | null = null;
  private current: DecodedFrame | null = null;
  private next: DecodedFrame | null = null;

  private constructor(video: DecodedVideo) {
    this.video = video;
  }

  /** Null for what can't be decoded here, and for files that show several parts of their pictures. */
  static async open(url: string): Promise<DecoderSource | null> {
    let hasParts = false;
    // Only the first would be shown, and then what was cut out after it.
    const stopListening = Logging.on('warn', ([warning]) => {
      hasParts ||= String(warning).startsWith('Unsupported edit list');
    });
    const video = await DecodedVideo.open(url);
    stopListening();
    if (!hasParts) return video && new DecoderSource(video);
    video?.close();
    return null;
  }

  async frameAt(second: number): Promise<SourceFrame | null> {
    const t = Math.max(0, second) + INTO_PICTURE;
    if (!this.frames || (this.current && t < this.current.start)) await this.startAt(t);
    // Damage on the way ends a decoder, but may lie before the key frame that leads to `t`.
    await this.goTo(t).catch(async () => {
      await this.startAt(t);
      await this.goTo(t);
    });
    return this.current ?? this.next;
  }

  private async goTo(t: number): Promise<void> {
    while (this.next && this.next.start <= t) {
      this.current?.image.close();
      this.current = this.next;
      this.next = null;
      this.next = await this.read();
    }
  }

  private async startAt(t: number): Promise<void> {
    await this.frames?.return();
    this.dropFrames();
    this.frames = this.video.frames(t);
    this.next = await this.read();
  }

  private async read(): Promise<DecodedFrame | null> {
    const { value: frame } = (await this.frames?.next()) ?? {};
    return frame ?? null;
  }

  private dropFrames(): void {
    this.current?.image.close();
    this.next?.image.close();
    this.current = null;
    this.next = null;
  }

  close(): void {
    this.dropFrames();
    this.frames?.return();
    this.video.close();
  }
}
