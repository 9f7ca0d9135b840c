/** Face retouch of a video clip: how much of what, and where the face's parts are. */

/** In the order in which they are shown. */
export const RETOUCH_AMOUNTS = ['eyes', 'eyeLight', 'teeth', 'lips', 'slim', 'nose'] as const;

/** Amounts go from 0 to 1. */
export type Retouch = Record<(typeof RETOUCH_AMOUNTS)[number], number> & {
  lipColor: string;
  /** Name of the face-marks track it follows. */
  track: string;
};

export const LIP_COLORS = ['#c2185b', '#e53935', '#d1607a', '#a0522d', '#8e24aa'] as const;

/** A retouch that changes nothing yet. */
export function newRetouch(track: string): Retouch {
  return { eyes: 0, eyeLight: 0, teeth: 0, lips: 0, slim: 0, nose: 0, lipColor: LIP_COLORS[0], track };
}

export function retouchOn(retouch: Retouch | undefined): retouch is Retouch {
  return !!retouch && RETOUCH_AMOUNTS.some((amount) => retouch[amount] > 0.001);
}

/** Centre and half size, in shares of the picture, y downwards. */
export type Region = [x: number, y: number, halfWidth: number, halfHeight: number];

const REGIONS = { face: 1, eyeL: 6, eyeR: 10, lips: 14, inner: 18, nose: 22 };
const JAW = 26;
const CHIN = 30;
const MARKS_ROW = 32;

export type FaceRegions = Record<keyof typeof REGIONS, Region> & {
  /** A point on each side. */
  jaw: [leftX: number, leftY: number, rightX: number, rightY: number];
  chin: [x: number, y: number];
};

/** The parts of the face in a row of a face-marks track; null in any other row. */
export function faceRegions(row: number[]): FaceRegions | null {
  if (row.length < MARKS_ROW) return null;
  const four = (at: number) => row.slice(at, at + 4) as Region;
  return {
    face: four(REGIONS.face),
    eyeL: four(REGIONS.eyeL),
    eyeR: four(REGIONS.eyeR),
    lips: four(REGIONS.lips),
    inner: four(REGIONS.inner),
    nose: four(REGIONS.nose),
    jaw: four(JAW),
    chin: [row[CHIN]!, row[CHIN + 1]!],
  };
}
