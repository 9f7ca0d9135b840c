/**
 * The gate through which every media file comes to ffmpeg and ffprobe. They open far more than files, and the paths of
 * a project that someone else made could say anything.
 */

import { extname } from 'node:path';
import type { FileState } from '#shared/media.ts';
import { askDrive } from '../drives.ts';

/**
 * Formats that hold their pictures and sounds themselves. Playlists and scripts, which would have ffmpeg open what they
 * name, are told by their content and refused whatever they are called.
 */
const FORMATS = [
  'mov,matroska,avi,mxf,mpegts,mpeg,mpegvideo,flv,asf,rm,ogg,dv,wtv,ivf,h264,hevc,m4v,obu,mjpeg',
  'wav,w64,aiff,caf,mp3,aac,flac,ac3,eac3,dts,amr,ape,wv,tta,au',
  'image2,gif,apng,png_pipe,jpeg_pipe,jpegxl_pipe,webp_pipe,bmp_pipe,tiff_pipe,exr_pipe,dpx_pipe,psd_pipe,j2k_pipe',
].join();

/** Of these, ffmpeg reads a whole series when a path has a pattern in it: "%03d", "%[…]", or a "*", "?" or "{" beside any "%". */
const SERIES_EXT = new Set(['.png', '.jpg', '.jpeg', '.webp', '.bmp', '.tif', '.tiff']);
const PATTERN = /%(\d*d|[[\]}]|.*[*?{])|[*?{].*%/s;

/** How ffmpeg and ffprobe are given a file on disk, whatever its name. */
export function inputArgs(path: string): string[] {
  const looksLikeSeries = SERIES_EXT.has(extname(path).toLowerCase()) && PATTERN.test(path);
  return [...(looksLikeSeries ? ['-f', 'image2', '-pattern_type', 'none'] : []), ...input('file', `file:${path}`)];
}

/** How they are given a file that still comes down from a link: at an address of this computer, which relays it. */
export function relayedInputArgs(address: string): string[] {
  return input('http,tcp', address);
}

function input(protocols: string, address: string): string[] {
  return ['-protocol_whitelist', protocols, '-format_whitelist', FORMATS, '-i', address];
}

/** Null for what can't be read to its end; fails with `NO_ANSWER` when its drive hangs. */
export function fileState(path: string): Promise<FileState | null> {
  return askDrive('state', path);
}

/** In bytes; null where there is no `fileState`. */
export async function readableSize(path: string): Promise<number | null> {
  return (await fileState(path))?.size ?? null;
}

/** False also for what lies on a drive that hangs: nobody can use it now. */
export function isThere(path: string): Promise<boolean> {
  return askDrive('exists', path).catch(() => false);
}
