/**
 * The frames of one matte's film by their time. In the viewer a clip's picture comes from an element that plays; its
 * matte has to be that of the very same frame, so it is looked up, and decoded a little ahead.
 */

import type { DecodedFrame, DecodedVideo } from '../exporter/DecodedVideo.ts';
import { copyFrame, type FrameCopy } from '../gl/frameCopies.ts';
import { INTO_PICTURE } from '../playerTime.ts';

export type MatteFrame = DecodedFrame & {
  copy: FrameCopy | null;
  /** Whether it can be uploaded; null until it is made ready. */
  isReady: boolean | null;
};

/** How many frames are decoded ahead of the one that was asked for. */
const AHEAD = 8;

/** Seconds that are jumped over rather than decoded. */
const JUMP = 1.5;

/** A run can begin this much after the second that it was sent to. */
const LATE = 0.01;

export class MatteStream {
  readonly url: string;
  /** Milliseconds of the window. */
  lastUsed = 0;
  /** It couldn't be read, and never will be. */
  broken = false;
  /** Whether frames are copied before they are uploaded. */
  private readonly copies: Promise<boolean>;
  private readonly onFrame: () => void;
  private video: DecodedVideo | null = null;
  private run: ReturnType<DecodedVideo['frames']> | null = null;
  /** In rising time. */
  private readonly frames: MatteFrame[] = [];
  /** The copies of frames that are gone, whose memory the next ones take. */
  private readonly spares: FrameCopy[] = [];
  /** The first second that the run can still answer. */
  private from = 0;
  private ended = false;
  private target = 0;
  private isAwaited = false;
  private busy = false;
  private closed = false;

  /** `onFrame` is called when a frame has come that `at` didn't have. */
  constructor(url: string, copies: Promise<boolean>, onFrame: () => void) {
    this.url = url;
    this.copies = copies;
    this.onFrame = onFrame;
  }

  /** The frame that is shown at a second of the film; null while it isn't decoded. It stays the stream's own. */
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
    // Only the next frame tells how long one is shown.
    if (!frame || (frames.length === 1 && !this.ended)) return null;
    this.makeReady(frame);
    return frame.isReady ? frame : null;
  }

  /** Whether a second can be had by going on. */
  reaches(second: number): boolean {
    if (!this.run || second < this.from - LATE) return false;
    // A frame that is shown for long begins well before the second that the run was sent to.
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

  /** Whether anything has to be decoded. */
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
    // One that is over by now is never shown.
    if (before && frame.start > this.target) this.makeReady(before);
  }

  /** Several frames are copied at a time: the window has little time for each while it draws. */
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
  // The decoders are half of the window's code, so they are loaded with the first matte.
  const { DecodedVideo } = await import('../exporter/DecodedVideo.ts');
  const video = await DecodedVideo.open(url);
  if (!video) throw new Error(`cannot read ${url}`);
  return video;
}
