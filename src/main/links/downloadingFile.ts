/**
 * Reads files that are still being downloaded as if they were here: the part that has arrived from the disk, and the
 * rest directly from the link.
 */

import { open } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { partPath } from './cloudPaths.ts';
import { type Download, downloadOf } from './downloads.ts';
import { fetchLink, partOfFile } from './fetchLink.ts';

/** In bytes. */
const PIECE = 1 << 18;
const ASKED_AT_ONCE = 1 << 20;
/** A reader waits for the download when it is less than this far ahead of it, in bytes. */
const NEAR = 3 << 17;
/** How long a reader waits each time, in milliseconds, and how often while the download makes no progress. */
const WAIT = 120;
const MOST_WAITS = 40;

export type DownloadingFile = {
  /** Size of the whole file, in bytes. */
  size: number;
  /** Its bytes from `start` to `end`, both included. */
  read(start: number, end: number, signal: AbortSignal): ReadableStream<Uint8Array>;
};

/** Returns null when no file is being downloaded to this path. */
export async function openDownloadingFile(path: string): Promise<DownloadingFile | null> {
  const download = await downloadOf(path);
  return download
    ? { size: download.total, read: (start, end, signal) => streamOf(piecesOf(download, start, end, signal)) }
    : null;
}

function streamOf(pieces: AsyncGenerator<Uint8Array, void>): ReadableStream<Uint8Array> {
  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await pieces.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    async cancel() {
      await pieces.return();
    },
  });
}

async function* piecesOf(
  download: Download,
  start: number,
  end: number,
  signal: AbortSignal,
): AsyncGenerator<Uint8Array, void> {
  let at = start;
  let waits = 0;
  let seen = -1;
  while (at <= end && !signal.aborted) {
    const { piece, have } = await readHere(download.path, at, Math.min(PIECE, end + 1 - at));
    if (piece.length > 0) {
      at += piece.length;
      yield piece;
    } else if (at < have) return;
    else if (at - have < NEAR && waits < MOST_WAITS && download.state === 'running') {
      waits = have === seen ? waits + 1 : 0;
      seen = have;
      await pause(WAIT);
    } else {
      waits = 0;
      const before = at;
      for await (const sent of askLink(download.url, at, Math.min(end, at + ASKED_AT_ONCE - 1), signal)) {
        at += sent.length;
        yield sent;
      }
      if (at === before) return;
    }
  }
}

/**
 * Reads from the part that has arrived, whose size is `have`. The file may be renamed to its final name at any moment.
 */
async function readHere(path: string, at: number, length: number): Promise<{ piece: Uint8Array; have: number }> {
  const file = await open(path)
    .catch(() => open(partPath(path)))
    .catch(() => open(path))
    .catch(() => null);
  if (!file) return { piece: new Uint8Array(), have: 0 };
  try {
    const { size: have } = await file.stat();
    const piece = new Uint8Array(Math.max(0, Math.min(length, have - at)));
    const { bytesRead } = await file.read(piece, 0, piece.length, at);
    return { piece: piece.subarray(0, bytesRead), have };
  } finally {
    await file.close();
  }
}

/** Reads from the link. Yields nothing without a connection, or when the link answers with another part of the file. */
async function* askLink(url: string, first: number, last: number, signal: AbortSignal): AsyncGenerator<Uint8Array> {
  const answer = await fetchLink(url, { range: `${first}-${last}`, signal }).catch(() => null);
  if (!answer) return;
  if (!answer.body || partOfFile(answer)?.start !== first) return answer.body?.cancel();
  let left = last + 1 - first;
  for await (const piece of answer.body) {
    yield piece.subarray(0, left);
    left -= piece.length;
    if (left <= 0) return;
  }
}
