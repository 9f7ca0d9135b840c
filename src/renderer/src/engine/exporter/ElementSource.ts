/** Reads a video's frames by seeking a hidden media element. */

import { type FrameSource, INTO_FRAME, type SourceFrame } from './frameSource.ts';

/** How long an element may take, in milliseconds. */
const LOADING = 15_000;
const SEEKING = 10_000;
const PRESENTING = 120;

/** The end of a file shows no picture. Seconds. */
const BEFORE_END = 0.02;

export class ElementSource implements FrameSource {
  readonly kind = 'element';
  private readonly el = document.createElement('video');
  private readonly fps: number;
  private frameIndex = -1;
  private shown: SourceFrame | null = null;

  private constructor(fps: number) {
    this.fps = fps || 30;
  }

  static async open(url: string, fps: number): Promise<ElementSource> {
    const source = new ElementSource(fps);
    const { el } = source;
    el.crossOrigin = 'anonymous';
    el.muted = true;
    el.preload = 'auto';
    el.playsInline = true;
    el.src = url;
    await once(el, ['loadeddata', 'error'], LOADING);
    return source;
  }

  async frameAt(second: number): Promise<SourceFrame | null> {
    const { el } = this;
    // A file that didn't load is never sought.
    if (el.readyState === HTMLMediaElement.HAVE_NOTHING) return null;
    const last = el.duration > 0 ? Math.max(0, el.duration - BEFORE_END) : Number.POSITIVE_INFINITY;
    const target = Math.min(Math.max(0, second), last) + INTO_FRAME;
    const index = Math.floor(target * this.fps);
    if (index !== this.frameIndex) {
      await this.seek(target);
      this.frameIndex = index;
      this.shown = null;
    }
    if (el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return null;
    this.shown ??= { image: el, width: el.videoWidth, height: el.videoHeight };
    return this.shown;
  }

  private async seek(second: number): Promise<void> {
    const { el } = this;
    const presented = new Promise<void>((resolve) => {
      el.requestVideoFrameCallback(() => resolve());
    });
    const sought = once(el, ['seeked', 'error'], SEEKING);
    el.currentTime = second;
    await sought;
    await Promise.race([presented, wait(PRESENTING)]);
  }

  close(): void {
    // Without a source the element lets go of the file.
    this.el.removeAttribute('src');
    this.el.load();
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Ends with the first of the events, or else when the time is over. */
function once(el: HTMLMediaElement, events: string[], milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const waiting = new AbortController();
    const end = () => {
      clearTimeout(timer);
      waiting.abort();
      resolve();
    };
    const timer = setTimeout(end, milliseconds);
    for (const event of events) el.addEventListener(event, end, { signal: waiting.signal });
  });
}
