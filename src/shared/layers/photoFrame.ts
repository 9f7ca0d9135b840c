/** Photo frames around pictures and videos. */

export const FRAME_STYLES = ['polaroid', 'tape', 'pin', 'clip', 'film', 'phone', 'torn', 'sticker'] as const;
export type FrameStyle = (typeof FRAME_STYLES)[number];

export const FRAME_ENTERS = ['drop', 'slide', 'none'] as const;
export type FrameEnter = (typeof FRAME_ENTERS)[number];

export type PhotoFrame = {
  style: FrameStyle;
  caption: string;
  /** Degrees. */
  tilt: number;
  color: string;
  enter: FrameEnter;
};
