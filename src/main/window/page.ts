/** The editor's page: its files come from a scheme of its own, and it speaks with nobody but the host. */

import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';

export const PAGE_SCHEME = 'qirvane';
export const PAGE = `${PAGE_SCHEME}://editor/`;

const FOLDER = join(import.meta.dirname, '../window');

/** Text from elsewhere is shown in the page. Whatever may be hidden in it neither runs nor calls anyone. */
const POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  "img-src 'self' data: blob: media:",
  "media-src 'self' blob: media:",
  "connect-src 'self' media:",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

/** What the build names by a hash of its content never changes. */
const HASHED = /^\/assets\/.+-[\w-]{8}\.\w+$/;

export async function answerPage({ url }: Request): Promise<Response> {
  try {
    // Joined to the root first, a path can't climb out of the folder.
    const path = join('/', decodeURIComponent(new URL(url).pathname));
    const file = join(FOLDER, path === '/' ? 'index.html' : path);
    const headers = new Headers({ 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' });
    // From its cache the window also takes a script's compiled code.
    if (HASHED.test(path)) headers.set('Cache-Control', 'max-age=31536000, immutable');
    else headers.set('Content-Security-Policy', POLICY);
    return new Response(await readFile(file), { headers });
  } catch {
    return new Response('not found', { status: 404 });
  }
}
