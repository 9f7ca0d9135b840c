/** Where the page's own files come from: a folder, or a development server. */

import { readFile } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import type { Start } from '../wire.ts';

/** Answers for a path, decoded, and for the address as it was asked; the page itself is at "/". */
export type Site = (path: string, address: string) => Promise<Response>;

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.map': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};

/** What the build names by a hash of its content never changes. */
const HASHED = /^\/assets\/.+-[\w-]{8}\.\w+$/;

export function fileSite(page: string): Site {
  return async (path) => {
    const file = join(dirname(page), path === '/' ? basename(page) : path);
    try {
      const headers = new Headers({ 'content-type': TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream' });
      // From its cache the browser also takes a script's compiled code.
      if (HASHED.test(path)) headers.set('cache-control', 'max-age=31536000, immutable');
      return new Response(await readFile(file), { headers });
    } catch {
      return new Response('not found', { status: 404 });
    }
  };
}

export function serverSite(server: string): Site {
  return async (_, address) => {
    const { status, headers, body } = await fetch(new URL(address, server));
    return new Response(body, { status, headers: { 'content-type': headers.get('content-type') ?? '' } });
  };
}

/** Chromium offers to translate a page in another language than the user's, and nothing else keeps it from that. */
const NO_TRANSLATION = '<meta name="google" content="notranslate">';

/**
 * Puts the preload script before everything else that a page runs. It finds what it would find in Electron around itself;
 * of the environment only those variables that it names.
 */
export function withPreload(html: string, code: string, start: Start): string {
  const names = [...code.matchAll(/process\.env\.(\w+)/g)].map(([, name = '']) => name);
  const env = Object.fromEntries(names.map((name) => [name, process.env[name]]));
  const given = [{ platform: process.platform, env }, start].map((value) => JSON.stringify(value)).join(', ');
  const script = `((process, shellStart) => {\n${code}\n})(${given});`;
  const safe = script.replaceAll('</script', '<\\/script').replaceAll('<!--', '<\\!--');
  const head = /^\s*(<!doctype[^>]*>)?\s*(<html[^>]*>)?\s*(<head[^>]*>)?/i.exec(html)?.[0] ?? '';
  return `${head}${NO_TRANSLATION}<script>${safe}</script>${html.slice(head.length)}`;
}
