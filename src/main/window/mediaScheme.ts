/** Answers the window's requests for media files, whole or in byte ranges, so that players can seek in large files. */

import { extname } from 'node:path';
import { openParts, type PartedFile } from '../drives.ts';
import { openDownloadingFile } from '../links/downloadingFile.ts';

/** How much is read at a time, in bytes. */
const PIECE = 1 << 19;

const TYPES: Record<string, string> = {
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.mkv': 'video/x-matroska',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.flac': 'audio/flac',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.aif': 'audio/aiff',
  '.aiff': 'audio/aiff',
  '.caf': 'audio/x-caf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.jfif': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.cube': 'text/plain',
};

export async function answerMedia(request: Request): Promise<Response> {
  const path = pathOf(request.url);
  if (path === null) return new Response('not an address', { status: 400 });
  const coming = await openDownloadingFile(path);
  // This waits for a drive that hangs. Players and exports need the file, and the drive may answer again.
  const file = coming ?? (await openParts(path, request.signal));
  if (!file) return new Response('not found', { status: 404 });
  const { size } = file;

  const headers = new Headers({
    'Content-Type': TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream',
    'Accept-Ranges': 'bytes',
    'Access-Control-Allow-Origin': '*',
    'Cache-Control': 'no-cache',
  });
  // A range in the answer tells the player that it can ask for parts of a file that is still being downloaded.
  const range = askedRange(request.headers.get('Range'), size) ?? (coming && { start: 0, end: size - 1 });
  if (range && range.start > range.end) {
    headers.set('Content-Range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  if (range) headers.set('Content-Range', `bytes ${start}-${end}/${size}`);
  headers.set('Content-Length', String(end - start + 1));
  const bytes = 'read' in file ? file.read(start, end, request.signal) : bytesOf(file, start, end);
  return new Response(bytes, { status: range ? 206 : 200, headers });
}

function pathOf(address: string): string | null {
  try {
    return decodeURIComponent(new URL(address).pathname);
  } catch {
    return null;
  }
}

/**
 * The first range that a header asks for, both ends included. Its start lies after its end when the file is too short
 * for it.
 */
function askedRange(header: string | null, size: number): { start: number; end: number } | null {
  const range = /bytes=(\d*)-(\d*)/.exec(header ?? '');
  if (!range || size === 0) return null;
  const [, first, last] = range;
  if (!first && last) return { start: Math.max(0, size - Number(last)), end: size - 1 };
  return { start: Number(first), end: last ? Math.min(Number(last), size - 1) : size - 1 };
}

/**
 * A file's bytes from `start` to `end`, read when they are asked for. The file isn't kept open, since a reader may
 * never come back.
 */
function bytesOf(file: PartedFile, start: number, end: number): ReadableStream<Uint8Array> {
  let at = start;
  return new ReadableStream({
    async pull(controller) {
      const piece = await file.part(at, Math.min(PIECE, end + 1 - at));
      at += piece.length;
      if (piece.length > 0) controller.enqueue(piece);
      if (piece.length === 0 || at > end) controller.close();
    },
  });
}
