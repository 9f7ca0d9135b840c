/** Keeps copies of pictures as PNG files, with their colour profile and transparency. */

import { readFile, writeFile } from 'node:fs/promises';
import { crc32, deflateSync } from 'node:zlib';
import type { Asset } from '#shared/project.ts';
import { withinRoom } from '../disk.ts';
import { cachedCopy } from './cache.ts';
import { hasSucceeded } from './ffmpeg.ts';
import { type HeifPicture, readHeif } from './heif.ts';
import { FFMPEG, IDLE_LIMIT, spawnProgram } from './programs.ts';
import { inputArgs } from './source.ts';

/** Keeps what the window has drawn of a picture as its copy, and returns the copy's path. Fails as `copyPhoto` does. */
export function keepDrawn(asset: Asset, png: Uint8Array): Promise<string | null> {
  return cachedCopy(asset, '.png', async (unfinished) => {
    await writeFile(unfinished, png);
    return true;
  });
}

/**
 * Converts a picture that the window can't show, and returns the path of the copy; null when the picture can't be read.
 * Fails with `DISK_FULL` when there is no room.
 */
export function copyPhoto(asset: Asset): Promise<string | null> {
  return cachedCopy(asset, '.png', async (unfinished) => {
    const photo = await readHeif(asset.path);
    const input = photo ? ['-f', photo.format, '-i', 'pipe:0', '-vf', wholeOf(photo)] : inputArgs(asset.path);
    const output = ['-frames:v', '1', '-c:v', 'png', '-f', 'image2', '-update', '1', unfinished];
    const args = ['-y', '-v', 'error', ...input, ...output];
    const end = await withinRoom(0, (signal) => {
      const job = spawnProgram(FFMPEG, args, { background: true, idleLimit: IDLE_LIMIT, signal });
      job.stdin?.end(photo?.stream);
      return job.ended;
    });
    if (!hasSucceeded(end)) return false;
    if (photo?.profile) await writeFile(unfinished, withProfile(await readFile(unfinished), photo.profile));
    return true;
  });
}

/** By quarter turns, anticlockwise. */
const TURNS = ['', ',transpose=cclock', ',hflip,vflip', ',transpose=clock'];

function wholeOf({ columns, rows, width, height, turns }: HeifPicture): string {
  return `tile=${columns}x${rows},crop=${width}:${height}:0:0:exact=1${TURNS[turns] ?? ''}`;
}

/** Length of a PNG's signature and its first chunk, which holds the size. */
const PNG_HEAD = 33;

function withProfile(png: Buffer, profile: Buffer): Buffer {
  const name = 'iCCP';
  const part = Buffer.concat([Buffer.from(`${name}profile\0\0`, 'latin1'), deflateSync(profile)]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(part.length - name.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(part));
  return Buffer.concat([png.subarray(0, PNG_HEAD), length, part, check, png.subarray(PNG_HEAD)]);
}
