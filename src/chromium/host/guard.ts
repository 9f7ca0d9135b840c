/**
 * Checks requests to the loopback server, through which every file of the user can be read. Only this run's browser has
 * the key, and in it only the editor's own page is answered.
 */

import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { HOST, MEDIA_HOST, ORIGIN } from '../wire.ts';

export const KEY_COOKIE = 'key';

type Asked = Pick<IncomingMessage, 'headers' | 'url'>;

export function isOwnPage(asked: Asked, key: string): boolean {
  return (asked.headers.origin ?? ORIGIN) === ORIGIN && isSame(givenKey(asked), key);
}

function givenKey({ headers: { host, cookie = '' }, url = '' }: Asked): string {
  // The page sends no cookies to another origin, so the addresses of media files begin with the key.
  if (host === MEDIA_HOST) return url.split('/')[1] ?? '';
  if (host !== HOST) return '';
  const given = cookie.split('; ').find((part) => part.startsWith(`${KEY_COOKIE}=`));
  return given?.slice(KEY_COOKIE.length + 1) ?? '';
}

/** Always takes the same time, so that nobody can guess the key by measuring it. */
function isSame(given: string, key: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(key)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** The path of a request, decoded; null when it isn't well formed or climbs out of its folder. */
export function plainPath(address: string): string | null {
  try {
    const path = decodeURIComponent(address.replace(/[?#].*/s, ''));
    const climbs = path.split(/[/\\]/).includes('..');
    return path.startsWith('/') && !climbs && !path.includes('\0') ? path : null;
  } catch {
    return null;
  }
}
