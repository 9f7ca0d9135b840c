/** Which source reads a video: a decoder where it can, else a media element, which is slower but plays anything. */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { ElementSource } from './ElementSource.ts';
import type { FrameSource } from './frameSource.ts';

/** The item's own file comes before its preview copy, which would lower the film's quality. */
export async function openFrameSource(asset: Asset): Promise<FrameSource> {
  const own = asset.proxyPath ? await openDecoder(mediaUrl(asset.path)) : null;
  return own ?? openFrameSourceUrl(assetUrl(asset), asset.fps);
}

export async function openFrameSourceUrl(url: string, fps: number): Promise<FrameSource> {
  return (await openDecoder(url)) ?? ElementSource.open(url, fps);
}

/** The decoders are half of the window's code, so they are loaded only when a film is made. */
async function openDecoder(url: string): Promise<FrameSource | null> {
  const { DecoderSource } = await import('./DecoderSource.ts');
  return DecoderSource.open(url);
}
