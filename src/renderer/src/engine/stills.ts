/**
 * Makes single pictures for tools to measure, save or send: from what the viewer shows, and small copies of picture
 * files.
 */

import type { Project } from '#shared/project.ts';
import { preview } from './preview.ts';

export type PixelCanvas = OffscreenCanvasRenderingContext2D;

export function newPixelCanvas(width: number, height: number): PixelCanvas {
  return new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
}

/** Returns what the viewer shows, `width` pixels wide. Returns null during playback, and while there is no picture. */
export function viewerShot(
  { width: w, height: h }: Pick<Project, 'width' | 'height'>,
  width = 480,
): PixelCanvas | null {
  const height = Math.max(2, Math.round((width * h) / w));
  const pixels = preview.grab(width, height);
  if (!pixels) return null;
  const shot = newPixelCanvas(width, height);
  const picture = shot.createImageData(width, height);
  const row = width * 4;
  for (let y = 0; y < height; y++) picture.data.set(pixels.subarray(y * row, (y + 1) * row), (height - 1 - y) * row);
  for (let at = 3; at < picture.data.length; at += 4) picture.data[at] = 255;
  shot.putImageData(picture, 0, 0);
  return shot;
}

/** Loads a picture file. The browser keeps it by its address, so the same address returns the same picture. */
export function loadPicture(url: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  return new Promise((resolve, reject) => {
    picture.onload = () => resolve(picture);
    picture.onerror = () => reject(new Error('unreadable'));
    picture.src = url;
  });
}

/** Returns a copy of a picture file with no side longer than `side`. Returns null when the file can't be read. */
export async function smallPicture(url: string, side: number): Promise<PixelCanvas | null> {
  const picture = await loadPicture(url).catch(() => null);
  if (!picture?.naturalWidth) return null;
  const { naturalWidth, naturalHeight } = picture;
  const shrink = Math.min(1, side / Math.max(naturalWidth, naturalHeight));
  const [width, height] = [naturalWidth, naturalHeight].map((length) => Math.max(1, Math.round(length * shrink)));
  const small = newPixelCanvas(width!, height!);
  small.imageSmoothingQuality = 'high';
  small.drawImage(picture, 0, 0, width!, height!);
  return small;
}
