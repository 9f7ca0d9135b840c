/** A video file that is decoded forwards, every packet once. */

import { ALL_FORMATS, EncodedPacketSink, Input, type InputVideoTrack, UrlSource, VideoSampleSink } from 'mediabunny';
import { playerColorSpace } from './playerColorSpace.ts';

/** It has to be closed by who gets it. `start` is a second as players count. */
export type DecodedFrame = { image: VideoFrame; width: number; height: number; start: number };

export class DecodedVideo {
  private readonly input: Input;
  private readonly sink: VideoSampleSink;
  /** By how much the pictures have to be turned, clockwise. */
  private readonly rotation: number;
  /** Where players begin to count, in the file's seconds. */
  private readonly zero: number;

  private constructor(input: Input, sink: VideoSampleSink, rotation: number, zero: number) {
    this.input = input;
    this.sink = sink;
    this.rotation = rotation;
    this.zero = zero;
  }

  /** Null for what can't be decoded here, and for pictures that have to be mirrored: a media element does both. */
  static async open(url: string): Promise<DecodedVideo | null> {
    const source = new UrlSource(url, { getRetryDelay: () => null });
    const input = new Input({ source, formats: ALL_FORMATS });
    try {
      const track = await input.getPrimaryVideoTrack();
      const rotation = (await track?.getRotation()) ?? 0;
      const canTurn = rotation === 0 || 'rotation' in VideoFrame.prototype;
      if (track && canTurn && !(await track.getFlip()) && (await track.canDecode())) {
        await readColorsAsPlayed(track, url);
        await decodeOnAllProcessors(track);
        return new DecodedVideo(input, new VideoSampleSink(track), rotation, await playersZero(track));
      }
    } catch {
      // Whatever is wrong with the file, a media element may still play it.
    }
    input.dispose();
    return null;
  }

  /** The frame that is shown at second `from`, and all that come after it. */
  async *frames(from: number): AsyncGenerator<DecodedFrame, void, void> {
    for await (const sample of this.sink.samples(from + this.zero)) {
      const decoded = sample.toVideoFrame();
      const image = new VideoFrame(decoded, { rotation: this.rotation });
      decoded.close();
      sample.close();
      yield { image, width: image.displayWidth, height: image.displayHeight, start: sample.timestamp - this.zero };
    }
  }

  close(): void {
    this.input.dispose();
  }
}

/** A video that was cut without being encoded again can begin inside a picture. Players leave that one out. */
async function playersZero(track: InputVideoTrack): Promise<number> {
  const first = await new EncodedPacketSink(track).getPacket(0, { metadataOnly: true });
  return first && first.timestamp < 0 ? first.timestamp + first.duration : 0;
}

/** A decoder by itself takes colours without a name for others than a player does. */
async function readColorsAsPlayed(track: InputVideoTrack, url: string): Promise<void> {
  const config = await track.getDecoderConfig();
  const { primaries, transfer, matrix } = config?.colorSpace ?? {};
  if (!config || (primaries && transfer && matrix)) return;
  const colorSpace = await playerColorSpace(url);
  track.getDecoderConfig = async () => ({ ...config, colorSpace });
}

/** Large enough for a thread on each processor. */
const LARGE = { codedWidth: 3840, codedHeight: 2160 };

/**
 * Without hardware for it, Chromium decodes H.264 on as many threads as its stated size asks for: below 1080p on two,
 * which others then wait for. The pictures keep the size that they have in the stream.
 */
async function decodeOnAllProcessors(track: InputVideoTrack): Promise<void> {
  const config = await track.getDecoderConfig();
  if (!config?.codec.startsWith('avc') || (config.codedWidth ?? 0) > LARGE.codedWidth) return;
  const inHardware = await VideoDecoder.isConfigSupported({ ...config, hardwareAcceleration: 'prefer-hardware' });
  if (!inHardware.supported) track.getDecoderConfig = async () => ({ ...config, ...LARGE });
}
