/** Where the page's own files come from: a private scheme of the host, or a development server. */

import type { Start } from '../wire.ts';
import { handlerOf } from './protocol.ts';

/** Answers for an address on the page's origin; the page itself is at "/". */
export type Site = (address: string) => Promise<Response>;

export function siteAt(page: string): Site {
  const handler = handlerOf(page);
  return async (address) => {
    const url = new URL(address, page).href;
    if (handler) return handler(new Request(url));
    const { status, headers, body } = await fetch(url);
    return new Response(body, { status, headers: { 'content-type': headers.get('content-type') ?? '' } });
  };
}

/** Chromium offers to translate a page in another language than the user's, and nothing else keeps it from that. */
const NO_TRANSLATION = '<meta name="google" content="notranslate">';

/**
 * Puts the preload script before everything else that a page runs. It finds what it would find in Electron around itself;
 * of the environment only those variables that it names. The nonce is what the page's policy knows it by.
 */
export function withPreload(html: string, code: string, start: Start, nonce: string): string {
  const names = [...code.matchAll(/process\.env\.(\w+)/g)].map(([, name = '']) => name);
  const env = Object.fromEntries(names.map((name) => [name, process.env[name]]));
  const given = [{ platform: process.platform, env }, start].map((value) => JSON.stringify(value)).join(', ');
  const script = `((process, shellStart) => {\n${code}\n})(${given});`;
  const safe = script.replaceAll('</script', '<\\/script').replaceAll('<!--', '<\\!--');
  const head = /^\s*(<!doctype[^>]*>)?\s*(<html[^>]*>)?\s*(<head[^>]*>)?/i.exec(html)?.[0] ?? '';
  return `${head}${NO_TRANSLATION}<script nonce="${nonce}">${safe}</script>${html.slice(head.length)}`;
}
