/** What the preview's tests work with, in the page. */

import '#window/state/testing.ts';
import { viewerSound } from '#window/engine/preview/SoundBus.ts';
import { preview } from '#window/engine/preview.ts';
import { get, set } from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { WAIT_LIMIT } from '../limits.ts';

export { get, preview, set, viewerSound };

/** Makes every media element play this file, whatever its address is, since there is no media scheme here. */
export function playEverywhere(video: string): void {
  const bytes = Uint8Array.from(atob(video), (letter) => letter.charCodeAt(0));
  const url = URL.createObjectURL(new Blob([bytes], { type: 'video/mp4' }));
  const src = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'src');
  Object.defineProperty(HTMLMediaElement.prototype, 'src', {
    set(this: HTMLMediaElement) {
      src?.set?.call(this, url);
    },
  });
}

/** Opens a project whose clips show the video, and a viewer of its size. */
export function open(clips: Parameters<typeof projectWith>[0]): HTMLCanvasElement {
  const project = projectWith(clips.map((clip) => ({ ...clip, assetId: 'video' })));
  project.assets.video = asset({ id: 'video', width: 64, height: 36 });
  set({ project, playhead: 0, playing: false });
  const canvas = document.createElement('canvas');
  preview.detach();
  preview.attach(canvas);
  preview.setViewport(64, 36);
  return canvas;
}

/** Reads a frame's number from its brightness. */
export function frameIn(pixels: Uint8Array | null): number | null {
  return pixels && Math.round((pixels[0]! * 219) / 255 / 4);
}

export function frame(): number | null {
  return frameIn(preview.grab(1, 1));
}

/** Waits until the condition holds, but not for ever: the test then shows what there is instead. */
export async function until(condition: () => boolean): Promise<void> {
  const end = performance.now() + WAIT_LIMIT;
  while (!condition() && performance.now() < end) await wait(20);
}

export function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
