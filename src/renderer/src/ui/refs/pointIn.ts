/** Where a picture is pressed that is shown whole inside its box. */

type Shown = Pick<HTMLImageElement, 'naturalWidth' | 'naturalHeight' | 'getBoundingClientRect'>;

/** In shares of the picture from its top left; null beside it, and before it has loaded. */
export function pointIn(picture: Shown, clientX: number, clientY: number): { u: number; v: number } | null {
  const { left, top, width, height } = picture.getBoundingClientRect();
  const scale = Math.min(width / picture.naturalWidth, height / picture.naturalHeight);
  const w = picture.naturalWidth * scale;
  const h = picture.naturalHeight * scale;
  const u = (clientX - left - (width - w) / 2) / w;
  const v = (clientY - top - (height - h) / 2) / h;
  return u >= 0 && u <= 1 && v >= 0 && v <= 1 ? { u, v } : null;
}
