/**
 * Serves the files of the editor's page under an address scheme of its own. The page may connect to nobody but the
 * host.
 */

import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';

export const PAGE_SCHEME = 'qirvane';
export const PAGE = `${PAGE_SCHEME}://editor/`;

const FOLDER = join(import.meta.dirname, '../window');

/** The page shows text from other people. Scripts hidden in such text don't run, and can't connect to anyone. */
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

/** Files that the build names by a hash of their content. They never change. */
const HASHED = /^\/assets\/.+-[\w-]{8}\.\w+$/;

export async function answerPage({ url }: Request): Promise<Response> {
  try {
    // Joined to "/" first, a path with ".." can't leave the folder.
    const path = join('/', decodeURIComponent(new URL(url).pathname));
    const file = join(FOLDER, path === '/' ? 'index.html' : path);
    const headers = new Headers({ 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' });
    // The cache also keeps the compiled code of scripts.
    if (HASHED.test(path)) headers.set('Cache-Control', 'max-age=31536000, immutable');
    else headers.set('Content-Security-Policy', POLICY);
    return new Response(await readFile(file), { headers });
  } catch {
    return new Response('not found', { status: 404 });
  }
}
