/** Face retouch of a video clip. */

export type Retouch = {
  eyes: number;
  eyeLight: number;
  teeth: number;
  lips: number;
  slim: number;
  nose: number;
  lipColor: string;
  /** Name of the face-marks track it follows. */
  track: string;
};
