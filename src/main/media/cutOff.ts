/**
 * Tells whether a film was cut off, as by an interrupted copying or download. Its beginning still tells the whole
 * length.
 */

import { waitForDrive } from '../drives.ts';

/** Enough for the beginning of each part that is looked at, in bytes. */
const HEAD = 64;

/** Whether a file ends before what it announces does. `format` is ffprobe's name for its format. */
export async function isCutOff(path: string, size: number, format = ''): Promise<boolean> {
  const read = async (at: number, length = HEAD) => Buffer.from(await waitForDrive('part', [path, at, length]));
  if (format.startsWith('matroska')) return segmentEnd(await read(0)) > size;
  if (!format.startsWith('mov')) return false;
  let at = 0;
  let last = 0;
  while (at < size) {
    const head = await read(at);
    const type = head.toString('latin1', 4, 8);
    if (type === PIECE && last === 0) {
      last = await findLastPiece(read, size);
      at = last;
      continue;
    }
    const told = head.length < 16 ? 0 : head.readUInt32BE(0);
    const length = told === 1 ? Number(head.readBigUInt64BE(8)) : told;
    // The last part may have no length, and go on to the end of the file.
    if (length < 8) return false;
    at += length;
    if (type === 'mdat') break;
  }
  return at > size;
}

/** Recordings often consist of many pieces, which begin with this. */
const PIECE = 'moof';
/** How much is searched at a time, in bytes. */
const SEARCHED = 1 << 20;

async function findLastPiece(read: (at: number, length: number) => Promise<Buffer>, size: number): Promise<number> {
  let from = size;
  let found = -1;
  while (found < 0 && from > 0) {
    from = Math.max(0, from - SEARCHED);
    found = (await read(from, SEARCHED + PIECE.length)).lastIndexOf(PIECE);
  }
  // Its length comes before its name.
  return from + found - 4;
}

const SEGMENT = Buffer.from('18538067', 'hex');

/** Where the part ends that holds all of a Matroska film; 0 when it doesn't say. */
function segmentEnd(head: Buffer): number {
  const at = head.indexOf(SEGMENT) + SEGMENT.length;
  // The first bit that is set tells how many bytes the number has. Live recordings set all others, too.
  const length = Math.clz32(head[at]!) - 23;
  const [first, ...others] = head.subarray(at, at + length);
  const end = at + length + others.reduce((sum, byte) => 256 * sum + byte, first! & (0xff >> length));
  return Number.isSafeInteger(end) ? end : 0;
}
