/** What brings the pictures of one video file at exact times. Made for times that grow from one to the next. */

/** It stays the source's own: it can be used until the source is asked for the next one. */
export type SourceFrame = {
  image: VideoFrame | HTMLVideoElement;
  width: number;
  height: number;
  /** The second at which it begins, as players count. */
  start: number;
};

export type FrameSource = {
  kind: 'decoder' | 'element';
  /** The picture at a second, as players count: the same record while it is the same picture. One request at a time. */
  frameAt(second: number): Promise<SourceFrame | null>;
  close(): void;
};
