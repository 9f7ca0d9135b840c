/**
 * A video file that is decoded from a second onwards, each packet once. `DecoderSource` picks the frames of an export
 * from it, `loaded/MatteStream.ts` those of the viewer's mattes.
 */

import { ALL_FORMATS, EncodedPacketSink, Input, type InputVideoTrack, UrlSource, VideoSampleSink } from 'mediabunny';
import { playerColorSpace } from './playerColorSpace.ts';

/** The receiver has to close `image`. `start` is a second as players count. */
export type DecodedFrame = { image: VideoFrame; width: number; height: number; start: number };

export class DecodedVideo {
  private readonly input: Input;
  private readonly track: InputVideoTrack;
  private readonly sink: VideoSampleSink;
  /** Degrees by which the pictures have to be turned, clockwise. */
  private readonly rotation: number;
  /** The second of the file that players call 0. */
  private readonly zero: number;

  private constructor(input: Input, track: InputVideoTrack, rotation: number, zero: number) {
    this.input = input;
    this.track = track;
    this.sink = new VideoSampleSink(track);
    this.rotation = rotation;
    this.zero = zero;
  }

  /**
   * Returns null for a video that can't be decoded here, and for one that has to be mirrored. A media element can still
   * play both. The file's times are `later` by so many seconds than those that are asked for.
   */
  static async open(url: string, later = 0): Promise<DecodedVideo | null> {
    const source = new UrlSource(url, { getRetryDelay: () => null });
    const input = new Input({ source, formats: ALL_FORMATS });
    try {
      const track = await input.getPrimaryVideoTrack();
      const rotation = (await track?.getRotation()) ?? 0;
      const canTurn = rotation === 0 || 'rotation' in VideoFrame.prototype;
      if (track && canTurn && !(await track.getFlip()) && (await track.canDecode())) {
        await readColorsAsPlayed(track, url);
        await decodeOnAllProcessors(track);
        return new DecodedVideo(input, track, rotation, (await playerZero(track)) + later);
      }
    } catch {
      // A media element may still play the file.
    }
    input.dispose();
    return null;
  }

  /** Returns the frame that is shown at second `from`, and then all frames after it. */
  async *frames(from: number): AsyncGenerator<DecodedFrame, void, void> {
    for await (const sample of this.sink.samples(from + this.zero)) {
      const decoded = sample.toVideoFrame();
      const image = new VideoFrame(decoded, { rotation: this.rotation });
      decoded.close();
      sample.close();
      yield { image, width: image.displayWidth, height: image.displayHeight, start: sample.timestamp - this.zero };
    }
  }

  /** How many seconds have to be decoded until the frame at second `from` comes. */
  async wayTo(from: number): Promise<number> {
    const second = from + this.zero;
    const key = await new EncodedPacketSink(this.track).getKeyPacket(second, { metadataOnly: true });
    return key ? second - key.timestamp : 0;
  }

  close(): void {
    this.input.dispose();
  }
}

/** A video that was cut without encoding it again can begin in the middle of a frame. Players skip that frame. */
async function playerZero(track: InputVideoTrack): Promise<number> {
  const first = await new EncodedPacketSink(track).getPacket(0, { metadataOnly: true });
  return first && first.timestamp < 0 ? first.timestamp + first.duration : 0;
}

/** When a file doesn't name its colour space, a decoder assumes another one than a player does. */
async function readColorsAsPlayed(track: InputVideoTrack, url: string): Promise<void> {
  const config = await track.getDecoderConfig();
  const { primaries, transfer, matrix } = config?.colorSpace ?? {};
  if (!config || (primaries && transfer && matrix)) return;
  const colorSpace = await playerColorSpace(url);
  track.getDecoderConfig = async () => ({ ...config, colorSpace });
}

/** A stated size for which Chromium uses a thread on each processor. */
const LARGE = { codedWidth: 3840, codedHeight: 2160 };

/**
 * Without a hardware decoder, Chromium chooses the number of threads for H.264 by the stated size: only two below
 * 1080p. So a larger size is stated. The decoded pictures still have the size of the stream.
 */
async function decodeOnAllProcessors(track: InputVideoTrack): Promise<void> {
  const config = await track.getDecoderConfig();
  if (!config?.codec.startsWith('avc') || (config.codedWidth ?? 0) > LARGE.codedWidth) return;
  const inHardware = await VideoDecoder.isConfigSupported({ ...config, hardwareAcceleration: 'prefer-hardware' });
  if (!inHardware.supported) track.getDecoderConfig = async () => ({ ...config, ...LARGE });
}
