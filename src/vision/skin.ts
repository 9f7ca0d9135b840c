/** Reads the colours of the skin on the faces in a picture. skinTone.ts makes one tone of them. */

import type { Rgb } from '#shared/color/rgb.ts';
import type { Size } from '#shared/geometry.ts';
import { findFaces, loadFaceFinder, loadFaceMarker, markFace, withMargin } from './faces.ts';
import type { PixelPoint } from './follow/points.ts';
import type { RawPicture } from './frames.ts';

/** The numbers of face marks where mostly skin is visible: forehead, cheeks, nose and chin. */
const SKIN_MARKS = [151, 108, 337, 69, 299, 50, 280, 101, 330, 205, 425, 187, 411, 197, 195, 199];
/** The colour of a mark is the mean of this many pixels on each side. */
const REACH = 1;

/** Returns a function that returns the colours of the skin on all faces in a picture. */
export async function createSkinReader(size: Size): Promise<(pixels: Uint8Array) => Rgb[]> {
  const [finder, marker] = await Promise.all([loadFaceFinder(), loadFaceMarker()]);
  return (pixels) => {
    const picture = { ...size, pixels };
    const faces = findFaces(finder, picture).map((face) => markFace(marker, picture, withMargin(face)));
    return faces.flatMap((marks) => (marks ? SKIN_MARKS.flatMap((mark) => colorAt(picture, marks[mark]!)) : []));
  };
}

/** The mean colour around a place; none when it is outside of the picture. */
function colorAt({ pixels, width, height }: RawPicture, [x, y]: PixelPoint): Rgb[] {
  const [left, top] = [Math.round(x) - REACH, Math.round(y) - REACH];
  const side = 2 * REACH + 1;
  if (left < 0 || top < 0 || left + side > width || top + side > height) return [];
  const color: Rgb = [0, 0, 0];
  for (let row = 0; row < side; row++) {
    const from = 3 * ((top + row) * width + left);
    for (let i = 0; i < 3 * side; i++) color[i % 3]! += pixels[from + i]! / 255 / side / side;
  }
  return [color];
}
