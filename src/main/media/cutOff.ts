/**
 * Tells whether a film was cut off, as by an interrupted copying or download. Its beginning still tells the whole
 * length.
 */

import { waitForDrive } from '../drives.ts';

/** Enough for the beginning of each part that is looked at, in bytes. */
const HEAD = 64;

/**
 * Whether a file ends before what it announces does. `format` is ffprobe's name for its format. Some recorders announce
 * too much, so this alone doesn't show that something is missing.
 */
export async function isTooShort(path: string, size: number, format = ''): Promise<boolean> {
  const read = async (at: number) => Buffer.from(await waitForDrive('part', [path, at, HEAD]));
  if (format.startsWith('matroska')) return segmentEnd(await read(0)) > size;
  if (!format.startsWith('mov')) return false;
  for (let at = 0; at < size; ) {
    const head = await read(at);
    const told = head.length < 16 ? 0 : head.readUInt32BE(0);
    const length = told === 1 ? Number(head.readBigUInt64BE(8)) : told;
    // The last part may have no length, and go on to the end of the file.
    if (length < 8) return false;
    at += length;
    if (head.toString('latin1', 4, 8) === 'mdat') return at > size;
  }
  return false;
}

const SEGMENT = Buffer.from('18538067', 'hex');

/** Where the part ends that holds all of a Matroska film; 0 when it doesn't say. */
function segmentEnd(head: Buffer): number {
  const at = head.indexOf(SEGMENT) + SEGMENT.length;
  // The first bit that is set tells how many bytes the number has. Live recordings set all others, too.
  const length = Math.clz32(head[at]!) - 23;
  const [first, ...others] = head.subarray(at, at + length);
  const told = others.reduce((sum, byte) => 256 * sum + byte, first! & (0xff >> length));
  return told < 2 ** (7 * length) - 1 ? at + length + told : 0;
}
