/** Makes a PNG file of a picture without its background, at its full size. Of the clip, only the cut-out is applied. */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { clamp } from '#shared/numbers.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { type Cutout, matteId, matteLevels } from '#shared/tracking/mattes.ts';
import { readPicture } from './clipLayer/PictureFiles.ts';

/** The number of rows that are converted at a time, so that the window isn't blocked. */
const BAND = 128;

export async function cutoutPng({ cutout }: Pick<Clip, 'cutout'>, asset: Asset): Promise<Uint8Array> {
  const file = cutout && asset.mattes?.[matteId(cutout)];
  if (!file) throw new Error('matte-not-ready');
  const [picture, matte] = await Promise.all([load(assetUrl(asset)), load(mediaUrl(file.path))]);
  const { width, height } = picture;
  const out = newCanvas(width, height);
  const shape = newCanvas(width, height);
  const blur = cutout.feather * 9 * (Math.max(matte.width, matte.height) / 1920) * (width / matte.width);
  if (blur > 0.3) shape.filter = `blur(${(blur / 2).toFixed(2)}px)`;
  shape.drawImage(matte, 0, 0, width, height);
  out.drawImage(picture, 0, 0);
  matte.close();
  picture.close();

  for (let y = 0; y < height; y += BAND) {
    const rows = Math.min(BAND, height - y);
    const pixels = out.getImageData(0, y, width, rows);
    cutPixels(pixels.data, shape.getImageData(0, y, width, rows).data, cutout, file.background);
    out.putImageData(pixels, 0, y);
    await new Promise((resolve) => setTimeout(resolve));
  }
  const png = await out.canvas.convertToBlob({ type: 'image/png' }).catch(() => null);
  if (!png) throw new Error('cannot make the PNG');
  return new Uint8Array(await png.arrayBuffer());
}

async function load(url: string): Promise<ImageBitmap> {
  try {
    return await readPicture(url);
  } catch {
    throw new Error(`cannot read ${url}`);
  }
}

function newCanvas(width: number, height: number): OffscreenCanvasRenderingContext2D {
  return new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
}

/** Sets the alpha of RGBA pixels from their matte, and removes the colour of a plain background from the edges. */
export function cutPixels(
  pixels: Uint8ClampedArray,
  matte: Uint8ClampedArray,
  { shrink, invert }: Cutout,
  background?: readonly number[],
): void {
  const [black, white] = matteLevels(shrink);
  const behind = invert ? undefined : background;
  for (let at = 0; at < pixels.length; at += 4) {
    const kept = clamp((matte[at]! / 255 - black) / Math.max(white - black, 1e-4), 0, 1);
    const alpha = ((invert ? 1 - kept : kept) * pixels[at + 3]!) / 255;
    if (behind && alpha > 0 && alpha < 1) {
      for (let i = 0; i < 3; i++)
        pixels[at + i] = Math.round(((pixels[at + i]! / 255 - (1 - alpha) * behind[i]!) / alpha) * 255);
    }
    pixels[at + 3] = Math.round(alpha * 255);
  }
}
