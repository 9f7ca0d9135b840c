/** Finds out what a media file is, and makes its media item from ffprobe's answer. */

import { basename, extname } from 'node:path';
import { PICTURE_EXTENSIONS, SOUND_EXTENSIONS } from '#shared/extensions.ts';
import type { Asset, AssetKind } from '#shared/project.ts';
import { waitForDrive } from '../drives.ts';
import { fileTimes } from './fileClock.ts';
import { heardSound } from './heardSound.ts';
import { type HeifPicture, readHeif } from './heif.ts';
import { FFPROBE, IDLE_LIMIT, run } from './programs.ts';
import { inputArgs, relayedInputArgs } from './source.ts';

const HEIFS = ['heic', 'avif'];

const DEFAULT_FPS = 30;

/** For a file that is still being downloaded from a shared link: an address on this computer (links/relay.ts). */
type Remote = { url: string; size: number };

type Fields = Record<string, unknown>;

/** Returns a file's media item; null when the program can't use the file. */
export async function probe(path: string, id: string, remote?: Remote): Promise<Asset | null> {
  // This waits for a drive that hangs, so that an import doesn't leave out files.
  const state = remote ? { size: remote.size } : await waitForDrive('state', [path]);
  if (!state) return null;

  const extension = extname(path).slice(1).toLowerCase();
  const file = { id, path, name: basename(path), ...state };
  const photo = HEIFS.includes(extension) ? await readHeif(path) : null;
  if (photo) return photoItem(file, photo);
  const isPicture = PICTURE_EXTENSIONS.includes(extension);
  const questions = [
    '-show_format',
    '-show_streams',
    ...(isPicture ? ['-show_frames', '-read_intervals', '%+#1'] : []),
  ];
  const source = remote ? relayedInputArgs(remote.url) : inputArgs(path);
  const args = ['-v', 'warning', '-print_format', 'json', ...questions, ...source];
  // A proxy couldn't reach an address on this computer.
  const { code, stdout, stderr } = await run(FFPROBE, args, { idleLimit: IDLE_LIMIT, env: { no_proxy: '*' } });
  const answer = code === 0 ? parse(stdout.toString()) : null;
  if (!answer) return null;

  const streams = list(answer.streams);
  const video = streams.find((stream) => stream.codec_type === 'video' && !fields(stream.disposition).attached_pic);
  const sounds = streams.filter((stream) => stream.codec_type === 'audio');
  const format = fields(answer.format);
  // ffmpeg would read a text file as a video of its letters.
  if (format.format_name === 'tty') return null;
  const heard = heardSound(format.format_name, sounds);
  const audio = sounds[heard];
  const kind = kindOf(extension, Boolean(video), Boolean(audio));
  if (!kind) return null;

  const [width, height] = video ? seenSize(video, list(answer.frames)) : [0, 0];
  if (kind !== 'audio' && !(width && height)) return null;

  const codec = (kind === 'audio' ? audio : video)?.codec_name;
  const asset = {
    ...{ ...file, kind, duration: 0, width, height, fps: 0 },
    hasAudio: kind !== 'image' && Boolean(audio),
    hasVideo: kind === 'video',
    codec: typeof codec === 'string' ? codec : '',
  };
  if (kind === 'image') return asset;

  const picture = kind === 'video' ? video : undefined;
  // For videos the estimate is right.
  const isGuess = !picture && stderr.includes('Estimating duration');
  const header = { format, picture, sound: audio, fps: rate(picture?.avg_frame_rate), isGuess };
  const { duration, clock, ...times } = await fileTimes(header, remote ? null : source);
  const fps = picture ? times.fps || toldRate(picture) || DEFAULT_FPS : 0;
  // An item without a clock is probed again once its file is here.
  return { ...asset, duration, fps, ...(!remote && { clock }), ...(heard > 0 && { heard }) };
}

/** Some versions of ffmpeg can't open such photos, and others take one tile for the whole picture. */
function photoItem(file: Pick<Asset, 'id' | 'path' | 'name' | 'size'>, photo: HeifPicture): Asset {
  const { turns, format } = photo;
  const [width, height] = turns % 2 === 0 ? [photo.width, photo.height] : [photo.height, photo.width];
  const still = { kind: 'image', duration: 0, fps: 0, hasAudio: false, hasVideo: false } as const;
  return { ...file, ...still, width, height, codec: format === 'obu' ? 'av1' : format };
}

function kindOf(extension: string, hasVideo: boolean, hasAudio: boolean): AssetKind | null {
  if (PICTURE_EXTENSIONS.includes(extension)) return 'image';
  if (hasVideo && !SOUND_EXTENSIONS.includes(extension)) return 'video';
  if (hasAudio) return 'audio';
  return hasVideo ? 'image' : null;
}

/**
 * Width and height as they are shown. Phones store the picture unturned, with its rotation in the metadata, and some
 * cameras store pixels that aren't square.
 */
function seenSize(video: Fields, frames: Fields[]): [number, number] {
  // The rotation of a photo comes with its frame.
  const notes = [video, ...frames].flatMap((item) => list(item.side_data_list)).map((note) => note.rotation);
  const rotation = notes.findLast((turn) => typeof turn === 'number') ?? fields(video.tags).rotate;
  const shape = rate(video.sample_aspect_ratio) || 1;
  const [width, height] = [number(video.width) * Math.max(1, shape), number(video.height) / Math.min(1, shape)];
  const size: [number, number] = [Math.round(width), Math.round(height)];
  return Math.abs(number(rotation)) % 180 === 90 ? [size[1], size[0]] : size;
}

/** Frames a second; 0 when ffprobe only returns the time base, as it does for files with very few frames. */
function toldRate(picture: Fields): number {
  const told = rate(picture.r_frame_rate);
  return told * rate(picture.time_base) > 0.99 ? 0 : told;
}

/** A rate such as "30000/1001", or "4:3"; 0 when it isn't known. */
function rate(text: unknown): number {
  const [over, under] = String(text).split(/[/:]/).map(Number);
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
