/** Which source reads a video: a decoder where it can, else a media element, which is slower but plays anything. */

import { ElementSource } from './ElementSource.ts';
import type { FrameSource } from './frameSource.ts';

export async function openFrameSource(url: string): Promise<FrameSource> {
  // The decoders are half of the window's code, so they are loaded only when a film is made.
  const { DecoderSource } = await import('./DecoderSource.ts');
  return (await DecoderSource.open(url)) ?? ElementSource.open(url);
}
