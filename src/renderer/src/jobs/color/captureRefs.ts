/** Reference pictures taken from the viewer, from a clip of the film, and from video files. */

import { clamp } from '#shared/numbers.ts';
import { newPixelCanvas, type PixelCanvas, viewerShot } from '#window/engine/stills.ts';
import { api, fileUrl } from '#window/state/api.ts';
import { pickMatchRef } from '#window/state/color/match.ts';
import { get, isStillOpen, set } from '#window/state/core.ts';
import { fileName } from '#window/state/media/media.ts';
import { addRefs, showRef } from '#window/state/media/refs.ts';
import { seek } from '#window/state/playhead.ts';
import { settle, waitForFrame } from './waitForViewer.ts';

/**
 * Writes a drawn picture beside the project, and makes it a reference; null when another project was opened meanwhile.
 */
async function keepPicture({ canvas }: PixelCanvas, name: string): Promise<string | null> {
  const { project } = get();
  const png = await canvas.convertToBlob({ type: 'image/png' }).catch(() => null);
  if (!png) return null;
  const path = await api.writeRef(project.id, name, new Uint8Array(await png.arrayBuffer()));
  return isStillOpen(project) ? (addRefs([path])[0] ?? null) : null;
}

/** The same, and picks it as the picture to match. */
export async function keepAsRef(picture: PixelCanvas, name: string): Promise<string | null> {
  const id = await keepPicture(picture, name);
  if (id !== null) pickMatchRef(id, false);
  return id;
}

/** At most so many pixels wide. */
const SHOT = 1920;

/** Keeps the viewer's picture once it is complete; null when there is none, or the film plays. */
async function keepFrame(): Promise<string | null> {
  if (!(await waitForFrame())) return null;
  const { project, playhead } = get();
  const shot = viewerShot(project, Math.min(SHOT, project.width));
  return shot && keepPicture(shot, `Frame ${inHundredths(playhead)}s`);
}

/** Keeps the viewer's picture, and shows it as the reference. */
export async function addRefFromViewer(): Promise<string | null> {
  const id = await keepFrame();
  if (id !== null) showRef(id);
  return id;
}

/** Keeps the viewer's picture, and picks it as the picture to match. */
export async function matchRefFromViewer(): Promise<string | null> {
  const id = await keepFrame();
  if (id !== null) pickMatchRef(id, false);
  return id;
}

function inHundredths(seconds: number): number {
  return Math.round(seconds * 100) / 100;
}

/** The middle of a clip, as the viewer shows it, becomes the picture to match. */
export async function refFromClip(clipId: string): Promise<string | null> {
  const { project } = get();
  const clip = project.clips[clipId];
  if (!clip) return null;
  set({ playing: false });
  seek(clip.start + clip.duration / 2);
  await settle();
  return isStillOpen(project) ? matchRefFromViewer() : null;
}

/** A muted player of a video file, with its first picture loaded. */
export async function videoAt(path: string): Promise<HTMLVideoElement> {
  const video = document.createElement('video');
  video.crossOrigin = 'anonymous';
  video.muted = true;
  video.preload = 'auto';
  const url = await fileUrl(path);
  return new Promise((resolve, reject) => {
    video.onloadeddata = () => resolve(video);
    video.onerror = () => reject(new Error('unreadable'));
    video.src = url;
  });
}

/** A video's last picture lies this much before its end, in seconds. */
const BEFORE_END = 0.05;

export function seekTo(video: HTMLVideoElement, t: number): Promise<void> {
  return new Promise((resolve, reject) => {
    video.onseeked = () => resolve();
    video.onerror = () => reject(new Error('unreadable'));
    video.currentTime = clamp(t, 0, Math.max(0, (video.duration || 0) - BEFORE_END));
  });
}

/** The moments of a whole video are drawn into one picture: this many, each at most this wide in pixels. */
const SPREAD = { columns: 3, rows: 2, width: 640 };

/** The picture to match is taken from a file: at one second, or from all along it. Null when it can't be played here. */
export async function refFromVideo(path: string, when: number | 'spread'): Promise<string | null> {
  const { project } = get();
  const video = await videoAt(path).catch(() => null);
  if (!video) return null;
  const name = fileName(path).replace(/\.[^.]*$/, '');
  const picture = await (when === 'spread' ? drawSpread(video) : drawMoment(video, when)).catch(() => null);
  // Releases the file and its decoder.
  video.removeAttribute('src');
  video.load();
  if (!picture || !isStillOpen(project)) return null;
  return keepAsRef(picture, when === 'spread' ? name : `${name} ${inHundredths(when)}s`);
}

async function drawMoment(video: HTMLVideoElement, t: number): Promise<PixelCanvas> {
  await seekTo(video, t);
  const shrink = Math.min(1, SHOT / video.videoWidth);
  const picture = newPixelCanvas(Math.round(video.videoWidth * shrink), Math.round(video.videoHeight * shrink));
  picture.drawImage(video, 0, 0, picture.canvas.width, picture.canvas.height);
  return picture;
}

async function drawSpread(video: HTMLVideoElement): Promise<PixelCanvas> {
  const { columns, rows } = SPREAD;
  const width = Math.min(SPREAD.width, video.videoWidth);
  const height = Math.round((width * video.videoHeight) / video.videoWidth);
  const picture = newPixelCanvas(width * columns, height * rows);
  for (let i = 0; i < columns * rows; i++) {
    await seekTo(video, (video.duration * (i + 0.5)) / (columns * rows));
    picture.drawImage(video, (i % columns) * width, Math.floor(i / columns) * height, width, height);
  }
  return picture;
}
