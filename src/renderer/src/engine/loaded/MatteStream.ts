/**
 * Decodes a matte video for the viewer, and returns its frames by their time. The clip's picture comes from a media
 * element that plays, and its matte has to be that of the very same frame. So frames are decoded a little ahead.
 */

import type { DecodedFrame, DecodedVideo } from '../exporter/DecodedVideo.ts';
import { copyFrame, type FrameCopy } from '../gl/frameCopies.ts';
import { INTO_PICTURE } from '../playerTime.ts';

type MatteFrame = DecodedFrame & {
  copy: FrameCopy | null;
  /** Whether it can be uploaded. Null until its copy has been started. */
  isReady: boolean | null;
};

/** How many frames are decoded ahead of the requested one. */
const AHEAD = 8;

/** When the requested second is further ahead than this, the decoder starts again there. */
const JUMP = 1.5;

/** A decoder's first frame can begin this much after the requested second. */
const LATE = 0.01;

export class MatteStream {
  readonly url: string;
  /** Milliseconds of the window. */
  lastUsed = 0;
  /** The file can't be read. */
  broken = false;
  /** Whether frames are copied before they are uploaded. */
  private readonly copies: Promise<boolean>;
  private readonly onFrame: () => void;
  private video: DecodedVideo | null = null;
  private run: ReturnType<DecodedVideo['frames']> | null = null;
  /** The decoded frames, ordered by time. */
  private readonly frames: MatteFrame[] = [];
  /** Copies of released frames. The next copies reuse their memory. */
  private readonly spares: FrameCopy[] = [];
  /** The earliest second whose frame can still be returned. */
  private from = 0;
  private ended = false;
  private target = 0;
  private isAwaited = false;
  private busy = false;
  private closed = false;

  /** `onFrame` is called when the frame is ready for which `at` returned null. */
  constructor(url: string, copies: Promise<boolean>, onFrame: () => void) {
    this.url = url;
    this.copies = copies;
    this.onFrame = onFrame;
  }

  /** Returns the frame at a second of the video, or null while it isn't decoded. Don't close it: the stream owns it. */
  at(second: number): MatteFrame | null {
    this.target = second + INTO_PICTURE;
    this.lastUsed = performance.now();
    const frame = this.reaches(this.target) ? this.frameAt(this.target) : null;
    this.isAwaited = !frame;
    this.pump();
    return frame;
  }

  private frameAt(t: number): MatteFrame | null {
    const { frames } = this;
    while (frames[1] && frames[1].start <= t) {
      this.drop(frames.shift()!);
      this.from = frames[0]!.start;
    }
    const [frame] = frames;
    // The end of a frame is known only when the next one is decoded.
    if (!frame || (frames.length === 1 && !this.ended)) return null;
    this.makeReady(frame);
    return frame.isReady ? frame : null;
  }

  /** Whether the running decoder can reach a second without starting again. */
  reaches(second: number): boolean {
    if (!this.run || second < this.from - LATE) return false;
    // A frame with a long duration can begin well before the second at which the decoder started.
    const last = Math.max(this.from, this.frames.at(-1)?.start ?? second);
    return this.ended || second <= last + JUMP;
  }

  private async pump(): Promise<void> {
    if (this.busy || this.closed || this.broken) return;
    this.busy = true;
    try {
      this.video ??= await open(this.url);
      while (!this.closed && this.isWanted()) {
        if (!this.reaches(this.target)) await this.startAt(this.target);
        await this.read(this.run!);
        if (this.isAwaited && !this.closed && this.frameAt(this.target)) this.onFrame();
      }
    } catch {
      this.broken = true;
      this.onFrame();
    }
    this.busy = false;
    if (this.closed) this.release();
  }

  /** Whether more frames have to be decoded. */
  private isWanted(): boolean {
    if (!this.reaches(this.target)) return true;
    return !this.ended && this.frames.filter(({ start }) => start > this.target).length < AHEAD;
  }

  private async startAt(second: number): Promise<void> {
    await this.run?.return();
    this.dropAll();
    this.from = Math.max(0, second);
    this.ended = false;
    this.run = this.video!.frames(this.from);
  }

  private async read(run: ReturnType<DecodedVideo['frames']>): Promise<void> {
    const { value: frame } = await run.next();
    if (!frame) {
      this.ended = true;
      return;
    }
    const before = this.frames.at(-1);
    this.frames.push({ ...frame, copy: null, isReady: null });
    // A frame that ends before the requested second is never shown, and needs no copy.
    if (before && frame.start > this.target) this.makeReady(before);
  }

  /** Makes the copy of a frame. It isn't awaited, so that several frames are copied at the same time. */
  private async makeReady(frame: MatteFrame): Promise<void> {
    if (frame.isReady !== null) return;
    frame.isReady = false;
    if (await this.copies) frame.copy = await copyFrame(frame.image, this.spares.pop() ?? null).catch(() => null);
    frame.isReady = true;
    if (this.isAwaited && !this.closed && frame === this.frames[0]) this.onFrame();
  }

  private drop({ image, copy }: MatteFrame): void {
    image.close();
    if (copy) this.spares.push(copy);
  }

  private dropAll(): void {
    for (const frame of this.frames.splice(0)) this.drop(frame);
  }

  close(): void {
    this.closed = true;
    if (!this.busy) this.release();
  }

  private release(): void {
    this.dropAll();
    this.run?.return();
    this.video?.close();
  }
}

async function open(url: string): Promise<DecodedVideo> {
  // The decoders are half of the window's code, so they are loaded only with the first matte.
  const { DecodedVideo } = await import('../exporter/DecodedVideo.ts');
  const video = await DecodedVideo.open(url);
  if (!video) throw new Error(`cannot read ${url}`);
  return video;
}
