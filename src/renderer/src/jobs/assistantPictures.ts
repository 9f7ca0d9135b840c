/** Small pictures for the assistant's model, which sees the film through them. */

import { type PixelCanvas, smallPicture, viewerShot } from '#window/engine/stills.ts';
import { fileUrl } from '#window/state/api.ts';
import { get } from '#window/state/core.ts';
import { dataUrl } from '#window/state/media/dataUrl.ts';

export type AssistantPicture = {
  type: 'image/jpeg';
  /** In Base64. */
  data: string;
  width: number;
  height: number;
};

/** The longest side, in pixels: models make larger ones smaller. */
const SIDE = 1024;
const QUALITY = 0.82;

/** What the viewer shows; null while it shows nothing, or plays. */
export async function viewerPicture(): Promise<AssistantPicture | null> {
  const { project } = get();
  const { width, height } = project;
  const shot = viewerShot(project, Math.round(width * Math.min(1, SIDE / Math.max(width, height))));
  return shot && asJpeg(shot);
}

/** A picture file; null when it can't be read. */
export async function filePicture(path: string): Promise<AssistantPicture | null> {
  const picture = await smallPicture(await fileUrl(path), SIDE);
  return picture && asJpeg(picture);
}

async function asJpeg({ canvas }: PixelCanvas): Promise<AssistantPicture> {
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  const { width, height } = canvas;
  // The part before the comma only names the type.
  const data = (await dataUrl(blob)).replace(/^[^,]*,/, '');
  return { type: 'image/jpeg', data, width, height };
}
