/** Reads a video's frames by decoding its file forwards, so that every packet is decoded once. */

import { ALL_FORMATS, Input, type InputVideoTrack, UrlSource, type VideoSample, VideoSampleSink } from 'mediabunny';
import { INTO_PICTURE } from '../playerTime.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';
import { playedColors } from './playedColors.ts';

type Decoded = SourceFrame & { image: VideoFrame; start: number };

export class DecoderSource implements FrameSource {
  readonly kind = 'decoder';
  private readonly input: Input;
  private readonly sink: VideoSampleSink;
  /** By how much the pictures have to be turned, clockwise. */
  private readonly rotation: number;
  private samples: AsyncGenerator<VideoSample, void, unknown> | null = null;
  private current: Decoded | null = null;
  private next: Decoded | null = null;

  private constructor(input: Input, sink: VideoSampleSink, rotation: number) {
    this.input = input;
    this.sink = sink;
    this.rotation = rotation;
  }

  /** Null for what can't be decoded here, and for pictures that have to be mirrored: a media element does both. */
  static async open(url: string): Promise<DecoderSource | null> {
    const source = new UrlSource(url, { getRetryDelay: () => null });
    const input = new Input({ source, formats: ALL_FORMATS });
    try {
      const track = await input.getPrimaryVideoTrack();
      const rotation = (await track?.getRotation()) ?? 0;
      const canTurn = rotation === 0 || 'rotation' in VideoFrame.prototype;
      if (track && canTurn && !(await track.getFlip()) && (await track.canDecode())) {
        await readColorsAsPlayed(track, url);
        return new DecoderSource(input, new VideoSampleSink(track), rotation);
      }
    } catch {
      // Whatever is wrong with the file, the media element is tried next.
    }
    input.dispose();
    return null;
  }

  async frameAt(second: number): Promise<SourceFrame | null> {
    const t = Math.max(0, second) + INTO_PICTURE;
    if (!this.samples || (this.current && t < this.current.start)) await this.startAt(t);
    while (this.next && this.next.start <= t) {
      this.current?.image.close();
      this.current = this.next;
      this.next = null;
      this.next = await this.read();
    }
    return this.current ?? this.next;
  }

  private async startAt(t: number): Promise<void> {
    await this.samples?.return();
    this.dropFrames();
    this.samples = this.sink.samples(t);
    this.next = await this.read();
  }

  private async read(): Promise<Decoded | null> {
    const { value: sample } = (await this.samples?.next()) ?? {};
    if (!sample) return null;
    const decoded = sample.toVideoFrame();
    const image = new VideoFrame(decoded, { rotation: this.rotation });
    decoded.close();
    sample.close();
    return { image, width: image.displayWidth, height: image.displayHeight, start: sample.timestamp };
  }

  private dropFrames(): void {
    this.current?.image.close();
    this.next?.image.close();
    this.current = null;
    this.next = null;
  }

  close(): void {
    this.dropFrames();
    this.samples?.return();
    this.input.dispose();
  }
}

/** A decoder by itself takes colours without a name for others than a player does. */
async function readColorsAsPlayed(track: InputVideoTrack, url: string): Promise<void> {
  const config = await track.getDecoderConfig();
  const { primaries, transfer, matrix } = config?.colorSpace ?? {};
  if (!config || (primaries && transfer && matrix)) return;
  const colorSpace = await playedColors(url);
  if (colorSpace) track.getDecoderConfig = async () => ({ ...config, colorSpace });
}
