/** For tests: a server on this computer that shares files. Each file says how it is answered. */

import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll } from 'vitest';

export type SharedFile = {
  bytes: Uint8Array;
  type?: string;
  disposition?: string;
  /** Every request is answered with the whole file. */
  knowsNoRanges?: boolean;
  hidesSize?: boolean;
  /** The first downloads break off after so many bytes, one number for each. Later ones are complete. */
  breaks?: number[];
  /** Requests are redirected there. */
  leadsTo?: string;
  /** Downloads wait for this promise. */
  held?: Promise<void>;
};

/** By path. */
export const sharedFiles: Record<string, SharedFile> = {};
/** All requests so far, as "path range". */
export const requestLog: string[] = [];

const server = createServer(async ({ url = '', headers }, answer) => {
  const file = sharedFiles[url];
  const range = headers.range ?? '';
  requestLog.push(`${url} ${range}`.trim());
  if (!file || file.leadsTo) {
    answer.writeHead(file ? 302 : 404, { Location: file?.leadsTo ?? '' }).end();
    return;
  }
  const { bytes, type = 'video/mp4', disposition, hidesSize, knowsNoRanges } = file;
  const [, first, last] = (!knowsNoRanges && /^bytes=(\d+)-(\d*)$/.exec(range)) || [];
  const start = Number(first ?? 0);
  const end = Math.min(last ? Number(last) : bytes.length - 1, bytes.length - 1);
  const part = bytes.subarray(start, end + 1);
  answer.writeHead(first ? 206 : 200, {
    'Content-Type': type,
    ...(disposition && { 'Content-Disposition': disposition }),
    ...(first && { 'Content-Range': `bytes ${start}-${end}/${hidesSize ? '*' : bytes.length}` }),
    ...(!hidesSize && { 'Content-Length': part.length }),
  });
  // ffprobe and the like ask for a part of the file, with an end.
  const isDownload = !last && headers['user-agent']?.endsWith('Qirvane');
  if (isDownload) await file.held;
  const stop = isDownload ? file.breaks?.shift() : undefined;
  if (stop === undefined) answer.end(part);
  else answer.write(part.subarray(0, stop), () => setTimeout(() => answer.destroy(), 20));
});
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

export const SERVER = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
