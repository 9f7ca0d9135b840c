/** Answers the page's requests to the loopback server (server.ts): the page itself, its files, and media files. */

import { randomBytes } from 'node:crypto';
import { slotWorker } from '../slotWorker.ts';
import { MEDIA_PATH, ORIGIN, type PageStart, SLOT_WORKER_PATH } from '../wire.ts';
import { forwardMediaRequest } from './protocol.ts';
import { type Site, withPreload } from './site.ts';

export type Page = {
  site: Site;
  preload: string;
  /** Called each time that the page is loaded. */
  start(): PageStart;
  fail(reason: string): void;
};

export async function answerRequest(page: Promise<Page>, request: Request, path: string): Promise<Response> {
  const address = request.url.slice(ORIGIN.length);
  if (path.startsWith(MEDIA_PATH)) return forwardMediaRequest(request, `media://${address.slice(MEDIA_PATH.length)}`);
  if (path === SLOT_WORKER_PATH) {
    return new Response(`(${slotWorker})();`, { headers: { 'content-type': 'text/javascript' } });
  }
  // Browsers ask for this by themselves.
  if (path === '/favicon.ico') return new Response(null, { status: 204 });

  const { site, preload, start, fail } = await page;
  const response = await site(address);
  if (path !== '/') return response;
  if (!response.ok) {
    fail(`The page can’t be read (${response.status})`);
    return response;
  }
  const nonce = randomBytes(16).toString('base64');
  const headers = new Headers({ 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  const policy = response.headers.get('content-security-policy');
  if (policy) headers.set('content-security-policy', policy.replace('script-src', `$& 'nonce-${nonce}'`));
  return new Response(withPreload(await response.text(), preload, start(), nonce), { headers });
}
