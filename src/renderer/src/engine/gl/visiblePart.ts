/** Finds the part of a picture that isn't transparent. Without a GPU, drawing the rest would take just as long. */

/** Its centre and half its size, in units in which the whole picture reaches from −1 to 1, y upwards. */
export type VisiblePart = { x: number; y: number; across: number; down: number };

/** The picture is searched from its edges inwards, in strips of this many pixels. */
const STRIP = 32;

export function visiblePart(picture: ImageBitmap): VisiblePart {
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(1, 1);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  const isEmpty = (x: number, y: number, w: number, h: number) => {
    // Setting the size also clears the canvas.
    canvas.width = w;
    canvas.height = h;
    context.drawImage(picture, -x, -y);
    return new Uint32Array(context.getImageData(0, 0, w, h).data.buffer).every((pixel) => pixel === 0);
  };

  let [left, top, right, bottom] = [0, 0, width, height];
  while (top < bottom && isEmpty(0, top, width, STRIP)) top += STRIP;
  while (top < bottom && isEmpty(0, bottom - STRIP, width, STRIP)) bottom -= STRIP;
  if (top >= bottom) return { x: 0, y: 0, across: 0, down: 0 };
  while (left < right && isEmpty(left, top, STRIP, bottom - top)) left += STRIP;
  while (left < right && isEmpty(right - STRIP, top, STRIP, bottom - top)) right -= STRIP;
  return {
    x: (left + right) / width - 1,
    y: 1 - (top + bottom) / height,
    across: (right - left) / width,
    down: (bottom - top) / height,
  };
}
