/** Times as the window shows them. */

function two(n: number): string {
  return String(n).padStart(2, '0');
}

/** "HH:MM:SS:FF" for a whole frame rate. */
export function timecode(t: number, fps: number): string {
  const frames = Math.max(0, Math.round(t * fps));
  const seconds = Math.floor(frames / fps);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60, frames % fps];
  return parts.map(two).join(':');
}

/** "MM:SS", or "H:MM:SS" from an hour up. */
export function clock(t: number): string {
  const total = Math.max(0, Math.round(t));
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor(total / 60) % 60;
  return hours ? `${hours}:${two(minutes)}:${two(total % 60)}` : `${two(minutes)}:${two(total % 60)}`;
}
