/**
 * Chooses how a video is read: with a decoder if it can read the file, otherwise with a media element, which is slower.
 */

import { ElementSource } from './ElementSource.ts';
import type { FrameSource } from './frameSource.ts';

export async function openFrameSource(url: string): Promise<FrameSource> {
  // The decoders are half of the window's code, so they are loaded only for an export.
  const { DecoderSource } = await import('./DecoderSource.ts');
  return (await DecoderSource.open(url)) ?? ElementSource.open(url);
}
