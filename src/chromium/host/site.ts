/** Gets the page's own files from a private scheme of the host or a development server, and adds the preload script. */

import type { PageStart } from '../wire.ts';
import { handlerOf } from './protocol.ts';

/** Returns the file for an address on the page's origin. The page itself is "/". */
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

/** Stops Chromium from offering to translate the page. No setting does this. */
const NO_TRANSLATION = '<meta name="google" content="notranslate">';

/**
 * Puts the preload script into the page, before all other scripts. As in Electron it has `process`, but only with those
 * environment variables that it names. The page's policy allows it by the nonce.
 */
export function withPreload(html: string, code: string, start: PageStart, nonce: string): string {
  const names = [...code.matchAll(/process\.env\.(\w+)/g)].map(([, name = '']) => name);
  const env = Object.fromEntries(names.map((name) => [name, process.env[name]]));
  const given = [{ platform: process.platform, env }, start].map((value) => JSON.stringify(value)).join(', ');
  const script = `((process, shellStart) => {\n${code}\n})(${given});`;
  const safe = script.replaceAll('</script', '<\\/script').replaceAll('<!--', '<\\!--');
  const head = /^\s*(<!doctype[^>]*>)?\s*(<html[^>]*>)?\s*(<head[^>]*>)?/i.exec(html)?.[0] ?? '';
  return `${head}${NO_TRANSLATION}<script nonce="${nonce}">${safe}</script>${html.slice(head.length)}`;
}
