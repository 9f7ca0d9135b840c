/**
 * The fast `FrameSource`: decodes a video file forwards with `DecodedVideo`, each packet once. `ElementSource` reads
 * what it can't.
 */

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

  /** Returns null for a video that can't be decoded here, and for one whose edit list has several parts. */
  static async open(url: string, later = 0): Promise<DecoderSource | null> {
    let hasParts = false;
    // The library reads only the first part, and then also what the edit list cuts out after it.
    const stopListening = Logging.on('warn', ([warning]) => {
      hasParts ||= String(warning).startsWith('Unsupported edit list');
    });
    const video = await DecodedVideo.open(url, later);
    stopListening();
    if (!hasParts) return video && new DecoderSource(video);
    video?.close();
    return null;
  }

  /** How many seconds have to be decoded until the frame at a second comes. */
  wayTo(second: number): Promise<number> {
    return this.video.wayTo(second);
  }

  async frameAt(second: number): Promise<SourceFrame | null> {
    const t = Math.max(0, second) + INTO_PICTURE;
    if (!this.frames || (this.current && t < this.current.start)) await this.decodeFrom(t);
    // A damaged packet ends the decoder. It may lie before the key frame that `t` needs, so a new start can help.
    await this.decodeTo(t).catch(async () => {
      await this.decodeFrom(t);
      await this.decodeTo(t);
    });
    return this.current ?? this.next;
  }

  private async decodeTo(t: number): Promise<void> {
    while (this.next && this.next.start <= t) {
      this.current?.image.close();
      this.current = this.next;
      this.next = null;
      this.next = await this.read();
    }
  }

  private async decodeFrom(t: number): Promise<void> {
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
