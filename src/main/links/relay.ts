/** Lets ffprobe read the file behind a link, and nothing else. By itself it would follow redirects to any address. */

import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { fetchLink } from './fetchLink.ts';

const RELAYED_HEADERS = ['content-type', 'content-length', 'content-range', 'accept-ranges'];

/** `size` in bytes. */
type Link = { url: string; size: number };

/** Calls `read` with an address on this computer that answers with the link's file until `read` has ended. */
export async function withRelay<T>(link: Link, read: (address: string) => Promise<T>): Promise<T> {
  // A random path, so that other programs on this computer can't read the file.
  const path = `/${randomUUID()}`;
  const server = createServer((request, response) => {
    if (request.url !== path) response.writeHead(404).end();
    else passOn(link, request, response).catch(() => response.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  try {
    return await read(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`);
  } finally {
    server.close();
    server.closeAllConnections();
  }
}

async function passOn({ url, size }: Link, { headers }: IncomingMessage, response: ServerResponse): Promise<void> {
  const left = new AbortController();
  response.on('close', () => left.abort());
  const [, first = 0] = /^bytes=(\d+)-/.exec(headers.range ?? '') ?? [];
  const answer = await fetchLink(url, { range: `${first}-${size - 1}`, signal: left.signal });
  const known = RELAYED_HEADERS.flatMap((name) => {
    const value = answer.headers.get(name);
    return value === null ? [] : [[name, value] as const];
  });
  response.writeHead(answer.status, Object.fromEntries(known));
  if (answer.body) await pipeline(answer.body, response);
  else response.end();
}
