/** The choices for an export, and the size, codec and bitrate of the film that follow from them. */

import { shorterSide } from '#shared/geometry.ts';
import type { ExportCodec } from '#shared/media.ts';
import type { Project } from '#shared/project.ts';
import { seqOrder } from '#shared/timeline/sequences.ts';

/** Bits per pixel and frame. */
const QUALITY = { high: 0.16, medium: 0.1, low: 0.06 };

/** Targets in LUFS; null leaves the sound as it was mixed. */
export const LOUDNESS = { off: null, social: -14, podcast: -16 };

export type Quality = keyof typeof QUALITY;
export type Loudness = keyof typeof LOUDNESS;

export type ExportChoices = {
  /** Only the marked part, where there is one. */
  marked: boolean;
  /** The film's short side in pixels. */
  size: number;
  fps: number;
  codec: 'h264' | 'hevc';
  /** Without a background, in `clearCodec`. */
  clear: boolean;
  clearCodec: 'prores4444' | 'png';
  quality: Quality;
  loudness: Loudness;
};

type FilmChoices = Omit<ExportChoices, 'marked' | 'loudness'>;

export type ExportPlan = {
  width: number;
  height: number;
  codec: ExportCodec;
  /** kbit/s. */
  bitrate: number;
  /** The expected size of the file. */
  megabytes: number;
};

const SIZES = [2160, 1440, 1080, 720, 480];

type Frame = Pick<Project, 'width' | 'height'>;

/** The short sides to choose from, from the largest: the project's own among them. */
export function sizesFor(project: Frame): number[] {
  return [...new Set([shorterSide(project), ...SIZES])].sort((a, b) => b - a);
}

/** Encoders take even sides only. */
function even(n: number): number {
  return Math.max(2, Math.round(n / 2) * 2);
}

/** The frame of a film whose short side is `size`. */
export function filmFrame(project: Frame, size: number): Frame {
  const scale = size / shorterSide(project);
  return { width: even(project.width * scale), height: even(project.height * scale) };
}

/** HEVC needs this share of the bits that H.264 takes for the same picture. */
const HEVC_SHARE = 0.65;
/** kbit/s. */
const SOUND = 256;
/** Bits per pixel and frame that pictures without a background take. */
const CLEAR_BITS = { prores4444: 5.3, png: 2 };

/** `duration` in seconds. */
export function planExport(project: Frame, choices: FilmChoices, duration: number): ExportPlan {
  const { size, fps, codec, clear, clearCodec, quality } = choices;
  const { width, height } = filmFrame(project, size);
  const pixels = width * height * fps;
  const bitrate = Math.round((pixels * QUALITY[quality] * (codec === 'hevc' ? HEVC_SHARE : 1)) / 1000);
  const perSecond = clear ? (pixels * CLEAR_BITS[clearCodec]) / 1000 : bitrate + SOUND;
  return { width, height, codec: clear ? clearCodec : codec, bitrate, megabytes: (perSecond * duration) / 8000 };
}

export const ENDINGS: Record<ExportCodec, string> = { h264: '.mp4', hevc: '.mp4', prores4444: '.mov', png: '' };
/** What file names can't hold on one system or another. */
const NOT_IN_NAMES = /[/\\:*?"<>|]/g;

export function suggestedName(project: Project, codec: ExportCodec): string {
  const several = seqOrder(project).length > 1;
  const parts = [project.name || 'Qirvane', ...(several && project.seqName ? [project.seqName] : [])];
  return parts.join(' - ').replace(NOT_IN_NAMES, '-') + ENDINGS[codec];
}
