/** Picking a colour from the reference picture that is shown, for a colour box anywhere in the window. */

import { rgbHex } from '#shared/color/rgb.ts';
import { clamp } from '#shared/numbers.ts';
import { loadPicture, newPixelCanvas } from '#window/engine/stills.ts';
import { fileUrl } from '#window/state/api.ts';
import { rememberPicked } from '#window/state/media/brand.ts';
import { pickFromRef, shownRef, useRefs } from '#window/state/media/refs.ts';

/**
 * The mean of the 3 × 3 pixels around a point of a picture file, which is given in shares from its top left; null
 * outside it, and for what can't be read. Only these pixels are taken out of the picture.
 */
export async function refColorAt(path: string, u: number, v: number): Promise<string | null> {
  if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1)) return null;
  try {
    const picture = await loadPicture(await fileUrl(path));
    const columns = pixelsAround(u, picture.naturalWidth);
    const rows = pixelsAround(v, picture.naturalHeight);
    const [left, top] = [columns[0]!, rows[0]!];
    const [width, height] = [columns.at(-1)! - left + 1, rows.at(-1)! - top + 1];
    const pixels = await createImageBitmap(picture, left, top, width, height, { colorSpaceConversion: 'none' });
    const block = newPixelCanvas(width, height);
    block.drawImage(pixels, 0, 0);
    pixels.close();
    const { data } = block.getImageData(0, 0, width, height);
    const mean = (channel: number) => {
      let sum = 0;
      for (const y of rows) for (const x of columns) sum += data[((y - top) * width + x - left) * 4 + channel]!;
      return sum / 9 / 255;
    };
    return rgbHex(mean(0), mean(1), mean(2));
  } catch {
    return null;
  }
}

/** The pixel at a share of a side, and its two neighbours; at an edge it stands in for the missing one. */
function pixelsAround(share: number, side: number): number[] {
  const at = Math.min(side - 1, Math.floor(share * side));
  return [at - 1, at, at + 1].map((place) => clamp(place, 0, side - 1));
}

/**
 * Picks the colour at a point of the shown reference for the waiting colour box. Null when there is no colour: the
 * picking goes on.
 */
export async function pickRefColor(u: number, v: number): Promise<string | null> {
  const shown = shownRef();
  const asked = useRefs.getState();
  const color = shown && (await refColorAt(shown.path, u, v));
  // By now another colour box may be waiting, or none.
  if (!color || useRefs.getState() !== asked) return null;
  const { target } = asked;
  if (target?.isConnected) fillColorBox(target, color);
  rememberPicked(color);
  pickFromRef(false);
  return color;
}

/** Sets the colour of a colour box as if the user had picked it there, as one step. */
export function fillColorBox(input: HTMLInputElement, color: string): void {
  input.focus();
  // React doesn't notice a value that is set on the element itself.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, color);
  input.dispatchEvent(new Event('input', { bubbles: true }));
  input.dispatchEvent(new Event('change', { bubbles: true }));
  input.blur();
}
