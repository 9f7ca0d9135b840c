/** The address of a file on disk in the private media scheme. */

import type { Asset } from './project.ts';

export function mediaUrl(path: string): string {
  return `media://local${path.split('/').map(encodeURIComponent).join('/')}`;
}

/** The address of what the window plays for a media item: its preview copy when it has one. */
export function assetUrl(asset: Pick<Asset, 'path' | 'proxyPath'>): string {
  return mediaUrl(asset.proxyPath ?? asset.path);
}
