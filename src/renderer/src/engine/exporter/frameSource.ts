/**
 * The interface that reads the frames of one video file at exact times. It is fastest when each time is later than the
 * one before. `DecoderSource` and `ElementSource` implement it, `openFrameSource` chooses between them.
 */

/** The source owns it: it is valid until the next frame is requested. */
export type SourceFrame = {
  image: VideoFrame | HTMLVideoElement;
  width: number;
  height: number;
  /** The second at which it begins, as players count: `../playerTime.ts` converts it. */
  start: number;
};

export type FrameSource = {
  kind: 'decoder' | 'element';
  /**
   * Returns the frame at a second, as players count, and the same record as long as that is the same frame. Wait for
   * each call before the next one.
   */
  frameAt(second: number): Promise<SourceFrame | null>;
  close(): void;
};
