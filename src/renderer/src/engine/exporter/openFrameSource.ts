/**
 * Chooses how a video is read: with a decoder if it can read the file, otherwise with a media element, which is slower.
 */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { DecoderSource } from './DecoderSource.ts';
import { ElementSource } from './ElementSource.ts';
import type { FrameSource } from './frameSource.ts';

/** A film's own file, where the viewer plays a copy with smaller pictures. */
export type OwnFile = {
  url: string;
  /** By so many seconds its times are later than those of the copy. */
  later: number;
};

export function ownFile({ path, proxyPath, clock }: Asset): OwnFile | null {
  if (!proxyPath || typeof clock?.own !== 'number') return null;
  return { url: mediaUrl(path), later: clock.own - (clock.played ?? 0) };
}

/** `second` is that of the first frame. */
export async function openFrameSource(url: string, own: OwnFile | null, second: number): Promise<FrameSource> {
  // The decoders are half of the window's code, so they are loaded only for an export.
  const { DecoderSource } = await import('./DecoderSource.ts');
  const sharpest = own && (await openNear(await DecoderSource.open(own.url, own.later), second));
  return sharpest ?? (await DecoderSource.open(url)) ?? ElementSource.open(url);
}

/** Seconds that may be decoded for the first frame. A recording with a single key frame would take hours for its cuts. */
const LONGEST_WAY = 10;

async function openNear(source: DecoderSource | null, second: number): Promise<DecoderSource | null> {
  if (!source) return null;
  // A damaged file may open, and fail here.
  const way = await source.wayTo(second).catch(() => Number.POSITIVE_INFINITY);
  if (way <= LONGEST_WAY) return source;
  source.close();
  return null;
}
