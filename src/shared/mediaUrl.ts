/** The address of a file on disk in the private media scheme. */

import type { Asset } from './project.ts';

export function mediaUrl(path: string): string {
  return `media://local${path.split('/').map(encodeURIComponent).join('/')}`;
}

/**
 * The address of what the window plays for a media item: its preview copy when it has one. It changes when the file
 * does, so that a cache by address never returns the old content.
 */
export function assetUrl({ path, proxyPath, modified }: Pick<Asset, 'path' | 'proxyPath' | 'modified'>): string {
  const time = modified === undefined ? '' : `?${modified}`;
  return mediaUrl(proxyPath ?? path) + time;
}
