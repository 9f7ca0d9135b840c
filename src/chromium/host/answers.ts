/** Answers the page's requests to the loopback server (server.ts): the page itself, its files, and media files. */

import { randomBytes } from 'node:crypto';
import { slotWorker } from '../slotWorker.ts';
import { MEDIA_ORIGIN, ORIGIN, type PageStart, SLOT_WORKER_PATH } from '../wire.ts';
import { forwardMediaRequest } from './protocol.ts';
import { type Site, withPreload } from './site.ts';

export type Page = {
  site: Site;
  preload: string;
  /** What the addresses of media files begin with. */
  media: string;
  /** Called each time that the page is loaded. */
  start(): PageStart;
  fail(reason: string): void;
};

export async function answerRequest(page: Promise<Page>, request: Request, path: string): Promise<Response> {
  if (path === SLOT_WORKER_PATH) {
    return new Response(`(${slotWorker})();`, { headers: { 'content-type': 'text/javascript' } });
  }
  // Browsers ask for this by themselves.
  if (path === '/favicon.ico') return new Response(null, { status: 204 });

  const { site, preload, media, start, fail } = await page;
  if (request.url.startsWith(media)) return forwardMediaRequest(request, request.url.replace(media, 'media://'));
  const response = await site(request.url.slice(ORIGIN.length));
  if (path !== '/') return response;
  if (!response.ok) {
    fail(`The page can’t be read (${response.status})`);
    return response;
  }
  const nonce = randomBytes(16).toString('base64');
  const headers = new Headers({ 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  const policy = response.headers.get('content-security-policy');
  if (policy) {
    const allowed = policy.replace('script-src', `$& 'nonce-${nonce}'`).replaceAll('media:', `$& ${MEDIA_ORIGIN}`);
    headers.set('content-security-policy', allowed);
  }
  return new Response(withPreload(await response.text(), preload, start(), nonce), { headers });
}
