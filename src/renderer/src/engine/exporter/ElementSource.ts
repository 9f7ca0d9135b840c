/**
 * The slow `FrameSource`: seeks a hidden media element to each frame. It reads everything that the browser can play.
 */

import { waitForPicture } from '#window/state/media/playableAsset.ts';
import { seekTime } from '../playerTime.ts';
import type { FrameSource, SourceFrame } from './frameSource.ts';

/** The longest that each step of an element may take, in milliseconds. */
const LOADING = 15_000;
const SEEKING = 10_000;
const PRESENTING = 120;

export class ElementSource implements FrameSource {
  readonly kind = 'element';
  private readonly el = document.createElement('video');
  /** The second of the last seek. */
  private soughtSecond = Number.NaN;
  private shown: SourceFrame | null = null;

  static async open(url: string): Promise<ElementSource> {
    const source = new ElementSource();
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
    // Nothing has loaded, so there is nothing to seek in.
    if (el.readyState === HTMLMediaElement.HAVE_NOTHING) return null;
    if (second !== this.soughtSecond) {
      await this.seek(seekTime(second, el.duration));
      this.soughtSecond = second;
      this.shown = null;
    }
    if (el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return null;
    if (!this.shown) {
      const start = await waitForPicture(el);
      if (start === null) return null;
      this.shown = { image: el, width: el.videoWidth, height: el.videoHeight, start };
    }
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
    // Without a source the element releases the file.
    this.el.removeAttribute('src');
    this.el.load();
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Resolves with the first of the events, or when the time is over. */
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
