/** What a media file is: ffprobe's answer turned into a media item's record. */

import { stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { Asset, AssetKind } from '#shared/project.ts';
import { FFPROBE, run } from './programs.ts';

const IMAGE_EXT = new Set(['.png', '.jpg', '.jpeg', '.webp', '.gif', '.bmp', '.tif', '.tiff', '.heic', '.avif']);
const AUDIO_EXT = new Set(['.mp3', '.wav', '.m4a', '.aac', '.flac', '.ogg', '.opus', '.aif', '.aiff', '.wma']);

const DEFAULT_FPS = 30;

/** A file that is still coming down from a shared link is read at its address. */
type Remote = { url: string; size: number };

type Fields = Record<string, unknown>;

/** The media item of a file, null when there is nothing in it that the program can use. */
export async function probe(path: string, id: string, remote?: Remote): Promise<Asset | null> {
  const size = remote ? remote.size : await sizeOf(path);
  if (size === null) return null;

  const extension = extname(path).toLowerCase();
  const isPicture = IMAGE_EXT.has(extension);
  const questions = [
    '-show_format',
    '-show_streams',
    ...(isPicture ? ['-show_frames', '-read_intervals', '%+#1'] : []),
  ];
  const source = remote ? [remote.url] : inputOf(path);
  const { code, stdout } = await run(FFPROBE, ['-v', 'error', '-print_format', 'json', ...questions, ...source]);
  const answer = code === 0 ? parse(stdout.toString()) : null;
  if (!answer) return null;

  const streams = list(answer.streams);
  const video = streams.find((stream) => stream.codec_type === 'video' && !fields(stream.disposition).attached_pic);
  const audio = streams.find((stream) => stream.codec_type === 'audio');
  const kind = kindOf(extension, Boolean(video), Boolean(audio));
  if (!kind) return null;

  const [width, height] = video ? seenSize(video, list(answer.frames)) : [0, 0];
  if (kind !== 'audio' && !(width && height)) return null;

  const duration = fields(answer.format).duration ?? video?.duration ?? audio?.duration;
  const codec = (kind === 'audio' ? audio : video)?.codec_name;
  return {
    id,
    path,
    name: basename(path),
    kind,
    duration: kind === 'image' ? 0 : number(duration),
    width,
    height,
    fps: kind === 'video' ? rate(video?.avg_frame_rate) || rate(video?.r_frame_rate) || DEFAULT_FPS : 0,
    hasAudio: kind !== 'image' && Boolean(audio),
    hasVideo: kind === 'video',
    codec: typeof codec === 'string' ? codec : '',
    size,
  };
}

/** Of these, ffmpeg reads a whole series when a path has a pattern in it: "%03d", "%[…]", "%{…}" or "%?". */
const SERIES_EXT = new Set(['.png', '.jpg', '.jpeg', '.webp', '.bmp', '.tif', '.tiff']);

/** How ffmpeg and ffprobe are given a file, whatever its name. */
export function inputOf(path: string): string[] {
  const looksLikeSeries = SERIES_EXT.has(extname(path).toLowerCase()) && /%(\d*d|[?[\]{}])/.test(path);
  return [...(looksLikeSeries ? ['-f', 'image2', '-pattern_type', 'none'] : []), '-i', path];
}

async function sizeOf(path: string): Promise<number | null> {
  const file = await stat(path).catch(() => null);
  return file?.isFile() ? file.size : null;
}

function kindOf(extension: string, hasVideo: boolean, hasAudio: boolean): AssetKind | null {
  if (IMAGE_EXT.has(extension)) return 'image';
  if (hasVideo && !AUDIO_EXT.has(extension)) return 'video';
  if (hasAudio) return 'audio';
  return hasVideo ? 'image' : null;
}

/** Width and height as shown: phones store the picture as the sensor lies, with a note of how to turn it. */
function seenSize(video: Fields, frames: Fields[]): [number, number] {
  // A picture's own note comes with its frame.
  const notes = [video, ...frames].flatMap((item) => list(item.side_data_list)).map((note) => note.rotation);
  const rotation = notes.findLast((turn) => typeof turn === 'number') ?? fields(video.tags).rotate;
  const size: [number, number] = [number(video.width), number(video.height)];
  return Math.abs(number(rotation)) % 180 === 90 ? [size[1], size[0]] : size;
}

/** A rate such as "30000/1001"; 0 when it isn't known. */
function rate(text: unknown): number {
  const [over, under] = String(text).split('/').map(Number);
  return over && under ? over / under : 0;
}

function parse(text: string): Fields | null {
  try {
    return fields(JSON.parse(text));
  } catch {
    return null;
  }
}

function fields(value: unknown): Fields {
  return typeof value === 'object' ? { ...value } : {};
}

function list(value: unknown): Fields[] {
  return Array.isArray(value) ? value.map(fields) : [];
}

function number(value: unknown): number {
  const read = Number(value ?? 0);
  return Number.isFinite(read) ? read : 0;
}
