/**
 * Pictures that only the window can read, as drawings (SVG) and WebP that moves. It draws them once, and everyone uses
 * that copy: the window itself, ffmpeg, and the program that finds people.
 */

import type { Size } from '#shared/geometry.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { api } from '../api.ts';
import { dataUrl } from './dataUrl.ts';

/** The media item with its size and a copy; null when the window can't read the picture either. */
export async function drawnAsset(asset: Asset): Promise<Asset | null> {
  const isDrawing = asset.codec === 'svg';
  const picture = await loadPicture(assetUrl(asset), isDrawing ? 'image/svg+xml' : '').catch(() => null);
  if (!picture?.naturalWidth || !picture.naturalHeight) return null;
  const { width, height } = isDrawing ? drawingSize(picture) : { width: picture.width, height: picture.height };
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, width, height);
  const png = await canvas.convertToBlob();
  const proxyPath = await api.keepDrawn(asset, new Uint8Array(await png.arrayBuffer()));
  return proxyPath === null ? null : { ...asset, width, height, proxyPath };
}

/** Loads a picture by itself: its scripts don't run, and it can't load other files. */
async function loadPicture(url: string, type: string): Promise<HTMLImageElement> {
  const answer = await fetch(url);
  const picture = new Image();
  // A canvas with a drawing from any other address can't be read when that has HTML in it, as for its texts.
  picture.src = await dataUrl(new Blob([await answer.arrayBuffer()], { type }));
  await picture.decode();
  return picture;
}

/** A drawing is sharp at any size: its copy fills a 4K film, however it lies. */
const [LONG_SIDE, SHORT_SIDE] = [3840, 2160];

/** Many drawings tell only their shape. Their natural size is small, and rounded so much that the shape is lost. */
function drawingSize(picture: HTMLImageElement): Size {
  picture.style.cssText = `all: initial; position: fixed; visibility: hidden; width: ${LONG_SIDE}px`;
  document.body.append(picture);
  const { width, height } = picture.getBoundingClientRect();
  picture.remove();
  // Without a shape, a drawing can't be enlarged: there would only be more room beside it.
  if (height === picture.naturalHeight) return { width: picture.naturalWidth, height };
  const scale = Math.min(LONG_SIDE / Math.max(width, height), SHORT_SIDE / Math.min(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}
