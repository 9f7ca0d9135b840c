/** The program's host without its shell: answers the page's exports and its requests for media files over HTTP. */

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import * as exports from '#main/media/export.ts';
import { fileExists } from '#main/wholeFile.ts';
import { answerMedia } from '#main/window/mediaScheme.ts';

export type Host = {
  url: string;
  /** What the page has sent since the last export began. */
  frames: Buffer[];
  close(): void;
};

/**
 * Starts the server and returns once it listens. Paths that name a request go to the export
 * functions, and all others are taken for media files.
 */
export async function startHost(): Promise<Host> {
  const frames: Buffer[] = [];
  const requests: Record<string, (id: string, body: Buffer) => unknown> = {
    exportStart: (_, job) => {
      // Emptied in place, since the returned host holds this same array.
      frames.length = 0;
      return exports.exportStart(JSON.parse(job.toString()));
    },
    exportFrame: (id, pixels) => {
      frames.push(pixels);
      return exports.exportFrame(id, pixels);
    },
    exportFinish: exports.exportFinish,
    // The page sends an empty id when it has none.
    exportCancel: (id) => exports.exportCancel(id || undefined),
    fileExists: (_, path) => fileExists(path.toString()),
  };

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // Lets the page read the answers whatever origin it was loaded from.
    response.setHeader('Access-Control-Allow-Origin', '*');
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost');
    const asked = requests[pathname.slice(1)];
    if (!asked) {
      const range = request.headers.range;
      // Restores the address that `connectHost` replaced with this server's. The range goes along,
      // so that a media element can ask for parts of a file.
      const file = await answerMedia(new Request(`media://local${pathname}`, { headers: range ? { range } : {} }));
      response.writeHead(file.status, Object.fromEntries(file.headers));
      response.end(Buffer.from(await file.arrayBuffer()));
      return;
    }
    try {
      const value = await asked(searchParams.get('id') ?? '', await buffer(request));
      // `undefined` has no JSON, and the page parses every answer, so it becomes null.
      response.end(JSON.stringify(value ?? null));
    } catch (error) {
      // The page's `ask` throws this text as an error, so a failure here reaches the export as a
      // rejected call.
      response.writeHead(500).end(String(error));
    }
  }

  const server = createServer(answer);
  // Port 0 lets the system pick a free one, which can only be read once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  const port = typeof address === 'object' ? address?.port : 0;
  return { url: `http://127.0.0.1:${port}`, frames, close: () => server.close() };
}
