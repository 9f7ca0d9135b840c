/** Electron's `protocol`: private address schemes, which the host answers itself. */

type Handler = (request: Request) => Response | Promise<Response>;

const handlers = new Map<string, Handler>();

export const protocol = {
  /** Not needed: the page reaches the schemes through the loopback server. */
  registerSchemesAsPrivileged(): void {},
  handle(scheme: string, handler: Handler): void {
    handlers.set(scheme, handler);
  },
};

/** The handler for an address's scheme; null when the host has none. */
export function handlerOf(address: string): Handler | null {
  return handlers.get(address.split(':', 1)[0]!) ?? null;
}

/**
 * How much a player gets at once, in bytes. It keeps its connection until it has read everything, and a page has only
 * six.
 */
const PLAYER_PIECE = 1 << 22;

/** Passes a request for a media file to the host's handler. Players get the file in pieces. */
export async function forwardMediaRequest(request: Request, address: string): Promise<Response> {
  const handler = handlerOf(address);
  if (!handler) return new Response('not found', { status: 404 });
  const headers = new Headers(request.headers);
  const start = /^bytes=(\d+)-$/.exec(headers.get('range') ?? '')?.[1];
  const isPlayer = /^(audio|video)$/.test(headers.get('sec-fetch-dest') ?? '');
  if (isPlayer && start) headers.set('range', `bytes=${start}-${Number(start) + PLAYER_PIECE - 1}`);
  const response = await handler(new Request(address, { headers, signal: request.signal }));
  // Films would only fill the browser's cache on disk.
  response.headers.set('cache-control', 'no-store');
  return response;
}
